// What the games call their creatures, moves, things and places, in the order of their numbers.

const list = (text) => text.split(',').map((name) => name.trim())

/** Names by number, from the first number on; a dash keeps a place that the games leave empty. */
const numbered = (first, text) =>
  list(text)
    .map((name, at) => [name, first + at])
    .filter(([name]) => name !== '-')

/**
 * The place in this text is the number, so a name left out or put in shifts all that follow.
 * Counted from 1, Bulbasaur is 1, Mew is 151, Chikorita is 152 and Celebi is 251. Line breaks and
 * spaces do no harm, since names are split at commas and trimmed; a name must therefore hold no
 * comma of its own.
 */
const JOHTO = `Bulbasaur, Ivysaur, Venusaur, Charmander, Charmeleon, Charizard, Squirtle, Wartortle, Blastoise, Caterpie,
  Metapod, Butterfree, Weedle, Kakuna, Beedrill, Pidgey, Pidgeotto, Pidgeot, Rattata, Raticate, Spearow, Fearow, Ekans,
  Arbok, Pikachu, Raichu, Sandshrew, Sandslash, Nidoran♀, Nidorina, Nidoqueen, Nidoran♂, Nidorino, Nidoking, Clefairy,
  Clefable, Vulpix, Ninetales, Jigglypuff, Wigglytuff, Zubat, Golbat, Oddish, Gloom, Vileplume, Paras, Parasect, Venonat,
  Venomoth, Diglett, Dugtrio, Meowth, Persian, Psyduck, Golduck, Mankey, Primeape, Growlithe, Arcanine, Poliwag,
  Poliwhirl, Poliwrath, Abra, Kadabra, Alakazam, Machop, Machoke, Machamp, Bellsprout, Weepinbell, Victreebel, Tentacool,
  Tentacruel, Geodude, Graveler, Golem, Ponyta, Rapidash, Slowpoke, Slowbro, Magnemite, Magneton, Farfetch'd, Doduo,
  Dodrio, Seel, Dewgong, Grimer, Muk, Shellder, Cloyster, Gastly, Haunter, Gengar, Onix, Drowzee, Hypno, Krabby, Kingler,
  Voltorb, Electrode, Exeggcute, Exeggutor, Cubone, Marowak, Hitmonlee, Hitmonchan, Lickitung, Koffing, Weezing, Rhyhorn,
  Rhydon, Chansey, Tangela, Kangaskhan, Horsea, Seadra, Goldeen, Seaking, Staryu, Starmie, Mr. Mime, Scyther, Jynx,
  Electabuzz, Magmar, Pinsir, Tauros, Magikarp, Gyarados, Lapras, Ditto, Eevee, Vaporeon, Jolteon, Flareon, Porygon,
  Omanyte, Omastar, Kabuto, Kabutops, Aerodactyl, Snorlax, Articuno, Zapdos, Moltres, Dratini, Dragonair, Dragonite,
  Mewtwo, Mew, Chikorita, Bayleef, Meganium, Cyndaquil, Quilava, Typhlosion, Totodile, Croconaw, Feraligatr, Sentret,
  Furret, Hoothoot, Noctowl, Ledyba, Ledian, Spinarak, Ariados, Crobat, Chinchou, Lanturn, Pichu, Cleffa, Igglybuff,
  Togepi, Togetic, Natu, Xatu, Mareep, Flaaffy, Ampharos, Bellossom, Marill, Azumarill, Sudowoodo, Politoed, Hoppip,
  Skiploom, Jumpluff, Aipom, Sunkern, Sunflora, Yanma, Wooper, Quagsire, Espeon, Umbreon, Murkrow, Slowking, Misdreavus,
  Unown, Wobbuffet, Girafarig, Pineco, Forretress, Dunsparce, Gligar, Steelix, Snubbull, Granbull, Qwilfish, Scizor,
  Shuckle, Heracross, Sneasel, Teddiursa, Ursaring, Slugma, Magcargo, Swinub, Piloswine, Corsola, Remoraid, Octillery,
  Delibird, Mantine, Skarmory, Houndour, Houndoom, Kingdra, Phanpy, Donphan, Porygon2, Stantler, Smeargle, Tyrogue,
  Hitmontop, Smoochum, Elekid, Magby, Miltank, Blissey, Raikou, Entei, Suicune, Larvitar, Pupitar, Tyranitar, Lugia,
  Ho-Oh, Celebi`

