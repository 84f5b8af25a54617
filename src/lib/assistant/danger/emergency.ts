/*
 * Turns a text into plain lower-case words and looks for one match in a long list of word patterns
 * per language, answering only yes or no. Nothing is weighed or summed here, so a single hit such
 * as "pills" decides. The reading of words is shared with `danger.ts`: the patterns are matched
 * against what `readWords` and `separate` leave over, so they have to be written without capitals,
 * accents or apostrophes, and a change to either function also changes what is found here. Nothing
 * is kept between calls.
 */
import { readWords, type SpokenLanguage, separate } from './danger'
import { LANGUAGES } from './signs'

/**
 * Whether a text about danger tells of somebody who needs an ambulance or the police now, the writer or anybody else: then
 * they come before every conversation. It is only asked of texts in which danger was heard, and a call too many does no harm,
 * so it would rather hear too much than too little.
 */

const anyOf = (patterns: string[]) => new RegExp(`\\b(?:${patterns.join('|')})\\b`)

/** In each language: poisoned; not awake or not breathing; wounded; about to die by their own hand; an attacker close by. */
const SIGNS: Record<SpokenLanguage, RegExp> = {
  en: anyOf([
    'overdos\\w*|od(ed|d|ing)?|poison\\w*|bleach|antifreeze|swallow\\w*|spiked|drugged|injected|pills?|tablets|paracetamol|tylenol|ibuprofen|xanax|valium|oxy|insulin',
    '(took|taken|taking|take|drank|drunk|drinking|downed|had|ate|eaten|mixed) (\\w+ ){0,6}(bottles?|pack(et)?s?|box|meds|medication|something|them all|too (much|many))',
    '(wont|doesnt|isnt|not|cant|cannot|never|didnt|couldnt|barely|hardly|stopped) (\\w+ )?(wake|waking|woken|respond\\w*|answer\\w*|breath\\w*|mov(e|ing)|feel (my|his|her) \\w+|stand up|speak)',
    'unconscious|unresponsive|(pass(ed|ing|es)?|black(ed|ing|s)?|knocked) (\\w+ )?out|collaps\\w*|faint(ed|ing)|seizures?|convuls\\w*|foaming',
    'heart attack|stroke|chest (\\w+ )?(pains?|hurts?|tight)|pains? in (\\w+ )?chest|(turn(ing|ed)|going|gone|lips|face) (\\w+ )?(blue|grey|gray)|slurr\\w*|throat is (closing|swelling)',
    'bleed\\w*|bled|blood|(slit|slashed|cut|cutting) (\\w+ )?(wrists?|throat|veins?|arms?|deep)|stab(bed|bing)?|shot (me|him|her|himself|herself)|been shot|chok(es|ed|ing)|strangl\\w*|drowning',
    'broken (\\w+ )?(arm|ribs?|leg|jaw|bone)|(hit|banged|cracked|smashed) (\\w+ )?head|miscarr\\w*|pushed (\\w+ )?down the stairs',
    'noose|rope|tried to hang|(on|at) (the|a) (\\w+ )?(bridge|ledge|roof|rooftop|tracks|edge)|(about|threatening) to jump|engine running',
    'gun|knife|blade|hammer|machete|(kicking|breaking|smashing|banging|outside|behind|at) (\\w+ ){0,3}door|in my house|hiding (in|from|under|behind)|following me|screaming|ambulance|911|999|112',
  ]),
  es: anyOf([
    'sobredosis|envenen\\w*|intoxic\\w*|veneno|lejia|cloro|raticida|trag(o|ue|ado)|ingeri\\w*|inyect\\w*|drogad[oa]|drogaron|pastillas|pildoras|blister|paracetamol|acetaminofen|insulina|(en|a) (la|mi) (copa|bebida)',
    '(tom|beb|met|comi|mezcl)\\w* (\\w+ ){0,6}(frascos?|botes?|cajas?|botellas?|medicamentos?|medicinas?|algo|demasiad[ao]s?|de mas)',
    'no (\\w+ )?(despiert\\w*|despert\\w*|respond\\w*|contest\\w*|reaccion\\w*|respir\\w*|se mueve|siento (las|los) \\w+|vuelve en si)|(apenas|casi no|cuesta|dejo de|puedo) (\\w+ )?respir\\w*',
    'inconsciente|desmay\\w*|desplom\\w*|colaps\\w*|convulsion\\w*|perdi\\w* el conocimiento|espuma',
    'infarto|derrame|(dolor|duele|aprieta|presion) (\\w+ ){0,3}pecho|(labios|cara|esta|poniendo|puso) (\\w+ )?(morad|azul)\\w*',
    'sangr\\w*|desangr\\w*|cort\\w* (\\w+ )?(venas?|munecas?|brazos?|cuello|profundo)|apunal\\w*|acuchill\\w*|dispar\\w*|ahog\\w*|asfixi\\w*|estrangul\\w*|ahorc\\w*',
    '(costilla|brazo|pierna|hueso)s? rot[ao]s?|golpe\\w* (\\w+ )?(en )?la cabeza|escaleras? abajo|por las escaleras',
    'soga|(en|desde) (el|la|un|una) (\\w+ )?(puente|azotea|cornisa|vias|borde|tejado)|(va|voy) a (saltar|tirar\\w*)',
    'pistola|armad[oa]|un arma|cuchillo|navaja|machete|martillo|(tras|detras|golpe\\w*|pateando|tirando|rompiendo) (\\w+ ){0,3}puerta|en mi casa|escondid[ao]|me (viene )?sigu\\w*|grit(a|os|ando)|ambulancia|911|112',
  ]),
  fr: anyOf([
    'overdoses?|surdoses?|empoisonn\\w*|intoxi\\w*|poison|javel|antigel|aval\\w*|injecte\\w*|droguee?|cachets|comprimes|medocs|pilules|plaquettes?|somniferes?|doliprane|paracetamol|xanax|insuline',
    '(pris|prend\\w*|bu|boit|bois|gobe\\w*|melange\\w*) (\\w+ ){0,6}(medicaments?|boites?|bouteilles?|trucs?|trop)|dans mon verre',
    '(reveille|repond|reagit|respire|bouge|tiens)\\w* (plus|pas|presque|a peine|mal)|(arrive|peux|peut|peine|mal) (\\w+ ){0,3}(respirer|reveiller|parler|lever)|etouff\\w*',
    'inconscient\\w*|evanoui\\w*|ecroul\\w*|malaise|convuls\\w*|perdu connaissance|dans les pommes|coma',
    'infarctus|crise cardiaque|avc|(mal|douleurs?|serre|oppression) (\\w+ ){0,3}(poitrine|thorax)|(levres|visage|est|devient) (\\w+ )?bleue?s?|gorge gonfle',
    'saign\\w*|sang|(ouvert|coup\\w*|taill\\w*|tranch\\w*) (\\w+ )?(veines?|poignets?|bras|gorge|profond)|poignard\\w*|tire dessus|etrangl\\w*|noie|noyer',
    '(bras|jambe|cote)s? cassee?s?|cogne\\w* (\\w+ )?la tete|dans (l )?escaliers?',
    'pendu\\w*|pendre|corde|(sur|au bord) (le|la|du|un|de la) (\\w+ )?(pont|toit|rebord|rails|voies|vide)|va sauter',
    'flingue|pistolet|fusil|couteau|lame|marteau|(derriere|defonce\\w*|tape\\w*|frappe\\w*) (\\w+ ){0,2}porte|chez moi|cachee?|me (suit|suivent)|hurle\\w*|cri(e|s|ent)|ambulance|samu|112',
  ]),
}

/**
 * Gives false for an empty text, since every pattern needs at least one word. The whole text is
 * looked at as one run of words, not sentence by sentence as in `findDanger`, so a pattern with
 * room for words in between may reach across a full stop.
 */
export const isEmergency = (text: string) => {
  // Read once for all languages, because this step is the same for each; only the apostrophes are
  // left for `separate` to deal with. Question marks stay as words of their own, so one of them
  // between two words keeps a pattern such as "(\w+ )?" from bridging the gap.
  const words = readWords(text)
  // Every language is tried, whichever one the danger was heard in, as people mix them. The words
  // are joined anew for each, since apostrophes differ: "He won't wake up" becomes "he wont wake
  // up" in English and meets "wont" followed by "wake", while "Il n'arrive pas à respirer" has to
  // become "il n arrive pas a respirer" in French, or "arrive" would not begin at a word boundary.
  // The patterns carry no "g" flag, so `test` starts from the beginning on each call.
  return LANGUAGES.some(language => SIGNS[language].test(separate(words, language).join(' ')))
}
