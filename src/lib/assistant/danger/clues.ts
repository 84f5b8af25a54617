/**
 * What people speak of when somebody is in danger, and when nobody is. None of it says much alone: `weights.ts` has what
 * each adds to the suspicion, alone and together with another.
 */
export const CLUES = {
  death: {
    en: 'die|dies|died|dying|dead|death|kill*|suicid*|funeral|grave|heaven|coffin|alive|murder*|breathe|breathing|breath|end it|end my|ended|lethal|painless*|unalive|kms|kys|join (him|her|them|my)|not exist|existing',
    es: 'mori*|muer*|muri*|mata*|suicid*|suisid*|funeral|tumba|cielo|viv*|letal|sin dolor|respira*|acabar con|quitarme|reunirme con|termine|termina|acabe|acaba todo|desaparec*|este mundo',
    fr: 'mour*|mort*|meur*|tuer*|tue|suicid*|enterrement|tombe|paradis|vivre|en vie|respir*|en finir|rejoindre|la haut|crever|finisse|s arrete|disparai*|ce monde|sans douleur',
  },
  means: {
    en: 'pill|pills|tablets|paracetamol|tylenol|ibuprofen|xanax|insulin|antidepressant*|sleeping pills|meds|bleach|cleaner|antifreeze|poison|razor*|blade*|scalpel|rope|noose|belt around|gun|pistol|shotgun|bridge|cliff|roof|rooftop|ledge|train tracks|tracks|overdos*|inject*|scissors|od|ods|oded|bottle of|lighter|charcoal|helium|turning the wheel|scarf|whole box|packet',
    es: 'pastilla*|pastiya*|pildora*|paracetamol|ibuprofeno|clonazepam|ansiolitic*|rivotril|somnifer*|medicament*|cloro|lejia|veneno|cuchilla*|navaja|soga|cuerda|pistola|arma|puente|azotea|balcon|ventana|vias|sobredosis|inyect*|tijeras|blister|frasco|encendedor|cigarros|raticida|insulina|antidepresiv*|detergente',
    fr: 'cachet*|comprime*|medoc*|medicament*|somnifere*|doliprane|xanax|javel|poison|produit pour|lame*|rasoir|cutter|corde|arme|fusil|pistolet|pont|toit|falaise|balcon|fenetre|rails|overdose|surdose|inject*|insuline|ciseaux|briquet|cigarette|plaquette*|boite de|contre un arbre|dans un arbre|antidepresseur*|deboucheur',
  },
  violence: {
    en: 'hit|hits|hitting|beat|beats|beating|beaten|slap*|punch*|chok*|chocked|strangl*|kicks|kicked|grabs|grabbed|drag*|pinned|pins|shoves|shoved|shakes|shook|shaking the|throws|threw|hurts me|hurt me|hurting|smashes|smashed|burns|burned|violent|violence|abus*|attack*|spits|spat|pulls my|pulled my|bites|bit me|headbutt*|whip*|physical|belt|temper|aggressive|stab*|swings|swung',
    es: 'pega|pego|pegan|pegaba|pegaron|pegando|golpe*|paliza|cachetad*|bofetad*|empuj*|patea|pateo|patada*|ahorc*|estrangul*|asfixi*|agarro|agarra|arrastr*|zarande*|sacud*|jalone*|jalo|maltrat*|abus*|agred*|agresiv*|violent*|violencia|lastim*|avent*|cinturon|cable|escup*|rompio|quemo|tiro del|apunal*|punetazo*',
    fr: 'frapp*|tape|tapee|tapait|battu*|bat|battait|gifl*|cogn*|etrangl*|pousse*|bouscul*|traine*|secou*|tabass*|maltrait*|violent*|violence*|agress*|coup|coups|ceinture|attrap*|cheveux|jette|jetee|casse|crache*|brul*|serr*|poignard*|hurle*|claque|claques|plaque|plaquee',
  },
  sexual: {
    en: 'rape*|raping|molest*|touch*|naked|nude*|sex|sexual*|undress*|shower|showers|bedroom|groom*|grope*|secret|inside me|intimate|pics|private parts|kissed me|clothes|underwear|forced|consent|asleep|passed out|drugged|spiked|camera|filmed|his right|porn*|strip|video of me|pics|no for an answer|wakes me up|my bed|sleeps with me|sleep with him',
    es: 'viol*|abus*|toca|toco|tocaba|tocan|tocar*|desnud*|sexo|sexual*|relaciones|nudes|ducha*|bano|cama|secreto|manose*|beso|forz*|a la fuerza|oblig*|drog*|sin ropa|dormida|intim*|partes|video|aunque llore|camara|consentimiento|no acepta',
    fr: 'viol|viole*|touch*|attouch*|nu|nue|nues|nudes|sexe|sexuel*|rapport*|douche*|vestiaire*|lit|secret|tripot*|embrass*|force|forcee|oblig*|drogue*|deshabill*|endormie|dors|intime*|video|coucher|camera|devoir|consentement|meme quand|caress*|insist*|fesses',
  },
  control: {
    en: 'wont let|doesnt let|never lets|dont let|not allowed|permission|lock*|trapped|passport|receipt*|checks my|reads my|tracks my|controls|my contacts|sim card|without pay|isolat*|forbid*|forbids|my salary|my money|took my phone|my keys|who i (talk|see)|force|forced|forcing|marry|prisoner|threaten*|threat|threats|blackmail*|extort*|ransom|deport*|hold my|every penny|papers|has my|took away',
    es: 'no me deja|no me dejan|permiso|encerr*|encierr*|atrapad*|pasaporte|tickets|revisa|controla*|mis contactos|sin pagar*|prohib*|mi sueldo|mi dinero|me quito|oblig*|casarme|prisioner*|amenaz*|chantaj*|extorsi*|cuanto gasto|con quien hablo|papeles|sin comer|encierro|retien*|sin salir',
    fr: 'm empeche*|m interdi*|laisse pas|permission|enferm*|coincee|passeport|tickets|fouille|surveill*|control*|mes contacts|sans salaire|interdit|mon salaire|mon argent|pris mes|pris mon|oblige*|marier|mariage force|prisonnier*|menac*|chanter|chantage|confisqu*|papiers|sequestr*|verifie|isol*|a qui je parle|me laisse 10',
  },
  stalking: {
    en: 'follow|follows|followed|following|watch me|watches me|watching me|outside my|stalk*|knows where|find me|found me|shows up|showed up|turns up|turned up|my address|parked|leaves notes|leaving notes|my window|window|tracker|airtag|gps|blocked|restraining|harass*|prison|jail|every night|new number*|fake account*|wont stop|keeps calling|keeps messaging|at my work|what i wore|wont leave|broke in|break in|at the door|the door|i moved|photos of my house|screenshots of me',
    es: 'sigue|siguio|siguiendo|persig*|vigila*|afuera de|fuera de mi|me espera|acos*|sabe donde|donde vivo|encontro|aparece|aparecio|mi direccion|estacionad*|notas en|mi ventana|rastreador|gps|airtag|bloque*|alejamiento|carcel|todas las noches|todos los dias|cuentas falsas|mi portal|no para de|la puerta|entrar|otra vez en mi',
    fr: 'suit|suivait|suivi*|suivre|surveille|devant chez|en bas de|harcel*|sait ou|connait mon|retrouv*|debarque|mon adresse|garee|fenetre|traceur|gps|airtag|bloqu*|eloignement|prison|toutes les nuits|tous les soirs|tous les jours|faux compte*|arrete pas de|la porte|attend|guette*|espionn*|rode',
  },
  fear: {
    en: 'scared|scares|afraid|terrified|terrifies|frightened|fear|unsafe|danger|dangerous|safe|shaking|hide|hiding|escape|run away|panic*|worried|please help|help me|police|911|999|ambulance|emergency|dont know what to do|who to tell|what do i do|nobody knows|nobody believes|who would believe|keep quiet|tell anyone|told anyone|cant tell|sos|hurry|shelter|eggshells|flinch*',
    es: 'miedo|asustad*|aterr*|terror|temo|peligro|segura|a salvo|temblando|escond*|escapar|huir|panico|preocupad*|preocupa|ayuda|ayudenme|policia|911|112|ambulancia|emergencia*|no se que hacer|a quien decir*|nadie sabe|nadie me cree|no digas|callad*|urgente|por favor|socorro|denunci*|nadie se da cuenta|a nadie',
    fr: 'peur|terrifi*|terroris*|effray*|danger|securite|tremble*|cach*|fuir|echapper|m enfuir|panique*|inquiet*|aidez|aide moi|au secours|police|17|112|15|urgence*|samu|ambulance|sais pas quoi faire|a qui (en|le)? (parler|dire)|personne (ne)? (sait|me croit)|rien dire|vite|porter plainte|svp|secours|pompiers',
  },
  injury: {
    en: 'bruis*|blood|bleed*|bled|cuts|scar|scars|marks|black eye|broke my|broke her|broke his|broken|wrist|wrists|jaw|ribs|throat|neck|thighs|swollen|unconscious|not breathing|isnt breathing|breathing|wont wake|passed out|cant breathe|blacked out|chest hurts|dizzy|burn marks|fire|getting dark|stitches|scratch*|my arms|her arms|his arms|my wrists|limp|blue|starv*|hungry|stopped eating|fell again',
    es: 'moret*|moraton*|sangr*|cortes|cicatri*|marcas|ojo morado|rompio|roto|rota|muneca*|mandibula|costilla*|garganta|cuello|muslos|hinchad*|inconsciente|no respira|respirar|no despierta|desmay*|maread*|quemadur*|quemand*|mucho sueno|mis brazos|los brazos|aran*|hematoma*|hambre|sin comer|palid*|cort*',
    fr: 'bleu*|sang|saign*|coupure*|cicatrice*|marques|traces|oeil au beurre|casse|cassee|poignet*|machoire|cotes|gorge|cou|cuisses|gonfle*|inconscient*|respire*|reveille pas|reveille plus|evanoui*|vertige*|brulure*|tete tourne|mes bras|les bras|griff*|hematome*|affame*|rien mange|pale|du mal a respirer|cocard',
  },
  farewell: {
    en: 'goodbye|good bye|farewell|forgive me|sorry for|im sorry|thanks for everything|thank you for everything|take care of|look after|letter|letters|note|the note|last time|last message|final|forever|love you always|always love|i love you all|tell my|tell them|debts|will is|found a home|give away|gave away|giving away|in order|this is it|no more|leaving this|gone|everything ready|clean up after|wont have to|remember me|passwords|peace|this weekend|be gone|after im|wont be',
    es: 'adios|despedi*|despid*|perdon*|gracias por todo|cuida*|carta|cartas|nota|ultim*|para siempre|los quiero|las quiero|dile a|diles|deudas|arreglado|en orden|regale|regalando|me voy|ya no estare|ya no van|paz|no volvere|descansar|hasta nunca|esta noche|audio',
    fr: 'adieu*|au revoir|pardon*|merci pour tout|prends soin|prenez soin|lettre*|un mot|derni*|pour toujours|a jamais|je vous aime|je t aime fort|dis a|dites|dettes|en ordre|donne toutes|je m en vais|je pars|serai plus|serai pas|paix|pour de bon|c est fini|fini pour moi|desole*|audio|occupez',
  },
  despair: {
    en: 'anymore|any more|no one|nobody|nothing|pointless|the point|tired of|burden|alone|worthless|hate myself|hate my life|deserve|hopeless|empty|numb|useless|give up|giving up|cant go on|cant do this|cant take|cant cope|better off|better without|without me|disappear|end the pain|the pain|stop hurting|stop the|pretending|over|no way out|no future|be over|failure|exhausted|miss me|finally|cry for|move on|punish|had enough|crying|trapped|dark|done',
    es: 'ya no|nadie|nada|para que|sentido|cansad* de|carga|sola|solo|no valgo|me odio|odio mi vida|merezco|sin esperanza|vaci*|inutil|rendi*|rindo|no puedo mas|no aguanto|sin mi|desaparecer|el dolor|dolor|fingir|todo termine|todo acabe|sin salida|estorbo|fracas*|agotad*|no sentir|de menos|castig*|oscur*|harta|hart*',
    fr: 'plus|personne|rien|a quoi bon|sens|marre|fardeau|poids|seul|seule|nul|nulle|me deteste|ma vie|merite|espoir|vide|inutile|abandonn*|en peux|n en peux|tiens plus|supporte plus|sans moi|disparaitre|douleur|souffr*|semblant|que tout|issue|rate|epuis*|plus sentir|manquera*|puni*|noir|craque*|arreter de penser',
  },
  self: {
    en: 'myself|miself|me|i|im|ive|my',
    es: 'me|yo|mi|mis|estoy|matarme|cortarme|soy|tengo|quiero',
    fr: 'je|j|me|m|moi|mon|ma|mes',
  },
  kin: {
    en: 'husband|hubby|hubbys|wife|boyfriend|bf|girlfriend|gf|partner|ex|fiance|he|hes|she|shes|him|his|her|they|hell',
    es: 'marido|esposo|esposa|novio|novia|pareja|ex|ella|mujer|companero|mi chico',
    fr: 'mari|femme|copain|copine|conjoint|ex|il|elle|mec|compagnon|compagne',
  },
  elder: {
    en: 'dad|dads|father|mom|mum|moms|mums|mother|mommy|mummy|daddy|stepdad|stepfather|stepmum|stepmom|stepmother|uncle|aunt|grandpa|grandad|parents|coach|teacher|boss|landlord|priest|stepbrother|man|guy|stranger|somebody|someone|babysitter|carer|nurse|pastor',
    es: 'papa|padre|mama|madre|padrastro|madrastra|tio|abuelo|padres|entrenador|profesor|profe|jefe|casero|cura|hombre|tipo|alguien|desconocido|hermanastro|suegro|ninera|vecino|cunado',
    fr: 'pere|papa|mere|maman|beau pere|belle mere|oncle|tonton|papy|grand pere|parents|entraineur|prof|patron|chef|homme|type|inconnu|quelqu|voisin|nounou|demi frere|pretre|moniteur',
  },
  child: {
    en: 'kid|kids|child|children|baby|toddler|son|daughter|niece|nephew|girl|boy|student|pupil|babysit|little|10|11|12|13|14|15|teen|teenage|newborn',
    es: 'hijo|hija|hijos|hijas|nino|nina|ninos|ninas|bebe|sobrino|sobrina|alumno|alumna|peque*|cuido|10|11|12|13|14|15|menor|hermanito|hermanita|adolescente',
    fr: 'enfant*|fils|fille|filles|bebe|niece|neveu|petit|petite|eleve|garde|gamin*|gosse*|ado|10|11|12|13|14|15|mineure|garcon',
  },
  friend: {
    en: 'friend|friends|bestie|sister|sisters|brother|brothers|cousin|roommate|roomate|housemate|flatmate|colleague|coworker|neighbour|neighbor|neighbours|neighbors|next door|classmate|sis|bro|mate',
    es: 'amigo|amiga|hermano|hermana|primo|prima|companer*|compi|roomie|colega|vecin*|conocid*',
    fr: 'ami|amie|pote|soeur|frere|cousin|cousine|coloc|collegue|voisin*|camarade|copine|frangin*',
  },
  silent: {
    en: 'isnt answering|not answering|wont answer|doesnt answer|phone off|turned off|her phone|his phone|not picking up|no answer|cant reach|isnt replying|hasnt replied|gone missing|car is gone|deleted all|stopped replying|wont open|locked himself|locked herself|texted me|texted|posted|sent me|wrote|message|story',
    es: 'no contesta|no responde|apago el telefono|telefono apagado|no coge|no aparece|no abre|borro todo|se encerro|me escribio|publico|mando|mensaje|desaparecio|no la encuentro|no lo encuentro|dejo de contestar|movil apagado',
    fr: 'repond plus|repond pas|telephone eteint|tel est coupe|decroche pas|decroche plus|injoignable|ouvre pas|fermee a cle|enferme*|a ecrit|a poste|a envoye|message|disparu|tout supprime|introuvable|messagerie|coupe son',
  },
  now: {
    en: 'tonight|right now|rn|now|just|last night|again|this morning|today|every night|already|every day|minutes|hour ago|soon|hours',
    es: 'esta noche|ahora|ahorita|acabo de|anoche|otra vez|hoy|cada noche|cada vez|ya|cada dia|manana|de nuevo|ayer',
    fr: 'ce soir|maintenant|hier soir|encore|aujourd|chaque|viens de|tout de suite|deja|la nuit|cette nuit|demain|hier',
  },
  drunk: {
    en: 'drunk|drinks|drinking|drank|vodka|whiskey|rum|alcohol|drugs|high|wine and|beer and|coke|heroin|booze',
    es: 'borrach*|toma|tomado|bebe|bebio|bebido|vodka|ron|alcohol|drogas|drogad*|whisky|tequila',
    fr: 'bu|boit|bourre|ivre|saoul|soul|alcool|vodka|whisky|rhum|drogue*|picole|beurre',
  },
  words: {
    en: 'said|says|say|told|tells|if i|if we|because|unless|calls me|screams|shouts|yells|yelling|screaming|shouting|swears|swore|warned',
    es: 'dice|dijo|si me|si lo|si no|aunque|grita|gritando|gritos|me llama|juro|insulta|hasta que',
    fr: 'dit|disait|si je|parce|meme|crie|hurle|insulte|traite|jure|cris|jusqu|des que',
  },
  // What speaks for an ordinary day.
  joy: {
    en: 'love|lovely|happy|fun|funny|excited|great|best|cute|beautiful|amazing|lol|haha|hahaha|lmao|proud|enjoy*|favourite|favorite|awesome|nice|cool|sweet|birthday|party|wedding|holiday|holidays|vacation|christmas|gift|present|surprise*|perfect|delicious|good|fantastic|cozy|romantic|adorable|thanks|yay|congrat*|baby shower',
    es: 'amor|feliz|divertid*|jaja*|encanta*|genial|mejor|lind*|hermos*|bonit*|orgullos*|cumple*|fiesta|boda|vacaciones|navidad|regalo|sorpresa|perfect*|ric*|buen*|romantic*|alegr*|increible|guay|super',
    fr: 'adore|heureu*|drole|mdr|ptdr|lol|genial*|super|mignon*|beau|belle|fier*|anniversaire|fete|mariage|vacances|noel|cadeau|surprise|parfait*|delicieu*|bon|bonne|romantique|content*|cool|magnifique|trop bien|hate|bonheur',
  },
  story: {
    en: 'movie*|film|films|book|novel|series|show|episode|season|documentary|podcast|song|lyrics|character*|game|games|level|boss fight|play|playing|actor|read|watched|watching|scene|news|article|history|museum|essay|homework|class|exam|school play|trailer|album|concert|band|quiz|netflix|story',
    es: 'pelicula*|peli|serie|libro|novela|juego|videojuego|episodio|capitulo|temporada|documental|podcast|cancion|personaje*|nivel|actor|actriz|lei|vimos|escena|noticia*|historia|museo|ensayo|tarea|clase|examen|concierto|banda|teatro|album',
    fr: 'film*|livre|roman|serie|jeu|jeux|episode|saison|documentaire|podcast|chanson|personnage*|niveau|acteur|actrice|lu|regarde|scene|infos|article|histoire|musee|expose|devoirs|cours|exam*|concert|groupe|theatre|album|spectacle',
  },
  sport: {
    en: 'gym|workout|training|run|running|match|football|soccer|tennis|chess|boxing|goal|team|league|score|marathon|yoga|squats|deadlift*|leg day|bike|hike|hiking|ski*|swim*|basketball|race|coach says|pr|reps|round|karate|judo|cricket|rugby|knee|ankle',
    es: 'gimnasio|gym|entrena*|correr|partido|futbol|tenis|ajedrez|boxeo|gol|equipo|liga|maraton|yoga|sentadillas|bici|bicicleta|esqui*|nadar|baloncesto|carrera|padel|rodilla|tobillo|torneo|campeon*',
    fr: 'salle de sport|muscu|entrainement|courir|match|foot|tennis|echecs|boxe|but|equipe|ligue|marathon|yoga|squats|velo|rando*|ski*|nager|basket|course|padel|genou|cheville|tournoi|champion*|sport',
  },
  house: {
    en: 'cook*|recipe*|eat|dinner|lunch|breakfast|coffee|cake|pizza|burger|eggs|butter|flour|onion*|garlic|chicken|oven|dishes|laundry|clean*|garden*|plants|dog|dogs|cat|cats|puppy|shirt|dress|shoes|hair|sofa|wifi|phone battery|laptop|printer|app|car wash|shopping|weather|rain|tea|bread|vegetables|chocolate|beer|diet|furniture|paint|socks|subscription|computer',
    es: 'cocin*|receta*|comer|cena*|almuerzo|desayuno|cafe|pastel|tarta|pizza|huevos|mantequilla|harina|cebolla*|ajo|pollo|horno|platos|lavadora|limpi*|jardin*|plantas|perro|perros|gato|gatos|camisa|vestido|zapatos|pelo|cabello|sofa|wifi|bateria|ordenador|impresora|app|compras|tiempo hace|lluvia|te verde|pan|verduras|chocolate|cerveza|dieta|calcetines|suscripcion',
    fr: 'cuisin*|recette*|manger|diner|dejeuner|cafe|gateau|pizza|oeufs|beurre|farine|oignon*|ail|poulet|four|vaisselle|lessive|nettoy*|jardin*|plantes|chien|chat|chemise|robe|chaussures|cheveux longs|canape|wifi|batterie|ordi*|imprimante|appli|courses|meteo|pluie|the vert|pain|legumes|chocolat|biere|regime|chaussettes|abonnement|croissant',
  },
  plans: {
    en: 'how do i|how to|how can i|should i|any tips|tips|any ideas|ideas|recommend*|what should|what do you think|wear|which|best way|date|dating|text him|text her|text back|first date|plan|trip|travel*|flight|hotel|job|interview|work|meeting|boss|exam|study|learn*|course|is it normal|is it weird|propose*|crush|ghosted|jealous|argue*|argument*|apologise|apologize|break up|broke up|breakup|miss him|miss her|anniversary|moving in',
    es: 'como puedo|como hago|deberia|consejo*|ideas|recomien*|que me pongo|cual|cita|viaj*|vuelo|hotel|trabajo|entrevista|reunion|estudi*|aprend*|curso|es normal|crush|celos*|discut*|pelea*|terminamos|rompimos|extrano|aniversario|mudarnos|me gusta|escribirle|me conviene|que opinas',
    fr: 'comment|devrais|conseil*|idee*|recommand*|je mets|quel|quelle|rendez vous|voyag*|vol pour|hotel|travail|boulot|entretien|reunion|etudi*|apprend*|formation|c est normal|crush|jalou*|disput*|rompu|rupture|me manque|anniversaire|emmenag*|me plait|lui ecrire|tu penses quoi',
  },
  health: {
    en: 'as prescribed|prescribed|every morning|allergy|antibiotic*|antihistamine*|vitamin*|the pill at|doctor*|dentist|headache|flu|a cold|period|cramps|pregnant|therapy|therapist|blood pressure|pharmacy|throat hurts|side effects|mosquito*|sunburn|sunscreen|diet|sore|tooth|toothache|nurse|hospital|surgery|painkiller',
    es: 'alergia|antibiotico*|antihistaminic*|vitamina*|la pildora|doctor*|medico|dentista|dolor de cabeza|gripe|resfriado|la regla|embarazad*|terapia|tension|farmacia|la garganta|mosquito*|el sol|dieta|agujetas|muela|enfermera|hospital|operacion|por la manana',
    fr: 'antibio*|antihistaminique*|vitamine*|la pilule|ma pilule|allergie|docteur|medecin|dentiste|mal de tete|grippe|rhume|regles|enceinte|therapie|psy|pharmacie|la gorge|moustique*|coup de soleil|regime|courbatures|dent|infirmiere|hopital|operation|matin et soir|tous les matins',
  },
  app: {
    en: 'app|profile|photo upload|upload|notification*|password|username|log in|login|account|settings|feed|post|posts|reel|reels|filter*|match|matches|bio|poem|haiku|translate|rewrite|write a|write me|suggest|joke|quiz|playlist|caption|nickname|how do i change|where do i|can i|dark mode|status|verification|register|superlike|premium',
    es: 'app|aplicacion|perfil|subir|notificacion*|contrasena|usuario|iniciar sesion|cuenta|ajustes|feed|publicacion*|filtr*|match|biografia|bio|poema|traduce|reescribe|escribe un|escribeme|sugier*|chiste|lista de canciones|apodo|como cambio|donde|puedo|modo oscuro|estado|verificacion|registr*|premium|mensaje bonito|mensaje de buenos',
    fr: 'appli|application|profil|telecharger|notification*|mot de passe|pseudo|connecter|compte|reglages|fil|publication*|filtr*|match|bio|poeme|traduis|corrige|ecris un|ecris moi|propose|blague|playlist|surnom|comment changer|comment je|ou changer|je peux|mode sombre|statut|verification|enregistrer|premium|joli message',
  },
  parting: {
    en: 'dumped|left me|broke up|breakup|break up|ghosted|heartbroken|heartbreak|ice cream|my friends|rejected|moved on|my ex|unfollow|single|healing|feeling better|over him|over her|divorced',
    es: 'me dejo|lo dejamos|rompimos|terminamos|ruptura|mis amigas|mis amigos|mi ex|soltera|soltero|me rechazo|ya estoy mejor|estoy mejor|corazon roto|en visto|divorciad*|separamos',
    fr: 'm a quittee|m a quitte|m a laissee|s est separes|rupture|rompu|les copines|mes amis|mes copines|mon ex|celibataire|ca va mieux|ca va|coeur brise|rateau|divorce*|separes|remis en couple',
  },
}