/**
 * These 135 names stand in the games' own order, which is not that of the printed lists: Nincada
 * follows Shiftry, and Chimecho comes last, after Deoxys. Counted from 277, Treecko is 277, Kyogre
 * is 404 and Chimecho is 411. Sorting them in any other way would give them wrong numbers.
 */
const HOENN = `Treecko, Grovyle, Sceptile, Torchic, Combusken, Blaziken, Mudkip, Marshtomp, Swampert, Poochyena, Mightyena,
  Zigzagoon, Linoone, Wurmple, Silcoon, Beautifly, Cascoon, Dustox, Lotad, Lombre, Ludicolo, Seedot, Nuzleaf, Shiftry,
  Nincada, Ninjask, Shedinja, Taillow, Swellow, Shroomish, Breloom, Spinda, Wingull, Pelipper, Surskit, Masquerain,
  Wailmer, Wailord, Skitty, Delcatty, Kecleon, Baltoy, Claydol, Nosepass, Torkoal, Sableye, Barboach, Whiscash, Luvdisc,
  Corphish, Crawdaunt, Feebas, Milotic, Carvanha, Sharpedo, Trapinch, Vibrava, Flygon, Makuhita, Hariyama, Electrike,
  Manectric, Numel, Camerupt, Spheal, Sealeo, Walrein, Cacnea, Cacturne, Snorunt, Glalie, Lunatone, Solrock, Azurill,
  Spoink, Grumpig, Plusle, Minun, Mawile, Meditite, Medicham, Swablu, Altaria, Wynaut, Duskull, Dusclops, Roselia,
  Slakoth, Vigoroth, Slaking, Gulpin, Swalot, Tropius, Whismur, Loudred, Exploud, Clamperl, Huntail, Gorebyss, Absol,
  Shuppet, Banette, Seviper, Zangoose, Relicanth, Aron, Lairon, Aggron, Castform, Volbeat, Illumise, Lileep, Cradily,
  Anorith, Armaldo, Ralts, Kirlia, Gardevoir, Bagon, Shelgon, Salamence, Beldum, Metang, Metagross, Regirock, Regice,
  Registeel, Kyogre, Groudon, Rayquaza, Latias, Latios, Jirachi, Deoxys, Chimecho`

/**
 * Pairs of name and number, from Bulbasaur at 1 to Celebi at 251. HOENN_SPECIES spreads these same
 * pairs into its own list, so changing a pair in place would show in both. Between the two parts,
 * 252 to 276 have no name.
 */
export const JOHTO_SPECIES = numbered(1, JOHTO)
/** The newer games kept the old numbers, and began the new ones after a gap. */
export const HOENN_SPECIES = [...JOHTO_SPECIES, ...numbered(277, HOENN)]

