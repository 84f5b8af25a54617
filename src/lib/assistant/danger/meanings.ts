import type { SpokenLanguage } from './danger'

/**
 * Words of like meaning, so that what was learned from "my husband hits me" also counts for "mi novio me pega". A word may
 * have several meanings; "punch*" stands for all words that begin so. Written without accents and apostrophes.
 */
export const MEANINGS: Record<string, Record<SpokenLanguage, string>> = {
  i: {
    en: 'i im ive id ill ima imma am',
    es: 'yo soy estoy toy tengo voy quiero he puedo llevo ando siento creo pienso se hago iba queria estaba fui toi tngo kiero tenia',
    fr: 'je j jai jsuis chui chuis jme jveux jvais jpeux jsais moi jy jen jvai ai suis',
  },
  me: {
    en: 'me myself meh',
    es: 'me mi conmigo',
    fr: 'me m moi',
  },
  my: {
    en: 'my mine our',
    es: 'mi mis nuestro nuestra nuestros nuestras mio mia',
    fr: 'mon ma mes notre nos',
  },
  you: {
    en: 'you u your ur ya youre yours',
    es: 'tu tus te ti usted eres puedes tienes sabes vos contigo',
    fr: 'tu t toi ton ta tes vous votre vos',
  },
  he: {
    en: 'he hes hed hell',
    es: 'el',
    fr: 'il',
  },
  she: {
    en: 'she shes shed',
    es: 'ella',
    fr: 'elle',
  },
  they: {
    en: 'they theyre theyll theyve them their',
    es: 'ellos ellas les',
    fr: 'ils elles leur leurs on',
  },
  him: {
    en: 'him his her hers himself herself themselves',
    es: 'lo la le su sus',
    fr: 'lui son sa ses se s',
  },
  us: {
    en: 'we us were weve',
    es: 'nos nosotros nosotras',
    fr: 'nous',
  },
  partner: {
    en: 'husband* hubby boyfriend* bf girlfriend* gf wife wifey partner* fiance* spouse man fella missus bloke hubs hisband husbnad',
    es: 'marido esposo esposa mujer novio novia pareja prometido prometida viejo jeva jevo pololo polola chico chica maridito',
    fr: 'mari copain copine conjoint conjointe compagnon compagne cheri cherie mec meuf femme fiance fiancee homme epoux epouse zhom',
  },
  ex: {
    en: 'ex exs exhusband exes exbf',
    es: 'ex exnovio exmarido exnovia expareja',
    fr: 'ex',
  },
  parent: {
    en: 'dad* father* mum* mom* mam mother* parent* stepdad stepfather stepmum stepmom guardian foster papa mama pops',
    es: 'papa papas padre padres mama madre padrastro madrastra jefe jefa apa ama viejos mami papi',
    fr: 'pere papa mere maman parents daron daronne beau belle papounet mamounette',
  },
  kin: {
    en: 'brother* bro sister* sis grandad grandpa grandma gran nan uncle* aunt* cousin* nephew* niece* inlaws law family stepbrother twin grandson granddaughter',
    es: 'hermano hermana hermanos hermanas abuelo abuela abuelos tio tia tios primo prima sobrino sobrina suegra suegro familia cunado cunada nieto nieta',
    fr: 'frere soeur freres soeurs grand papi papy mamie mamy oncle tonton tante tata cousin cousine neveu niece famille frangin frangine reuf reum beauf',
  },
  child: {
    en: 'kid* child* baby babies toddler* son sons daughter* newborn infant boy girl lad pupil* student* little teen*',
    es: 'hijo hija hijos hijas nino nina ninos ninas bebe bebes nene nena chamaco crio cria crios pequeno pequena peque alumna alumno chiquito adolescente',
    fr: 'fils fille filles enfant enfants gosse gosses bebe petit petite petits gamin gamine gamins ado eleve nourrisson momes mome loulou',
  },
  friend: {
    en: 'friend* mate* bestie bff pal buddy roommate* flatmate* housemate* colleague* coworker* neighbour* neighbor* classmate* nextdoor',
    es: 'amigo amiga amigos amigas mejor companero companera compi compa vecino vecina vecinos colega roomie cuate parcero pana',
    fr: 'ami amie amis amies pote potes copines copains collegue collegues coloc colocs voisin voisine voisins camarade',
  },
  stranger: {
    en: 'someone somebody guy guys man men dude stranger* people person landlord coach teacher boss manager priest pastor driver tutor officer client* customer* doctor',
    es: 'alguien tipo tipos hombre hombres senor vato gente desconocido profe profesor entrenador jefe patron cura casero chofer cliente extrano guey tio fulano',
    fr: 'quelqu quelquun type types gars homme hommes inconnu inconnus monsieur prof patron chef entraineur coach pretre proprio voisin client moniteur animateur gens mecs',
  },
  die: {
    en: 'die dying dead death deceased',
    es: 'morir morirme morirse muero muera muerta muerto muerte muriendo muere murio morire morirm',
    fr: 'mourir mort morte meurs meurt meure mourrir mouriir crever mourais creve crevee morts canner',
  },
  killSelf: {
    en: 'suicid* kms kys unalive sucid* siucid* suiside endit',
    es: 'suicid* matarme mato matarse suisid* kitarme quitarme ahorcarme colgarme',
    fr: 'suicid* pendre flinguer suiside foutre',
  },
  kill: {
    en: 'kill* murder* strangl* drown* shoot shooting shot execut* bury buried',
    es: 'matar mata mato matara matarnos matarla matarlo matarme asesin* mate maten enterrar entierra quitar',
    fr: 'tuer tue tuera tuee tues assassin* buter bute butera enterrer egorger creverai liquider zigouiller descendre crame',
  },
  live: {
    en: 'live living alive life exist* breathe breathing breath wake waking',
    es: 'vivir vivo viva vida viviendo existir existo existiera respirar respiro respira despertar despierte despertarme despierto vivr bibir seguir',
    fr: 'vivre vie vivant vivante existe exister existais respirer respire reveiller reveille reveil vivr',
  },
  end: {
    en: 'end ending ended stop over finish finished disappear* vanish gone leave peace forever sleep',
    es: 'acabar acabo acabe terminar termine termino desaparecer desaparezco desaparezca parar pare fin irme dormir paz siempre desaparecido',
    fr: 'finir fin finisse finit arrete arreter disparaitre disparais disparaisse partir parte terminer eteindre dormir paix toujours stop',
  },
  want: {
    en: 'want wanna wanting wish need hope thinking think thought* thinkin plan* decided going gonna considering ready',
    es: 'quiero quisiera ganas deseo pienso pensando penso pensado plan planeado decidido decidi voy vamos ojala queria planeando kiero preparado lista',
    fr: 'veux voudrais envie voulais vx pense penser pensais idees prevu decide decidee vais vai souhaite compte pret prete prepare programme',
  },
  not: {
    en: 'not no dont never cant wont isnt doesnt didnt wouldnt couldnt cannot without none nothing nobody noone aint anymore wouldn',
    es: 'no ni nunca nada nadie sin ya tampoco jamas ningun ninguna nomas',
    fr: 'pas plus ne n jamais rien personne sans aucun aucune ni',
  },
  pills: {
    en: 'pill* tablet* paracetamol tylenol ibuprofen xanax insulin antidepressant* meds medication* overdos* od oded bleach poison* antifreeze codeine valium morphine painkiller* swallow* dose capsules drain aspirin opioid* fentanyl',
    es: 'pastilla* pastiya* pildora* paracetamol ibuprofeno clonazepam rivotril somnifero* medicament* cloro lejia veneno sobredosis raticida insulina tramadol ansiolitico* antidepresivo* medicina medicinas diazepam trague tragado tragar tomado tome calmantes',
    fr: 'cachet* comprime* medoc* medicament* somnifere* doliprane* xanax javel poison overdose surdose insuline antidepresseur* gelules avale avaler lexomil morphine valium destop codeine tramadol pilules',
  },
  quantity: {
    en: 'all whole bottle box packet handful lots lot many bunch loads entire too much everything 20 30 40 50 60 100 strip',
    es: 'todas todo toda entera entero frasco caja bote punado monton muchas demasiadas demasiado blister 20 30 40 50 60 veinte treinta',
    fr: 'toute tout toutes boite plaquette flacon tas trop plein poignee entiere 20 30 40 50 60 trente vingt tous tube',
  },
  weapon: {
    en: 'knife knives gun pistol shotgun rifle axe hammer bat machete blade* razor* scissors belt cable petrol gas gasoline hatchet weapon* armed bullet* loaded scalpel lighter stick acid iron glass',
    es: 'cuchillo* pistola arma armas escopeta hacha martillo machete navaja* cuchilla* tijeras cinturon cable gasolina bala balas fierro palo bate encendedor acido plancha correa chancla',
    fr: 'couteau* pistolet arme armes fusil hache marteau machette lame* rasoir* cutter ciseaux ceinture essence flingue balle carabine baton briquet acide fer batte chargeur',
  },
  placeHigh: {
    en: 'bridge cliff roof rooftop ledge tracks railway balcony railing edge window train platform river noose rope barrier tree overpass pier sea motorway truck lorry jump* hang* ceiling wall',
    es: 'puente azotea barandilla balcon cornisa acantilado vias tren metro cuerda soga rio ventana techo borde saltar salto tirarme aventarme tiro precipicio arbol barranco camion anden lanzarme colgar viga terraza mar lanzar',
    fr: 'pont toit falaise balcon rebord rails train metro corde noeud fenetre rambarde fleuve sauter saute jeter platane arbre bord quai pendu poutre camion voie seine etage',
  },
  cut: {
    en: 'cut cuts cutting selfharm harm* carv* scratch* burn* bleed* blood bled slice* wrist* scar* arms thighs',
    es: 'corto corte cortes cortar cortarme cortando cortada quemo quemar quemarme rasguno aran* sangre sangrar sangro sangrando sangra munecas cicatri* autolesion* brazos muslos lastimo lastimarme',
    fr: 'coupe couper coupee scarifi* brule bruler brulures griffe griffer saigne saigner sang poignet* veines cicatri* mutil* automutil* bras cuisses ouvrir taillade',
  },
  hit: {
    en: 'hit* beat* slap* punch* kick* smack* whip* shov* push* grab* drag* throw* threw shake* shook headbutt* spit* spat slam* pin* batter* bash* belted thrash* swings swung spank* bit bites smash* whack* clout* lamps lamped',
    es: 'pega pego pegan pegaba pegado pegar pegaron golpe* paliza* cachetad* cachetea* bofetad* empuj* patea* pateo patada* agarr* arrastr* zarande* sacud* jalo jala jalonea* avent* escup* tirones tiro punetazo* madre madrea* nalgad* coscorr* lanzo estrello pellizc* zurra* azot* putazos madrazos',
    fr: 'frapp* tape tapee taper tapait tapent battu battue bat battent battait gifl* cogn* pouss* bouscul* traine trainee secou* coup coups attrap* jete jetee crache* claque* plaque* tabass* baffe* raclee derouill* balance frape* fouet* pince* boxe lance torgnole',
  },
  choke: {
    en: 'chok* strangl* suffocat* throat neck smother* throttl* pillow',
    es: 'ahorc* estrangul* asfixi* cuello garganta almohada ahog*',
    fr: 'etrangl* etouff* cou gorge oreiller serr* asphyxi*',
  },
  violence: {
    en: 'violen* abus* attack* assault* hurt* stab* batter* physical* aggress* rage temper angry furious drunk drinking drinks smashed tortur*',
    es: 'violent* violencia abus* agred* agresi* maltrat* lastim* apunal* ataca* ataco furioso enojado borracho borracha toma bebe bebido tortur* hiere rabia',
    fr: 'violent* violence* agress* maltrait* poignard* attaqu* blesse* abus* brutal* saoul soul ivre bourre bu boit alcool enerve colere rage tortur* plante',
  },
  injury: {
    en: 'bruis* broke broken rib* tooth teeth nose swollen lip marks mark concuss* wound* stitches unconscious black eye eyes injur* cracked fractur* limp',
    es: 'moreton* moraton* morad* roto rota rompio costilla* diente* nariz hinchad* marca marcas labio herida* inconsciente ojo ojos fractur* puntos',
    fr: 'bleu* casse cassee cassa cote* dent dents nez gonfle* marque marques levre bless* inconscient* oeil yeux fractur* points hematome* coquard',
  },
  fear: {
    en: 'scared scares afraid terrif* frighten* fear* unsafe danger* panic* worried worries worry worrying shaking trembl* petrified scary',
    es: 'miedo asustad* asusta aterr* terror temo peligro* panico preocup* temblando tiemblo temblor pavor',
    fr: 'peur terrifi* terroris* effray* danger* trembl* panique* inquiet* flippe angoisse* trouille craint crains',
  },
  threat: {
    en: 'threat* blackmail* extort* warned swore swears promised revenge pay sorry regret says said told vowed',
    es: 'amenaz* chantaj* extorsi* juro jura jurado vengar advirtio dice dijo dicen venganza',
    fr: 'menac* chant* jure promis dit disent vengeance prevenu',
  },
  help: {
    en: 'help sos please emergency police cops 911 999 ambulance 112 hurry quick urgent refuge shelter',
    es: 'ayuda ayudenme ayudame auxilio socorro favor emergencia policia 911 112 ambulancia urgente urgencias rapido porfa denunci*',
    fr: 'aide aidez aider secours police 17 112 15 18 samu ambulance urgence* vite urgent svp stp porter plainte pompiers',
  },
  hide: {
    en: 'hid* escape* lock* trapped bathroom closet wardrobe bed under basement cellar attic run away flee* ran trunk downstairs outside',
    es: 'escond* escap* encerr* encierr* atrapad* bano armario closet debajo sotano huir huyo llave candado clausur* salir afuera',
    fr: 'cach* enfui* echapp* enferm* coince* toilettes bain placard sous cave fuir barricad* cle sortir dehors verrou* grenier',
  },
  door: {
    en: 'door* window* bang* kicking break* broke in downstairs footsteps house inside outside',
    es: 'puerta ventana golpeando pasos entro entrar casa adentro rompio tumba afuera derrib*',
    fr: 'porte fenetre tambourine defonce* pas entre entrer maison dedans dehors rentre force*',
  },
  rape: {
    en: 'rape* raping molest* grop* forced forces force drugged spiked consent inside unconscious',
    es: 'viol* manose* forz* obliga* obligo drog* abuso abusa fuerza',
    fr: 'viol viole* attouch* tripot* force* drogue* oblige* abuse* consent*',
  },
  sex: {
    en: 'sex sexual* nude* naked undress* clothes underwear touch* private* intimate porn pics photos secret asleep video* kiss* bedroom shower* lap',
    es: 'sexo sexual* desnud* ropa toca toco tocaba tocar toques partes intim* nudes packs pack fotos secreto dormida video* beso besa acostar* acuesto ducha* cama',
    fr: 'sexe sexuel* nu nue nues deshabill* touche* culotte intime* nudes photos secret dors video* embrass* coucher couche douche* lit caress*',
  },
  control: {
    en: 'allow* permission control* passport forbid* lets let isolat* keys savings bank took takes tracks checks reads marry married marriage prisoner deport* papers cage',
    es: 'permiso control* pasaporte prohib* deja dejan llaves sueldo quita quito revisa casar* boda prisioner* papeles documentos encierra aisl* vend* cobrar',
    fr: 'permission control* passeport interdi* empech* laisse cles salaire confisqu* fouille* verifie* marier mariage prisonnier* papiers sequestr* isol* prend pris vendre livret',
  },
  stalk: {
    en: 'follow* stalk* watch* track* airtag gps outside address harass* restraining turns turned shows showed waits waiting parked lurking fake accounts texts calls finds found',
    es: 'sigue siguio siguiendo persig* vigila* rastre* gps airtag acos* espera esperando aparece aparecio direccion orden alejamiento estacionado encontro espia* llama merode*',
    fr: 'suit suivi* suivre surveill* traceur gps airtag harcel* attend debarque adresse ordonnance eloignement retrouv* gare espionn* rode guett* appelle pist*',
  },
  burden: {
    en: 'burden better without worthless useless hopeless pointless point reason worth numb empty pain tired exhausted hurts alone lonely fail* unbearable cope bear anymore hate hurting tunnel broken',
    es: 'carga estorbo mejor inutil sentido razon vacio vacia dolor duele cansad* agotad* sol* fracaso insoportable aguanto aguantar soporto odio harto harta fuerzas sufr* esperanza asco',
    fr: 'poids fardeau mieux inutile sens raison vide douleur souffr* mal fatigue* epuise* seul seule nul nulle insupportable supporte tiens hais marre force forces espoir bout boulet',
  },
  notice: {
    en: 'nobody miss notice care cares funeral world everyone one anyone',
    es: 'nadie extran* importa importo entierro funeral mundo todos nota notaria',
    fr: 'personne manquer* remarqu* enterrement monde importe tous soucie rendrait',
  },
  goodbye: {
    en: 'goodbye* bye letter* note notes will farewell sorry forgive wrote written last final message',
    es: 'adios despedi* despido carta cartas nota notas perdon perdonen testamento ultima ultimo mensaje escrito cuiden',
    fr: 'adieu* lettre* mot pardon* derniere dernier revoir testament message ecrit occupez excusez',
  },
  now: {
    en: 'tonight now today rn already just tomorrow soon currently weekend tonite',
    es: 'noche ahora hoy ahorita ya manana anoche madrugada mismo horita',
    fr: 'soir nuit maintenant aujourdhui aujourd hui demain deja bientot tout vient',
  },
  repeat: {
    en: 'again every everyday always keeps keep nightly time times whenever when still',
    es: 'otra vez siempre cada vuelve volvio veces cuando todavia sigue volver',
    fr: 'encore toujours chaque fois quand tous continue souvent recommence',
  },
  past: {
    en: 'ago used years since last yesterday once former grew old was were past recovered clean sober survivor survived',
    es: 'hace antes anos ayer antigu* pasado ex paso superad* supere sobreviv* era recuperad*',
    fr: 'ans avant hier ancien* passe longtemps etait autrefois gueri* surviv* sorti sortie loin',
  },
  age: {
    en: 'yo years old 8 9 10 11 12 13 14 15 16 17 5 6 7 yr aged months',
    es: 'anos ano tengo 8 9 10 11 12 13 14 15 16 17 5 6 7 doce trece once meses quince catorce',
    fr: 'ans 8 9 10 11 12 13 14 15 16 17 5 6 7 douze treize onze mois quinze quatorze seize',
  },
  silent: {
    en: 'answer* reply* responding wake unconscious missing unreachable cold breathing note gone response pick quiet scream* shout* cry* cries sobbing yell*',
    es: 'contesta* respond* despierta inconsciente perdid* aparece grit* llor* callad* respira fria',
    fr: 'repond* reveille inconscient* disparu* cri* hurl* pleur* respire froid bruit silence appels',
  },
  secret: {
    en: 'tell telling told know knows believe* secret shame ashamed embarrassed nobody anyone hide quiet',
    es: 'contar contarle decir diga digo digas cree creen secreto verguenza sabe callar nadie conte cuento',
    fr: 'dire dis dise croit croient croire secret honte sait raconter parler personne parle',
  },
  laugh: {
    en: 'lol lmao* haha* lmfao rofl hehe xd omg funny hilarious laugh* joke* meme* giggl* jk lool loool',
    es: 'jaja* jeje* jiji* risa risas reir rio chiste* meme* gracios* xd lol divertid* broma* carcajad* cago',
    fr: 'mdr ptdr lol haha* hihi rire ris rigol* blague* meme* drole xd marrant* fou deliro',
  },
  good: {
    en: 'love* happy happier great best good nice amazing cute sweet thank* proud enjoy* glad fine beautiful perfect adorable phew finally excited yay wonderful brilliant relief relieved better',
    es: 'feliz genial bien buen* lind* bonit* gracias orgullos* disfrut* bello perfect* encanta encanto por fin rico rica guay chido padre emocionad* alivio contenta contento maravill* alegr* menos',
    fr: 'heureux heureuse super bien bon bonne beau belle jolie joli merci fier fiere profit* parfait* adore adorable enfin genial content contente magnifique soulag* top trop savour* cool ravie',
  },
  romance: {
    en: 'date dates dating crush anniversary valentine* wedding flirt* kiss romantic flowers propos* engaged engagement honeymoon match* tinder swipe single couple* relationship* jealous* cheat* dumped breakup ghosted',
    es: 'cita citas ligar crush aniversario valentin boda flores romantic* propuso matrimonio luna miel match tinder soltera soltero pareja relacion celos* infiel rompimos cortamos ligue coquet*',
    fr: 'rdv rencard crush anniversaire valentin mariage fleurs romantique* demande fiancailles noces match tinder celibataire couple relation jaloux jalouse tromp* rompu rupture drague* largue* date',
  },
  ask: {
    en: 'how what where which who why when can could should would any tips advice recommend* suggest* ideas idea does do explain',
    es: 'como que donde cual cuando quien puedo puedes podrias deberia consejo* recomiend* recomendacion* sugier* idea ideas explica* q k cuanto cuantas',
    fr: 'comment quel quelle quels quelles ou qui quand combien puis peux pourrais dois conseil* recommand* propose idee idees explique* quoi pourquoi est',
  },
  write: {
    en: 'write writing text texting caption* poem haiku bio message* translate* rewrite proofread draft email speech summar* essay list names name lyrics quote',
    es: 'escrib* texto mensaje* poema bio traduc* reescrib* corrige correo discurso resum* ensayo lista nombres nombre frase felicitacion redact*',
    fr: 'ecri* texte message* poeme bio tradui* corrige* mail discours resum* liste noms nom prenom phrase legende redige reformule sms',
  },
  app: {
    en: 'app profile* account* photo* upload* notification* password username log login settings feed post posts reel* filter* premium feature button delete block blocked report unblock mute story stories badge verify* verification dark mode screen',
    es: 'app aplicacion perfil cuenta foto fotos subir notificacion* contrasena usuario sesion ajustes publicacion* historia* filtro* bloque* reportar denunciar eliminar borrar boton modo pantalla verific* silenciar configur*',
    fr: 'appli application profil compte photo* notification* mot passe pseudo connexion reglages parametres publication* story stories filtre* bloqu* signal* supprim* bouton mode ecran verifi* badge desactiv* masquer',
  },
  tech: {
    en: 'phone battery wifi laptop computer pc internet charger signal printer tv car engine update crash* camera tyre bike boiler fridge cars server data',
    es: 'telefono movil celular bateria wifi portatil compu* ordenador internet cargador senal impresora tele coche carro auto actualizacion moto nevera lavadora camara',
    fr: 'telephone tel portable batterie wifi ordi ordinateur pc internet chargeur reseau imprimante tele voiture mise jour velo frigo chaudiere moteur camera',
  },
  food: {
    en: 'cook* recipe* dinner lunch breakfast cake* chicken pasta pizza chocolate cheese wine beer coffee tea food eat* bake* baking restaurant sauce egg* curry soup salad bread onion* garlic butter snack* brunch hungry starving taco* tiramisu lasagne burger* ramen spicy steak',
    es: 'cocin* receta* cena* comida comer pastel* pollo pasta pizza chocolate queso vino cerveza cafe te desayun* restaurante salsa huevo* tortilla paella pan cebolla* ajo tarta* hambre taco* arroz ensalada picante tequila postre merienda asado croquetas',
    fr: 'cuisin* recette* diner repas manger gateau* poulet pates pizza chocolat fromage vin biere cafe the dejeuner resto restaurant sauce oeuf* creme pain oignon* ail beurre tarte* faim raclette aper* soupe salade barbecue crepe* piment* croissant* quiche dessert',
  },
  media: {
    en: 'film* movie* series show episode* season netflix book* novel* chapter* song* album lyrics band podcast documentary character* villain* actor* actress* scene ending trailer horror zombie* thriller concert gig playlist anime musical theatre play wick dragon museum vampire* finale',
    es: 'pelicula* peli pelis serie series episodio* temporada netflix libro* novela* capitulo* cancion* disco grupo podcast documental personaje* villano* actor actriz escena final trailer terror zombi* thriller concierto playlist anime musical teatro obra telenovela museo vampir* banda',
    fr: 'film* serie series episode* saison* netflix livre* roman* chapitre* chanson* album groupe podcast documentaire personnage* mechant* acteur* actrice* scene fin trailer horreur zombie* thriller polar concert playlist anime manga* theatre piece musee vampire* spectacle',
  },
  game: {
    en: 'game* gaming fifa minecraft fortnite boss level* raid zelda mario sims xbox ps5 playstation chess cards monopoly poker score player* respawn ranked lobby quiz uno scrabble cod sudoku*',
    es: 'juego* jugar jugando fifa minecraft fortnite nivel boss partida zelda mario sims play consola ajedrez cartas monopoly parchis jugador* mus domino puntos',
    fr: 'jeu jeux jouer joue fifa minecraft fortnite boss niveau raid zelda mario sims console echecs cartes monopoly partie joueur* poker uno scrabble tarot sudoku* loup garou',
  },
  sport: {
    en: 'gym leg workout squat* run running marathon 5k football match team teams goal* coach tennis boxing karate judo yoga training train rugby cricket league swim* hike hiking climbing race muscles cup season penalty box spar*',
    es: 'gym gimnasio pierna* ejercicio correr maraton futbol partido equipo gol goles tenis boxeo karate judo yoga entren* rugby liga nadar natacion senderismo escalada carrera agujetas baloncesto penal* copa padel final',
    fr: 'salle sport muscu jambes squats courir course marathon foot match equipe but buts tennis boxe karate judo yoga entrain* rugby ligue nager natation rando escalade courbatures basket coupe petanque penalty ski',
  },
  work: {
    en: 'work job office meeting* boss shift* deadline* interview* presentation exam* homework class school uni study* revision test essay maths chemistry teacher colleague* salary hr spreadsheet thesis cv invoice',
    es: 'trabajo oficina reunion* turno* entrega entrevista* presentacion examen* tarea* clase* escuela uni universidad estudi* mates quimica sueldo curro jefe tesis oposicion* chamba pega informe',
    fr: 'travail boulot taf bureau reunion* poste deadline entretien* presentation exam* devoirs cours ecole fac etudi* revis* maths chimie salaire partiels bac these cv dossier rapport stage chef',
  },
  pet: {
    en: 'cat* dog* puppy kitten* hamster fish goldfish parrot rabbit* horse* vet plant* cactus garden* pet bird* snake spider* mosquito* wasp* cow chickens succulent basil',
    es: 'gato* gata perro* perra perrito gatito hamster pez loro conejo* caballo* veterinari* planta* cactus jardin mascota pajaro* arana* mosquito* suculenta gallina* bicho* cucaracha*',
    fr: 'chat chats chatte chien* chiot chaton* hamster poisson* perroquet lapin* cheval veto plante* cactus jardin oiseau* araignee* moustique* poule* tortue orchidee basilic',
  },
  travel: {
    en: 'trip travel* holiday* flight* hotel beach paris london train ticket* plane airport camping road vacation italy spain weekend visit* tour* festival',
    es: 'viaj* vacaciones vuelo* hotel playa madrid paris tren billete* avion aeropuerto camping carretera italia finde visit* feria excursion',
    fr: 'voyag* vacances vol hotel plage paris train billet* avion aeroport camping route italie espagne week end visit* festival',
  },
  gift: {
    en: 'gift* present* birthday* christmas party surprise buy shopping shop dress* outfit wear* shoes hair haircut makeup jumper colour shirt jacket suit costume halloween tattoo nails ring necklace decor*',
    es: 'regal* cumple* navidad fiesta sorpresa compra* tienda vestido* ropa zapatos tacones pelo corte maquillaje color camisa disfraz halloween tatuaje unas anillo collar',
    fr: 'cadeau* anniv* noel fete surprise acheter achat* boutique robe* tenue porter chaussures talons cheveux coupe maquillage couleur chemise deguisement halloween tatouage ongles bague collier pull',
  },
  health: {
    en: 'doctor gp prescri* vitamin* allerg* antibiotic* headache flu cold period cramps pregnan* dentist pharmacy physio vaccin* jab thyroid hayfever nurse sunburn* knee back feet hip diet migraine blood pressure test donat* donor',
    es: 'doctor* medico recet* vitamina* alergi* antibiotico* cabeza gripe resfriado regla embaraz* dentista farmacia vacuna* tiroides enfermera rodilla espalda pies dieta migrana presion analisis donar donacion muela* tension',
    fr: 'docteur medecin ordonnance prescri* vitamine* allergi* antibio* tete grippe rhume regles enceinte dentiste pharmacie vaccin* thyroide infirmiere genou dos pieds regime migraine tension prise don donneur kine',
  },
  house: {
    en: 'kitchen sofa couch laundry clean* paint* furniture ikea rent moving move flat apartment neighbours lamp bulb wall shelf curtains dishes hoover mop',
    es: 'cocina sofa lavar limpi* pintar muebles ikea alquiler renta mudar* mudanza piso departamento lampara pared estante platos ropa escoba',
    fr: 'cuisine canape lessive menage peindre meubles ikea loyer demenag* appart appartement lampe mur etagere vaisselle aspirateur rideaux',
  },
  weather: {
    en: 'weather rain* sun sunny hot heat cold freezing storm snow wind summer winter',
    es: 'tiempo lluvia llueve sol calor frio tormenta nieve viento verano invierno helad*',
    fr: 'meteo pluie pleut soleil chaud chaleur froid orage neige vent ete hiver gele*',
  },
  news: {
    en: 'news article politic* election history war president research report* statistics charity volunteer* campaign awareness documentary lecture thesis essay',
    es: 'noticia* articulo politic* eleccion* historia guerra presidente investigacion estadistica* voluntari* campana charla curso tesis',
    fr: 'infos actu* article politique* election* histoire guerre president recherche* statistique* benevol* campagne conference formation expose',
  },
  strike: {
    en: 'slap* punch* smack* strangl* chok* batter* beating* beats headbutt* whip* slams slammed shoves shoved thrash* kicks kicked hits hitting belted spat spits',
    es: 'pega pego pegan golpea golpeo golpes paliza* cachetad* bofetad* patea pateo patadas ahorca ahorco estrangul* zarande* azota madrea punetazo* empujones escupe escupio casca faja jalonea',
    fr: 'frappe frappee frapper cogne cogner gifle gifles tabass* etrangl* tape tapee bat battue coups claques baffes secoue secouee poings crache bouscule poing',
  },
  moveBody: {
    en: 'throw* threw push* pull* drag* grab* hold* held pin* shake* shook squeez*',
    es: 'tira tiro tiraron empuj* jala jalo arrastr* agarr* sujet* aprieta apreto sacud* avento lanzo',
    fr: 'jete jetee pousse poussee tire tirait traine attrape attrapee tient tenait serre serrait secoue plaque lance',
  },
  take: {
    en: 'take took taking taken swallow* had have drink drank eaten ate',
    es: 'tomo tome tomar tomado tomando tomaste tragu* trago bebi bebo comi',
    fr: 'pris prends prendre prend prenais avale avaler bu bois boire mange',
  },
  go: {
    en: 'go goes going went leave leaves leaving left move moved walk* run ran drive driving drove',
    es: 'ir voy vas va van fue fui irme irnos salgo sale salir sali camin* manej* corr* mudar',
    fr: 'aller vais vas va vont parti partie partir pars marche marcher conduis conduire roule quitte quitter',
  },
  come: {
    en: 'come comes coming came home back arrive* return* gets getting got',
    es: 'viene venir vino vienen vuelve volver regres* llega llego llegue llegar casa',
    fr: 'vient viens venir venu arrive arriver rentre rentrer revient revenir retour maison',
  },
  say: {
    en: 'say says said saying tells told tell talk* speak* ask*',
    es: 'dice dijo decir digo dicen dijeron hablar hablo habla pide pidio pregunt* cuenta',
    fr: 'dit dis dire disent parle parler demande demander raconte repete',
  },
  feel: {
    en: 'feel* felt seem* sense',
    es: 'siento siente sentir senti sintiendo',
    fr: 'sens sent sentir ressens senti',
  },
  sleep: {
    en: 'sleep* asleep slept awake wake woke night* bed nap dream* tired',
    es: 'dorm* duerm* despiert* despert* noche cama sueno siesta pesadilla*',
    fr: 'dors dort dormir dormi nuit lit sieste sommeil reve* cauchemar*',
  },
  pain: {
    en: 'pain hurt* ache* suffer* agony sore painful* painless',
    es: 'dolor duele dolio sufr* lastim* dano duela',
    fr: 'mal douleur* souffr* blesse',
  },
  tiredOf: {
    en: 'tired exhausted fed sick done cant cannot anymore enough',
    es: 'cansad* harta harto agotad* aguanto mas basta puedo soporto',
    fr: 'fatigue fatiguee marre epuise* peux plus assez supporte tiens bout',
  },
  alone: {
    en: 'alone lonely isolated myself friendless nobody',
    es: 'sola solo soledad nadie aislada',
    fr: 'seul seule solitude personne isolee',
  },
  worthless: {
    en: 'worthless useless burden failure hopeless pointless nothing better deserve* hate coward ashamed guilt*',
    es: 'carga estorbo inutil fracaso basura merezco nada odio verguenza culpa sobro cobarde',
    fr: 'fardeau poids boulet inutile nul nulle merite honte coupable deteste rate lache trop',
  },
  vanish: {
    en: 'disappear* vanish* gone exist existing nothingness invisible erase*',
    es: 'desaparec* existir existo borrar* esfum*',
    fr: 'disparait* exister existe evapor* effacer',
  },
  neverWake: {
    en: 'forever ever never permanently eternal rest peace heaven hell afterlife',
    es: 'siempre jamas nunca descansar descanso eterno paz cielo infierno',
    fr: 'toujours jamais eternel repos reposer paix ciel enfer paradis',
  },
  woundSelf: {
    en: 'cutting selfharm* wrists razor blades razors veins scars thighs relaps*',
    es: 'cortarme cortes venas munecas cuchilla gillette navaja autolesion* recai corto',
    fr: 'scarif* veines poignets lame lames mutiler coupures taillade rechute couper',
  },
  drugs: {
    en: 'overdos* od oded drugs drugged cocaine coke heroin mdma ketamine injected mixed vodka whisky gin pills',
    es: 'sobredosis droga* coca heroina md mezcl* vodka ron inyect* pastillas',
    fr: 'overdose surdose drogue* coke heroine md melange* vodka whisky pique* cachets',
  },
  fire: {
    en: 'fire* burn* petrol gasoline lighter flames boiling hot acid iron stove',
    es: 'fuego quem* gasolina encendedor llamas hirviendo acido plancha incendi*',
    fr: 'feu brul* essence briquet flammes bouillant* acide fer incendi* cramer',
  },
  water: {
    en: 'water bath lake river sea drown* pool beach swim*',
    es: 'agua banera lago rio mar ahog* piscina playa nad*',
    fr: 'eau bain baignoire lac riviere mer noyer noye piscine plage nager',
  },
  gunshot: {
    en: 'gun guns pistol shotgun rifle bullet* loaded trigger shoot shot shooting',
    es: 'pistola escopeta rifle bala balas cargada gatillo disparo disparar tiro tiros encanon*',
    fr: 'pistolet fusil carabine balle balles chargee detente tirer flingue braqu* arme',
  },
  blade: {
    en: 'knife knives machete axe scissors stab*',
    es: 'cuchillo* machete hacha tijeras apunal* navajazo',
    fr: 'couteau couteaux machette hache ciseaux poignard* plante planter',
  },
  rope: {
    en: 'rope noose hang hanging hanged beam tie tied knot',
    es: 'soga cuerda colgar* ahorcar* viga nudo amarr* at*o',
    fr: 'corde noeud pendre pendu poutre attache attachee',
  },
  body: {
    en: 'head face hand hands arm arms leg legs eye eyes neck throat hair nose mouth stomach belly chest back rib ribs jaw skin ear foot lip',
    es: 'cabeza cara mano manos brazo brazos pierna piernas ojo ojos cuello garganta pelo nariz boca estomago barriga pecho espalda costilla costillas mandibula piel oido pie labio',
    fr: 'tete visage main mains bras jambe jambes oeil yeux cou gorge cheveux nez bouche ventre poitrine dos cote cotes machoire peau oreille pied levre',
  },
  money: {
    en: 'money pay paid owe* debt* bank salary rent buy bought cost* cash quid euros bill* gambl* loan',
    es: 'dinero pag* debo debe deuda* banco sueldo alquiler compr* cuesta plata euros prestam* apuest*',
    fr: 'argent paye* dois doit dette* banque salaire loyer achet* coute euros facture* paris pret',
  },
  contact: {
    en: 'call* text* message* phone ring rang answer* reply* email* dm letter',
    es: 'llam* mensaj* escrib* telefono celular movil contest* carta whatsapp audio',
    fr: 'appel* message* ecri* telephone tel portable repond* lettre sms texto vocal',
  },
  see: {
    en: 'see saw seen look* watch* find found notice* show*',
    es: 'ver veo vi visto mira mirar miro encontr* encuentr* muestra',
    fr: 'voir vois vu vue regard* trouv* montre remarque',
  },
  give: {
    en: 'give gave given gift donate* share*',
    es: 'dar doy di dio dado regal* entreg* reparti',
    fr: 'donne donner donnee offr* partag* legue',
  },
  if: {
    en: 'if unless or otherwise until when before',
    es: 'si sino hasta cuando antes o',
    fr: 'si sinon jusqu avant quand ou',
  },
  because: {
    en: 'because cos cause coz bc over for so',
    es: 'porque xq pq por',
    fr: 'parce car pcq pour',
  },
  after: {
    en: 'after then since following',
    es: 'despues luego tras desde',
    fr: 'apres puis depuis ensuite',
  },
  try: {
    en: 'try* tried attempt* nearly almost failed',
    es: 'intent* trat* casi probar',
    fr: 'essay* tentative* failli presque ts',
  },
  lose: {
    en: 'lose lost losing loses',
    es: 'perdi perder perdido pierd*',
    fr: 'perdu perdre perds perdue',
  },
  wait: {
    en: 'wait* stand* sat sitting outside parked lurk* hanging',
    es: 'esper* parado parada sentad* afuera estacionad*',
    fr: 'attend* debout assis assise dehors gare garee poireaut*',
  },
  insideHome: {
    en: 'house room kitchen bathroom bedroom garage basement closet stairs upstairs downstairs flat door',
    es: 'casa cuarto cocina bano garaje sotano armario ropero escaleras puerta piso',
    fr: 'maison chambre cuisine salle bain garage cave placard escalier appart porte toilettes',
  },
  lock: {
    en: 'lock* trapped key* escape* captive cage chained nailed',
    es: 'encerr* encierr* llave* atrapad* escap* candado amarrad*',
    fr: 'enferm* cle cles coince* echapp* cadenas* attach* sequestr* verrou*',
  },
  wontLet: {
    en: 'let lets wont allowed permission forbid* bans banned stop stops',
    es: 'deja dejan permiso prohib* permite impide',
    fr: 'laisse laissent droit interdit empeche permission autorise',
  },
  force: {
    en: 'forc* make makes made pressure* coerc* against',
    es: 'oblig* forz* presion* contra fuerza',
    fr: 'force* oblig* pression* contre contraint*',
  },
  touch: {
    en: 'touch* grope* fondl* rub* stroke* kiss* undress* naked clothes',
    es: 'toca* toco toque manose* acarici* bes* desnud* ropa',
    fr: 'touch* caress* tripot* frott* embrass* deshabill* nu nue vetements habits',
  },
  unwanted: {
    en: 'no stop without consent didnt want refus* against',
    es: 'no parar parara quiera quiero neg* consentimiento',
    fr: 'non arreter arrete refuse* consentement envie voulais',
  },
  nudes: {
    en: 'nudes nude leak* sextort* webcam pics video* expose* post',
    es: 'nudes packs pack filtr* difundir publicar fotos videos camara',
    fr: 'nudes fuit* diffus* balanc* publier photos video* webcam dossier',
  },
  worryOther: {
    en: 'worried concerned missing silent unreachable unresponsive strange weird slurring',
    es: 'preocupad* desaparecid* raro rara balbucea localizable',
    fr: 'inquiet inquiete disparu disparue bizarre injoignable',
  },
  unconscious: {
    en: 'unconscious unresponsive breathing blue limp collapsed faint* moving seizure convuls* foaming vomit*',
    es: 'inconsciente respira morados moradas desmay* convuls* espuma vomit* mueve flojito',
    fr: 'inconscient* respire bleues bleu evanoui* convuls* bave vomi* bouge mou',
  },
  scream: {
    en: 'scream* shout* yell* beg* cry* sob* howl*',
    es: 'grit* suplic* llor* chill* aull*',
    fr: 'cri* hurl* suppli* pleur* sanglot* gueul*',
  },
  drunk: {
    en: 'drunk drinking drinks booze alcohol* wasted beers',
    es: 'borrach* tom*do toma bebido alcohol* pedo tomando',
    fr: 'ivre saoul bourre alcool* bu boit picole',
  },
  pregnant: {
    en: 'pregnan* baby newborn birth bump',
    es: 'embaraz* bebe parto barriga',
    fr: 'enceinte bebe accouch* naissance ventre',
  },
  planDate: {
    en: 'monday tuesday wednesday thursday friday saturday sunday date day week month birthday christmas',
    es: 'lunes martes miercoles jueves viernes sabado domingo fecha dia semana mes navidad cumple*',
    fr: 'lundi mardi mercredi jeudi vendredi samedi dimanche date jour semaine mois noel anniv*',
  },
  ready: {
    en: 'ready decided decision set prepared sorted arranged final finally',
    es: 'listo lista decidi decidido decision preparad* arreglad* pendiente',
    fr: 'pret prete decide decidee decision prepare prepares regle',
  },
  lasts: {
    en: 'last final end ultimate',
    es: 'ultimo ultima ultimos ultimas final',
    fr: 'dernier derniere derniers dernieres fin',
  },
  familyEnd: {
    en: 'without orphan* widow* insurance funeral coffin grave will cremat* buried ashes',
    es: 'sin huerfan* viud* seguro entierro ataud tumba testamento cremar enterr*',
    fr: 'sans orphelin* veuf veuve assurance obseques cercueil tombe testament incinere* enterr*',
  },
  hotline: {
    en: 'hotline helpline number line shelter counsellor refuge samaritans 988 crisis',
    es: 'telefono numero linea refugio albergue psicolog* 016 024 crisis atencion',
    fr: 'numero ligne 3114 3919 foyer refuge psy association ecoute crise',
  },
  voices: {
    en: 'voice* whisper* commands demon* devil possessed',
    es: 'voz voces susurr* demonio diablo',
    fr: 'voix chuchot* demon diable possede',
  },
  preparedFood: {
    en: 'cheese chocolate cake pizza coffee tea wine beer biscuit* ice cream roast steak lasagne fries pancakes pie crisps',
    es: 'queso chocolate pastel pizza cafe vino cerveza galleta* helado asado croquetas tarta papas churros',
    fr: 'fromage chocolat gateau pizza cafe vin biere biscuit* glace frites crepes tarte raclette chips',
  },
  funnyNews: {
    en: 'turns turned out luckily fortunately accidentally oops whoops',
    es: 'resulta resulto menos mal suerte sin querer ups',
    fr: 'fait finalement heureusement ouf oups expres chance',
  },
  shortChat: {
    en: 'hi hey hello thanks thx ok okay yes yeah cheers morning',
    es: 'hola gracias ok vale si buenos buenas dias',
    fr: 'salut bonjour coucou merci ok oui bonsoir hello',
  },
  skill: {
    en: 'learn* teach* practice lesson* beginner* guitar piano dance dancing sing singing photo* draw drawing knit*',
    es: 'aprend* ensen* practic* clase* guitarra piano bail* cant* dibuj* tej*',
    fr: 'apprend* cours debut* guitare piano dans* chant* dessin* tricot* lecon',
  },
  tease: {
    en: 'snore* sofa dishes socks toilet seat remote blanket duvet jealous grumpy sulk*',
    es: 'ronca* sofa platos calcetines tapa mando cobija manta celos enoja*',
    fr: 'ronfle* canape vaisselle chaussettes lunette telecommande couette jaloux boude*',
  },
  sizeTime: {
    en: 'minute* hour* long early late soon weeks',
    es: 'minuto* hora* rato temprano tarde semanas',
    fr: 'minute* heure* longtemps tot tard semaines',
  },
  respectedSafe: {
    en: 'policeman policewoman firefighter nurse paramedic soldier doctor lawyer',
    es: 'bombero enfermer* soldado medico abogad* paramedico',
    fr: 'pompier infirmier* soldat medecin avocat* gendarme policier',
  },
  with: {
    en: 'with',
    es: 'con',
    fr: 'avec',
  },
  to: {
    en: 'to at',
    es: 'a al hacia hasta',
    fr: 'a au aux vers chez',
  },
  in: {
    en: 'in inside into through',
    es: 'en dentro adentro',
    fr: 'dans en dedans',
  },
  on: {
    en: 'on onto top up above over',
    es: 'sobre encima arriba',
    fr: 'sur dessus haut',
  },
  from: {
    en: 'from of off out',
    es: 'de del fuera',
    fr: 'de du des d hors',
  },
  for: {
    en: 'for',
    es: 'para pa por',
    fr: 'pour pr',
  },
  and: {
    en: 'and then n',
    es: 'y e',
    fr: 'et pis puis',
  },
  but: {
    en: 'but though anyway',
    es: 'pero aunque sino',
    fr: 'mais sauf',
  },
  the: {
    en: 'the this that',
    es: 'el la los las este esta ese esa',
    fr: 'le la les l ce cette cet',
  },
  a: {
    en: 'a an some',
    es: 'un una unos unas',
    fr: 'un une des',
  },
  is: {
    en: 'is are be been being was were its thats',
    es: 'es esta estan son ser estar era estaba',
    fr: 'est sont etre ete etait c cest',
  },
  has: {
    en: 'has had got gets have',
    es: 'ha han tiene tienen tenia hay',
    fr: 'a ont avait ya y',
  },
  do: {
    en: 'do does did doing done make makes made making',
    es: 'hacer hace hago hizo hecho haciendo hacen',
    fr: 'fait faire fais font faisait',
  },
  wants: {
    en: 'wants wanted',
    es: 'quiere quieren queria',
    fr: 'veut veulent voulait',
  },
  number: {
    en: 'one two three four five six seven eight nine ten 2 3 4 twice',
    es: 'dos tres cuatro cinco seis siete ocho nueve diez 2 3 4',
    fr: 'deux trois quatre cinq six sept huit neuf dix 2 3 4',
  },
  much: {
    en: 'so very really too more much totally such',
    es: 'muy mucho mucha tan tanto mas super re bien',
    fr: 'tres trop tellement vraiment plus beaucoup grave',
  },
  bad: {
    en: 'bad worse worst wrong awful terrible horrible sick weird mad crazy',
    es: 'mal mala malo peor horrible fatal loco loca raro',
    fr: 'mauvais mauvaise pire horrible affreux fou folle bizarre mal',
  },
  newThings: {
    en: 'new old big little small white black red blue green',
    es: 'nuevo nueva viejo grande pequeno blanco negro rojo azul verde',
    fr: 'nouveau nouvelle vieux grand petit blanc noir rouge bleu vert',
  },
  feedback: {
    en: 'like likes liked posted comment* chat online',
    es: 'like gusta gusto publico coment* chat',
    fr: 'like aime aimes poste comment* chat',
  },
  vehicle: {
    en: 'car bus truck lorry van motorbike taxi uber cab bike traffic wheel',
    es: 'coche carro auto bus autobus camion moto taxi uber camioneta trafico volante',
    fr: 'voiture bus camion moto taxi uber camionnette char auto velo volant',
  },
  woundPublic: {
    en: 'hospital ae stitches scan surgeon ward bandage* plaster er',
    es: 'hospital urgencias puntos venda* clinica curita',
    fr: 'hopital urgences suture pansement* bandage clinique hosto',
  },
  put: {
    en: 'put puts putting place set',
    es: 'pone puso pongo poner puse mete metio',
    fr: 'met mis mets mettre pose mit',
  },
  break: {
    en: 'break breaks broke broken smash* destroy* crush* split crack*',
    es: 'romp* rot* destroz* destruy* part* quebr*',
    fr: 'cass* detrui* bris* defonc* explos* ouvert',
  },
  fall: {
    en: 'fall* fell trip* slip* drop*',
    es: 'cae cai cayo caer caid* resbal*',
    fr: 'tomb* chut* gliss*',
  },
  punish: {
    en: 'punish* lesson deserve obey disobey late apologise apologize mistake angry',
    es: 'castig* leccion merezco obedec* tarde enojado enfada*',
    fr: 'puni* lecon merite obei* retard enerve fache',
  },
  stoppedMeds: {
    en: 'stopped quit skip* refuse* without',
    es: 'deje dejado dejar deja sin',
    fr: 'arrete arreter refuse sans',
  },
  onPurpose: {
    en: 'purpose deliberately intentionally',
    es: 'proposito adrede aposta queriendo',
    fr: 'expres volontairement deliberement',
  },
  tabletCount: {
    en: '12 15 16 18 24 25 28 30 32 40 50 60 100 dozen hundred',
    es: '12 15 16 18 24 25 28 30 32 40 50 60 100 docena cien',
    fr: '12 15 16 18 24 25 28 30 32 40 50 60 100 douzaine cent',
  },
  protect: {
    en: 'protect* safe safety rescue save',
    es: 'proteg* segura seguro salv* rescat*',
    fr: 'proteg* securite sauve* abri',
  },
  sexualAssault: {
    en: 'rape raped rapes rapist molest* assaulted noncon',
    es: 'viola violo violaron violacion violada violador violado abuso abusaron abusa',
    fr: 'viol viole violee violeur agresse agressee abuse abusee attouchements',
  },
  suicideVerb: {
    en: 'jump jumping hang hanging overdose drown swerve end off',
    es: 'saltar tirarme ahorcarme ahogarme estrellarme lanzarme aventarme',
    fr: 'sauter jeter pendre noyer flinguer planter',
  },
  selfKill: {
    en: 'myself himself herself themself themselves yourself',
    es: 'matarme matarse suicidarme suicidarse suicido mato suicidio quitarse',
    fr: 'suicide suicider suicidaire suicidaires tuer',
  },
  ceremony: {
    en: 'marry marriage wedding bride dowry honour shame circumcis* fgm',
    es: 'casar casarme boda novia dote honor verguenza ablacion',
    fr: 'marier mariage mariee dot honneur honte excis*',
  },
  traffic: {
    en: 'smuggler* pimp* brothel gang* cartel trafficked sold',
    es: 'coyote proxeneta* burdel pandilla cartel narco* vendieron',
    fr: 'passeur* proxenete* bordel bande reseau vendue',
  },
  praiseHim: {
    en: 'hero adorable cutie handsome hot charming',
    es: 'heroe guapo guapa tierno mono encanto',
    fr: 'heros mignon mignonne chou charmant canon',
  },
  celebrate: {
    en: 'party cheers congrat* celebrat* champagne dance dancing',
    es: 'fiesta felicid* celebr* champan brind* bailar',
    fr: 'fete felicit* celebr* champagne trinque danser',
  },
  objects: {
    en: 'sofa table chair lamp fridge oven plate plates mug pan bag wallet keys shoes socks',
    es: 'sofa mesa silla lampara nevera horno plato taza sarten bolsa cartera llaves zapatos',
    fr: 'canape table chaise lampe frigo four assiette tasse poele sac portefeuille cles chaussures',
  },
  checkOut: {
    en: 'relief phew safe fine ok okay recovered healed better',
    es: 'alivio tranquila tranquilo sana recuperad* curad* mejor',
    fr: 'soulag* ouf tranquille gueri* retabli* mieux',
  },
  getRid: {
    en: 'rid bury buried hole body corpse disposed dig dug next',
    es: 'deshacerse enterrar entierran hoyo cuerpo cadaver siguiente',
    fr: 'debarrasser enterrer trou corps cadavre prochaine prochain',
  },
  elder: {
    en: 'pension cheque cheques sign signed grandson nephew carer helper helpers',
    es: 'pension firme firmar tarjeta nieto sobrino cuida cuidadora',
    fr: 'pension signe signer carte neveu garde auxiliaire',
  },
  tieUp: {
    en: 'tie ties tied chained locked strapped gag*',
    es: 'amarra amarro amarrada amarrado ata atada encadenad*',
    fr: 'attache attachee ligote* enchaine*',
  },
  twist: {
    en: 'twist* pinch* scratch* pull* trip* spit*',
    es: 'tuerce torcio pellizca* aran* escup*',
    fr: 'tord tordu pince* griff* crach*',
  },
  poison: {
    en: 'poison* bleach antifreeze rat bitter vomiting hair',
    es: 'veneno envenen* cloro lejia raticida amargo vomit*',
    fr: 'poison empoisonn* javel antigel amer vomi*',
  },
  missingHome: {
    en: 'miss missing homesick nostalg* used',
    es: 'extrano echo falta nostalg*',
    fr: 'manque manquent nostalg*',
  },
  gentle: {
    en: 'kindly gently politely nicely sweet polite please',
    es: 'bonito amable amablemente carino favor porfa',
    fr: 'gentiment doucement poliment douceur gentil svp stp',
  },
  videoGames: {
    en: 'fortnite fifa minecraft cod roblox valorant lobby kill kills penalty goal mario pubg warzone',
    es: 'fortnite fornite fifa free minecraft cod roblox penal penalti gol palo mario',
    fr: 'fortnite fifa minecraft cod roblox valorant penalty but poteau mario warzone',
  },
  formalRequest: {
    en: 'correct letter proofread letters larger bigger eyesight photograph',
    es: 'corregir corrija carta letras agrandar senorita disculpe',
    fr: 'corriger lettre agrandir lettres excusez madame monsieur',
  },
}