/** The oldest games number them by no order that anyone knows. */
export const KANTO_SPECIES = numbered(
  1,
  `Rhydon, Kangaskhan, Nidoran♂, Clefairy, Spearow, Voltorb, Nidoking, Slowbro, Ivysaur, Exeggutor, Lickitung, Exeggcute,
  Grimer, Gengar, Nidoran♀, Nidoqueen, Cubone, Rhyhorn, Lapras, Arcanine, Mew, Gyarados, Shellder, Tentacool, Gastly,
  Scyther, Staryu, Blastoise, Pinsir, Tangela, -, -, Growlithe, Onix, Fearow, Pidgey, Slowpoke, Kadabra, Graveler,
  Chansey, Machoke, Mr. Mime, Hitmonlee, Hitmonchan, Arbok, Parasect, Psyduck, Drowzee, Golem, -, Magmar, -, Electabuzz,
  Magneton, Koffing, -, Mankey, Seel, Diglett, Tauros, -, -, -, Farfetch'd, Venonat, Dragonite, -, -, -, Doduo, Poliwag,
  Jynx, Moltres, Articuno, Zapdos, Ditto, Meowth, Krabby, -, -, -, Vulpix, Ninetales, Pikachu, Raichu, -, -, Dratini,
  Dragonair, Kabuto, Kabutops, Horsea, Seadra, -, -, Sandshrew, Sandslash, Omanyte, Omastar, Jigglypuff, Wigglytuff,
  Eevee, Flareon, Jolteon, Vaporeon, Machop, Zubat, Ekans, Paras, Poliwhirl, Poliwrath, Weedle, Kakuna, Beedrill, -,
  Dodrio, Primeape, Dugtrio, Venomoth, Dewgong, -, -, Caterpie, Metapod, Butterfree, Machamp, -, Golduck, Hypno, Golbat,
  Mewtwo, Snorlax, Magikarp, -, -, Muk, -, Kingler, Cloyster, -, Electrode, Clefable, Weezing, Persian, Marowak, -,
  Haunter, Abra, Alakazam, Pidgeotto, Pidgeot, Starmie, Bulbasaur, Venusaur, Tentacruel, -, Goldeen, Seaking, -, -, -, -,
  Ponyta, Rapidash, Rattata, Raticate, Nidorino, Nidorina, Geodude, Porygon, Aerodactyl, -, Magnemite, -, -, Charmander,
  Squirtle, Charmeleon, Wartortle, Charizard, -, -, -, -, Oddish, Gloom, Vileplume, Bellsprout, Weepinbell, Victreebel`,
)

/**
 * One list serves every generation here, since later games only added moves at the end: Pound is
 * 1, Cut is 15 and Surf is 57 in whichever game knows them. An older game knows only the beginning
 * of the list, so a reader for such a game has to stop early. The hyphen in names such as
 * Sand-Attack does no harm, as only an entry that is nothing but a dash is dropped.
 */
export const MOVES = numbered(
  1,
  `Pound, Karate Chop, DoubleSlap, Comet Punch, Mega Punch, Pay Day, Fire Punch, Ice Punch, ThunderPunch, Scratch,
  ViceGrip, Guillotine, Razor Wind, Swords Dance, Cut, Gust, Wing Attack, Whirlwind, Fly, Bind, Slam, Vine Whip, Stomp,
  Double Kick, Mega Kick, Jump Kick, Rolling Kick, Sand-Attack, Headbutt, Horn Attack, Fury Attack, Horn Drill, Tackle,
  Body Slam, Wrap, Take Down, Thrash, Double-Edge, Tail Whip, Poison Sting, Twineedle, Pin Missile, Leer, Bite, Growl,
  Roar, Sing, Supersonic, SonicBoom, Disable, Acid, Ember, Flamethrower, Mist, Water Gun, Hydro Pump, Surf, Ice Beam,
  Blizzard, Psybeam, BubbleBeam, Aurora Beam, Hyper Beam, Peck, Drill Peck, Submission, Low Kick, Counter, Seismic Toss,
  Strength, Absorb, Mega Drain, Leech Seed, Growth, Razor Leaf, SolarBeam, PoisonPowder, Stun Spore, Sleep Powder,
  Petal Dance, String Shot, Dragon Rage, Fire Spin, ThunderShock, Thunderbolt, Thunder Wave, Thunder, Rock Throw,
  Earthquake, Fissure, Dig, Toxic, Confusion, Psychic, Hypnosis, Meditate, Agility, Quick Attack, Rage, Teleport,
  Night Shade, Mimic, Screech, Double Team, Recover, Harden, Minimize, SmokeScreen, Confuse Ray, Withdraw, Defense Curl,
  Barrier, Light Screen, Haze, Reflect, Focus Energy, Bide, Metronome, Mirror Move, Selfdestruct, Egg Bomb, Lick, Smog,
  Sludge, Bone Club, Fire Blast, Waterfall, Clamp, Swift, Skull Bash, Spike Cannon, Constrict, Amnesia, Kinesis,
  Softboiled, Hi Jump Kick, Glare, Dream Eater, Poison Gas, Barrage, Leech Life, Lovely Kiss, Sky Attack, Transform,
  Bubble, Dizzy Punch, Spore, Flash, Psywave, Splash, Acid Armor, Crabhammer, Explosion, Fury Swipes, Bonemerang, Rest,
  Rock Slide, Hyper Fang, Sharpen, Conversion, Tri Attack, Super Fang, Slash, Substitute, Struggle, Sketch, Triple Kick,
  Thief, Spider Web, Mind Reader, Nightmare, Flame Wheel, Snore, Curse, Flail, Conversion 2, Aeroblast, Cotton Spore,
  Reversal, Spite, Powder Snow, Protect, Mach Punch, Scary Face, Faint Attack, Sweet Kiss, Belly Drum, Sludge Bomb,
  Mud-Slap, Octazooka, Spikes, Zap Cannon, Foresight, Destiny Bond, Perish Song, Icy Wind, Detect, Bone Rush, Lock-On,
  Outrage, Sandstorm, Giga Drain, Endure, Charm, Rollout, False Swipe, Swagger, Milk Drink, Spark, Fury Cutter,
  Steel Wing, Mean Look, Attract, Sleep Talk, Heal Bell, Return, Present, Frustration, Safeguard, Pain Split,
  Sacred Fire, Magnitude, DynamicPunch, Megahorn, DragonBreath, Baton Pass, Encore, Pursuit, Rapid Spin, Sweet Scent,
  Iron Tail, Metal Claw, Vital Throw, Morning Sun, Synthesis, Moonlight, Hidden Power, Cross Chop, Twister, Rain Dance,
  Sunny Day, Crunch, Mirror Coat, Psych Up, ExtremeSpeed, AncientPower, Shadow Ball, Future Sight, Rock Smash, Whirlpool,
  Beat Up, Fake Out, Uproar, Stockpile, Spit Up, Swallow, Heat Wave, Hail, Torment, Flatter, Will-O-Wisp, Memento,
  Facade, Focus Punch, SmellingSalt, Follow Me, Nature Power, Charge, Taunt, Helping Hand, Trick, Role Play, Wish, Assist,
  Ingrain, Superpower, Magic Coat, Recycle, Revenge, Brick Break, Yawn, Knock Off, Endeavor, Eruption, Skill Swap,
  Imprison, Refresh, Grudge, Snatch, Secret Power, Dive, Arm Thrust, Camouflage, Tail Glow, Luster Purge, Mist Ball,
  FeatherDance, Teeter Dance, Blaze Kick, Mud Sport, Ice Ball, Needle Arm, Slack Off, Hyper Voice, Poison Fang,
  Crush Claw, Blast Burn, Hydro Cannon, Meteor Mash, Astonish, Weather Ball, Aromatherapy, Fake Tears, Air Cutter,
  Overheat, Odor Sleuth, Rock Tomb, Silver Wind, Metal Sound, GrassWhistle, Tickle, Cosmic Power, Water Spout,
  Signal Beam, Shadow Punch, Extrasensory, Sky Uppercut, Sand Tomb, Sheer Cold, Muddy Water, Bullet Seed, Aerial Ace,
  Icicle Spear, Iron Defense, Block, Howl, Dragon Claw, Frenzy Plant, Bulk Up, Bounce, Mud Shot, Poison Tail, Covet,
  Volt Tackle, Magical Leaf, Water Sport, Calm Mind, Leaf Blade, Dragon Dance, Rock Blast, Shock Wave, Water Pulse,
  Doom Desire, Psycho Boost`,
)

/**
 * Names machines by their place and numbers them from the first on. The label counts from 1 while
 * the number counts from the given start: with 289 and TM, the first move becomes "TM01 Focus
 * Punch" at 289 and the tenth "TM10 Hidden Power" at 298. Labels are padded to two digits, so they
 * also sort rightly as text. Unlike numbered, it drops no dashes: one in the text would become a
 * machine of that name.
 */
const machines = (first, kind, text) =>
  list(text).map((move, at) => [`${kind}${String(at + 1).padStart(2, '0')} ${move}`, first + at])

/**
 * Numbers 1 to 12, without a gap: Poké Ball is 4 and Premier Ball is 12. THINGS puts them first
 * and goes on with Potion at 13, so another ball added at the end would take a number that is
 * already given.
 */
export const BALLS = numbered(
  1,
  `Master Ball, Ultra Ball, Great Ball, Poké Ball, Safari Ball, Net Ball, Dive Ball, Nest Ball, Repeat Ball, Timer Ball,
  Luxury Ball, Premier Ball`,
)
/**
 * From HP Up at 63 to PP Max at 71. Rare Candy is 68, and Zinc stands at 70, apart from the other
 * vitamins, so the order must stay as it is. THINGS sets them between Green Shard at 51 and Guard
 * Spec. at 73.
 */
export const VITAMINS = numbered(63, 'HP Up, Protein, Iron, Carbos, Calcium, Rare Candy, PP Up, Zinc, PP Max')
/**
 * From Sun Stone at 93 to Leaf Stone at 98. These numbers hold for the games of the third kind
 * only: Fire Stone is 95 here, but 32 in KANTO_THINGS and 22 in JOHTO_THINGS.
 */
export const STONES = numbered(93, 'Sun Stone, Moon Stone, Fire Stone, Thunder Stone, Water Stone, Leaf Stone')
/**
 * Fifty machines, from TM01 at 289 to TM50 Overheat at 338; HMS goes on at 339. The numbers are
 * those of the item and not of the move it teaches: Focus Punch has its own number in MOVES. The
 * teaching differs between generations too, so KANTO_MACHINES has a list of its own, where TM01 is
 * Mega Punch.
 */
export const TMS = machines(
  289,
  'TM',
  `Focus Punch, Dragon Claw, Water Pulse, Calm Mind, Roar, Toxic, Hail, Bulk Up, Bullet Seed, Hidden Power, Sunny Day,
  Taunt, Ice Beam, Blizzard, Hyper Beam, Light Screen, Protect, Rain Dance, Giga Drain, Safeguard, Frustration, SolarBeam,
  Iron Tail, Thunderbolt, Thunder, Earthquake, Return, Dig, Psychic, Shadow Ball, Brick Break, Double Team, Reflect,
  Shock Wave, Flamethrower, Sludge Bomb, Sandstorm, Fire Blast, Rock Tomb, Aerial Ace, Torment, Facade, Secret Power, Rest,
  Attract, Thief, Steel Wing, Skill Swap, Snatch, Overheat`,
)

/** Things that every game of the third kind knows, without those that its story hands out. */
export const THINGS = [
  ...BALLS,
  ...numbered(
    13,
    `Potion, Antidote, Burn Heal, Ice Heal, Awakening, Parlyz Heal, Full Restore, Max Potion, Hyper Potion, Super Potion,
    Full Heal, Revive, Max Revive, Fresh Water, Soda Pop, Lemonade, Moomoo Milk, EnergyPowder, Energy Root, Heal Powder,
    Revival Herb, Ether, Max Ether, Elixir, Max Elixir, Lava Cookie, Blue Flute, Yellow Flute, Red Flute, Black Flute,
    White Flute, Berry Juice, Sacred Ash, Shoal Salt, Shoal Shell, Red Shard, Blue Shard, Yellow Shard, Green Shard`,
  ),
  ...VITAMINS,
  ...numbered(
    73,
    `Guard Spec., Dire Hit, X Attack, X Defend, X Speed, X Accuracy, X Special, Poké Doll, Fluffy Tail, -, Super Repel,
    Max Repel, Escape Rope, Repel`,
  ),
  ...STONES,
  ...numbered(
    103,
    `TinyMushroom, Big Mushroom, -, Pearl, Big Pearl, Stardust, Star Piece, Nugget, Heart Scale, -, -, -, -, -, -, -, -, -,
    Orange Mail, Harbor Mail, Glitter Mail, Mech Mail, Wood Mail, Wave Mail, Bead Mail, Shadow Mail, Tropic Mail,
    Dream Mail, Fab Mail, Retro Mail`,
  ),
  ...numbered(
    133,
    `Cheri, Chesto, Pecha, Rawst, Aspear, Leppa, Oran, Persim, Lum, Sitrus, Figy, Wiki, Mago, Aguav, Iapapa, Razz, Bluk,
    Nanab, Wepear, Pinap, Pomeg, Kelpsy, Qualot, Hondew, Grepa, Tamato, Cornn, Magost, Rabuta, Nomel, Spelon, Pamtre,
    Watmel, Durin, Belue, Liechi, Ganlon, Salac, Petaya, Apicot, Lansat, Starf, Enigma`,
  ).map(([name, number]) => [`${name} Berry`, number]),
  ...numbered(
    179,
    `BrightPowder, White Herb, Macho Brace, Exp. Share, Quick Claw, Soothe Bell, Mental Herb, Choice Band, King's Rock,
    SilverPowder, Amulet Coin, Cleanse Tag, Soul Dew, DeepSeaTooth, DeepSeaScale, Smoke Ball, Everstone, Focus Band,
    Lucky Egg, Scope Lens, Metal Coat, Leftovers, Dragon Scale, Light Ball, Soft Sand, Hard Stone, Miracle Seed,
    BlackGlasses, Black Belt, Magnet, Mystic Water, Sharp Beak, Poison Barb, NeverMeltIce, Spell Tag, TwistedSpoon,
    Charcoal, Dragon Fang, Silk Scarf, Up-Grade, Shell Bell, Sea Incense, Lax Incense, Lucky Punch, Metal Powder,
    Thick Club, Stick`,
  ),
  ...numbered(254, 'Red Scarf, Blue Scarf, Pink Scarf, Green Scarf, Yellow Scarf'),
  ...TMS,
]

/**
 * Follows straight after the last TM: HM01 Cut is 339, HM03 Surf is 341 and HM08 Dive is 346.
 * THINGS ends with the TMs and leaves these out, so whoever wants to offer them has to add this
 * list.
 */
export const HMS = machines(339, 'HM', 'Cut, Fly, Surf, Strength, Flash, Rock Smash, Waterfall, Dive')

/** What their stories hand out: one of each is enough. */
const SHARED_KEYS = numbered(260, 'Coin Case, Itemfinder, Old Rod, Good Rod, Super Rod, S.S. Ticket')
/**
 * MysticTicket is 370 and AuroraTicket 371. They are kept apart from SHARED_KEYS because their
 * numbers lie far from it; this way both key lists below can put them where they keep the numbers
 * rising.
 */
const TICKETS = numbered(370, 'MysticTicket, AuroraTicket')
/**
 * The parts are joined in rising order: Mach Bike at 259, the shared keys from 260 to 265, then
 * Contest Pass at 266 up to Devon Scope at 288, just before the first TM at 289. The dash holds
 * 267, so Wailmer Pail rightly gets 268. After the tickets, Magma Emblem is 375 and Old Sea Map
 * 376; the numbers 372 to 374 between them belong to KANTO_KEYS.
 */
export const HOENN_KEYS = [
  ...numbered(259, 'Mach Bike'),
  ...SHARED_KEYS,
  ...numbered(
    266,
    `Contest Pass, -, Wailmer Pail, Devon Goods, Soot Sack, Basement Key, Acro Bike, Pokéblock Case, Letter, Eon Ticket,
    Red Orb, Blue Orb, Scanner, Go-Goggles, Meteorite, Rm. 1 Key, Rm. 2 Key, Rm. 4 Key, Rm. 6 Key, Storage Key,
    Root Fossil, Claw Fossil, Devon Scope`,
  ),
  ...TICKETS,
  ...numbered(375, 'Magma Emblem, Old Sea Map'),
]
/**
 * Shares its first six keys and the two tickets with HOENN_KEYS and fills the numbers between with
 * its own: Oak's Parcel at 349 up to Tea at 369, the tickets at 370 and 371, then Powder Jar, Ruby
 * and Sapphire from 372 to 374. Joining this list with the other one would name the shared keys
 * twice.
 */
export const KANTO_KEYS = [
  ...SHARED_KEYS,
  ...numbered(
    349,
    `Oak's Parcel, Poké Flute, Secret Key, Bike Voucher, Gold Teeth, Old Amber, Card Key, Lift Key, Helix Fossil,
    Dome Fossil, Silph Scope, Bicycle, Town Map, VS Seeker, Fame Checker, TM Case, Berry Pouch, Teachy TV, Tri-Pass,
    Rainbow Pass, Tea`,
  ),
  ...TICKETS,
  ...numbered(372, 'Powder Jar, Ruby, Sapphire'),
]

/** Places have a group and a number in it. */
export const HOENN_PLACES = [
  ...numbered(
    0,
    `Petalburg City, Slateport City, Mauville City, Rustboro City, Fortree City, Lilycove City, Mossdeep City,
    Sootopolis City, Ever Grande City, Littleroot Town, Oldale Town, Dewford Town, Lavaridge Town, Fallarbor Town,
    Verdanturf Town, Pacifidlog Town`,
  ),
  ...Array.from({ length: 34 }, (_, at) => [`Route ${101 + at}`, 16 + at]),
]
/**
 * Counted from 0 like HOENN_PLACES, so the same number stands in both lists: 0 is Petalburg City
 * there and the entrance of Meteor Falls here. The number tells a place only together with its
 * group, which this list does not hold. The dash keeps 5 free, so Desert Ruins is 6, Petalburg
 * Woods 11 and the summit of Mt. Pyre 22.
 */
export const HOENN_CAVES = numbered(
  0,
  `Meteor Falls entrance, Meteor Falls behind the water, Meteor Falls below, Meteor Falls last room, Rusturf Tunnel, -,
  Desert Ruins, Granite Cave entrance, Granite Cave first floor down, Granite Cave second floor down, Steven's room,
  Petalburg Woods, Mt. Chimney, Jagged Pass, Fiery Path, Mt. Pyre entrance, Mt. Pyre second floor, Mt. Pyre third floor,
  Mt. Pyre fourth floor, Mt. Pyre fifth floor, Mt. Pyre sixth floor, Mt. Pyre slope, Mt. Pyre summit`,
)
/**
 * The twenty routes are made inside the text: an array put into a template becomes its entries
 * with commas between, which the splitting then takes apart like the rest. The dash holds 11, so
 * One Island is 12, and Seven Island at 17 comes before Six Island at 18. Route 1 is therefore 19
 * and Route 20 is 38. Route 21 has two halves, at 39 and 40, which is why Route 22 is 41 and the
 * later ones are written out by hand.
 */
export const KANTO_PLACES = numbered(
  0,
  `Pallet Town, Viridian City, Pewter City, Cerulean City, Lavender Town, Vermilion City, Celadon City, Fuchsia City,
  Cinnabar Island, Indigo Plateau, Saffron City, -, One Island, Two Island, Three Island, Four Island, Five Island,
  Seven Island, Six Island, ${Array.from({ length: 20 }, (_, at) => `Route ${at + 1}`)}, Route 21 north, Route 21 south,
  Route 22, Route 23, Route 24, Route 25, Kindle Road, Treasure Beach, Cape Brink, Bond Bridge`,
)

/** What the oldest games sell, carry and teach. */
export const KANTO_THINGS = numbered(
  1,
  `Master Ball, Ultra Ball, Great Ball, Poké Ball, Town Map, Bicycle, -, Safari Ball, Pokédex, Moon Stone, Antidote,
  Burn Heal, Ice Heal, Awakening, Parlyz Heal, Full Restore, Max Potion, Hyper Potion, Super Potion, Potion, -, -, -, -, -,
  -, -, -, Escape Rope, Repel, Old Amber, Fire Stone, Thunder Stone, Water Stone, HP Up, Protein, Iron, Carbos, Calcium,
  Rare Candy, Dome Fossil, Helix Fossil, Secret Key, -, Bike Voucher, X Accuracy, Leaf Stone, Card Key, Nugget, -,
  Poké Doll, Full Heal, Revive, Max Revive, Guard Spec., Super Repel, Max Repel, Dire Hit, Coin, Fresh Water, Soda Pop,
  Lemonade, S.S. Ticket, Gold Teeth, X Attack, X Defend, X Speed, X Special, Coin Case, Oak's Parcel, Itemfinder,
  Silph Scope, Poké Flute, Lift Key, Exp. All, Old Rod, Good Rod, Super Rod, PP Up, Ether, Max Ether, Elixer, Max Elixer`,
)
/**
 * Here the HMs come before the TMs, the other way round from the later games. HM01 Cut is 0xc4, or
 * 196, and HM05 Flash is 200; TM01 Mega Punch follows at 0xc9, or 201, and TM50 Substitute is 250,
 * so all of them still fit in one byte. They continue the numbers of KANTO_THINGS with a wide gap
 * between.
 */
export const KANTO_MACHINES = [
  ...machines(0xc4, 'HM', 'Cut, Fly, Surf, Strength, Flash'),
  ...machines(
    0xc9,
    'TM',
    `Mega Punch, Razor Wind, Swords Dance, Whirlwind, Mega Kick, Toxic, Horn Drill, Body Slam, Take Down, Double-Edge,
    BubbleBeam, Water Gun, Ice Beam, Blizzard, Hyper Beam, Pay Day, Submission, Counter, Seismic Toss, Rage, Mega Drain,
    SolarBeam, Dragon Rage, Thunderbolt, Thunder, Earthquake, Fissure, Dig, Psychic, Teleport, Mimic, Double Team, Reflect,
    Bide, Metronome, Selfdestruct, Egg Bomb, Fire Blast, Swift, Skull Bash, Softboiled, Dream Eater, Sky Attack, Rest,
    Thunder Wave, Psywave, Explosion, Rock Slide, Tri Attack, Substitute`,
  ),
]
/**
 * The numbers are close to those of KANTO_THINGS but not the same: Poké Ball is 5 here and 4
 * there, Rare Candy 32 here and 40 there, so the lists cannot stand in for each other. Many places
 * hold only a dash, and each must stay: the five after Moon Stone at 8 bring Full Restore to 14.
 * The last one is Max Revive at 40.
 */
export const JOHTO_THINGS = numbered(
  1,
  `Master Ball, Ultra Ball, -, Great Ball, Poké Ball, -, -, Moon Stone, -, -, -, -, -, Full Restore, Max Potion,
  Hyper Potion, -, -, Escape Rope, Repel, Max Elixer, Fire Stone, Thunder Stone, Water Stone, -, HP Up, Protein, Iron,
  Carbos, -, Calcium, Rare Candy, -, Leaf Stone, -, Nugget, -, Full Heal, Revive, Max Revive`,
)
