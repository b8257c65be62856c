// What the player reads about each public building: its name in the four eras, and its line in the build menu.
import type { ByEra } from './calendar.ts'

/**
 * Supplies the wording that `civic()` copies into each public building, and its keys define the
 * `CivicKind` type. `names` is indexed by era after clamping, so a clinic is "Clinic" in era 2 and
 * "Urgent care" in era 3 or for any higher number. All four names are required even if a building
 * arrives later, as with the airport, which starts in era 1. `as const satisfies` checks that
 * shape while keeping the exact keys. Figures in `about` are plain text: the coal plant's 2,000
 * units repeat `power: 2000` in the building table, so a change there must be made here too.
 */
export const CIVIC_WORDS = {
  police: {
    names: ["Constable's office", 'Police station', 'Police station', 'Police station'],
    about: 'Keeps crime down for about 14 tiles around.',
  },
  fire: {
    names: ['Firehouse', 'Fire station', 'Fire station', 'Fire station'],
    about: 'Puts out fires and lowers the risk of one for about 14 tiles around.',
  },
  clinic: {
    names: ["Doctor's office", 'Clinic', 'Clinic', 'Urgent care'],
    about: 'Keeps the neighborhood healthy for about 10 tiles around.',
  },
  hospital: {
    names: ['Infirmary', 'Hospital', 'Hospital', 'Medical center'],
    about: 'Health care for a wide area, about 24 tiles around.',
  },
  school: {
    names: ['Schoolhouse', 'Grade school', 'Elementary school', 'School'],
    about: 'Teaches the children within about 12 tiles.',
  },
  college: {
    names: ['Academy', 'College', 'State college', 'University'],
    about: 'Raises education a little across the whole city.',
  },
  library: {
    names: ['Reading room', 'Public library', 'Library', 'Library'],
    about: 'Books for everyone within about 14 tiles.',
  },
  museum: {
    names: ['Museum', 'Museum', 'Museum of art', 'Museum'],
    about: 'Makes the whole city a little more desirable.',
  },
  park: {
    names: ['Town green', 'Park', 'Park', 'Pocket park'],
    about: 'A patch of grass and a bench; lifts land value nearby.',
  },
  bigpark: {
    names: ['Pleasure ground', 'City park', 'City park', 'Central park'],
    about: 'Paths, a pond and big trees; lifts land value for about 8 tiles.',
  },
  plaza: {
    names: ['Square', 'Square', 'Plaza', 'Public square'],
    about: 'Paving, a fountain and room to meet.',
  },
  playground: {
    names: ['Playground', 'Playground', 'Playground', 'Playground'],
    about: 'Swings and a slide; families like living near one.',
  },
  ballfield: {
    names: ['Ball grounds', 'Ball grounds', 'Ballpark', 'Sports fields'],
    about: 'Room for a game on a Saturday; lifts land value for about 8 tiles.',
  },
  bandstand: {
    names: ['Bandstand', 'Bandshell', 'Outdoor stage', 'Outdoor stage'],
    about: 'Music in the open air on a summer evening.',
  },
  theater: {
    names: ['Music hall', 'Vaudeville house', 'Playhouse', 'Theater'],
    about: 'Plays, songs and a show every night.',
  },
  dancehall: {
    names: ['Dance hall', 'Ballroom', 'Dance club', 'Nightclub'],
    about: 'A band, a floor and somewhere to go on a Saturday night.',
  },
  fairground: {
    names: ['Fairgrounds', 'Fairgrounds', 'Fairgrounds', 'Festival grounds'],
    about: 'The fair once a year, and room for a crowd the rest of it.',
  },
  racetrack: {
    names: ['Race course', 'Racetrack', 'Speedway', 'Motor speedway'],
    about: 'Races to cheer on, from horses to stock cars.',
  },
  arena: {
    names: ['Boxing hall', 'Sports arena', 'Arena', 'Arena'],
    about: 'Prize fights, then basketball, hockey and the rest under one roof.',
  },
  pool: {
    names: ['Bathhouse', 'Public pool', 'Swimming pool', 'Aquatic center'],
    about: 'A swim on a hot day.',
  },
  rink: {
    names: ['Skating pond', 'Roller rink', 'Ice rink', 'Ice arena'],
    about: 'Skates, music and going round in circles.',
  },
  bowling: {
    names: ['Bowling saloon', 'Bowling alley', 'Bowling lanes', 'Bowling and arcade'],
    about: 'Ten pins and a league night.',
  },
  zoo: {
    names: ['Menagerie', 'Zoological park', 'Zoo', 'Zoo'],
    about: 'Animals from far away, and a day out for the family.',
  },
  garden: {
    names: ['Conservatory', 'Botanical garden', 'Botanical garden', 'Botanical garden'],
    about: 'A glasshouse of palms and beds of flowers.',
  },
  hall: {
    names: ['Lyceum', 'Community hall', 'Community center', 'Community center'],
    about: 'Lectures, meetings and suppers: neighbors who know each other quarrel less.',
  },
  beach: {
    names: ['Bathing beach', 'Beach', 'Beach', 'Beach park'],
    about: 'Sand and water. Its lower-left side must face open water.',
  },
  marina: {
    names: ['Boathouse', 'Boat club', 'Marina', 'Marina'],
    about: 'Rowboats, then sailboats. Its lower-left side must face open water.',
  },
  cinema: {
    names: ['Picture house', 'Picture house', 'Movie theater', 'Multiplex'],
    about: 'The pictures: a newsreel, a cartoon and the feature.',
  },
  radio: {
    names: ['Radio station', 'Radio station', 'TV station', 'Media studio'],
    about: 'Shows in every home in the city.',
  },
  amusement: {
    names: ['Amusement park', 'Amusement park', 'Amusement park', 'Theme park'],
    about: 'Roller coasters, a carousel and cotton candy.',
  },
  arcade: {
    names: ['Penny arcade', 'Penny arcade', 'Video arcade', 'Game center'],
    about: 'A pocket of coins and an afternoon gone.',
  },
  drivein: {
    names: ['Drive-in', 'Drive-in', 'Drive-in', 'Drive-in'],
    about: 'A double feature under the stars, from the front seat.',
  },
  science: {
    names: ['Planetarium', 'Planetarium', 'Planetarium', 'Science center'],
    about: 'The stars overhead and how the world works.',
  },
  aquarium: {
    names: ['Aquarium', 'Aquarium', 'Aquarium', 'Aquarium'],
    about: 'The sea behind glass.',
  },
  coal: {
    names: ['Coal power house', 'Coal power station', 'Coal power plant', 'Coal power plant'],
    about: 'Makes 2,000 units of power and a great deal of smoke.',
  },
  oil: {
    names: ['Oil power station', 'Oil power station', 'Oil power plant', 'Oil power plant'],
    about: 'Makes 3,000 units of power, with less smoke than coal.',
  },
  gas: {
    names: ['Gas power plant', 'Gas power plant', 'Gas power plant', 'Gas turbine plant'],
    about: 'Makes 2,500 units of power with a little smoke.',
  },
  nuclear: {
    names: ['Nuclear power plant', 'Nuclear power plant', 'Nuclear power plant', 'Nuclear power plant'],
    about: 'Makes 12,000 units of clean power. Dear to build and to run.',
  },
  wind: {
    names: ['Wind turbine', 'Wind turbine', 'Wind turbine', 'Wind turbine'],
    about: 'Makes 100 units of clean power.',
  },
  solar: {
    names: ['Solar farm', 'Solar farm', 'Solar farm', 'Solar farm'],
    about: 'Makes 1,500 units of clean power.',
  },
  pump: {
    names: ['Pump house', 'Pumping station', 'Pumping station', 'Pumping station'],
    about: 'Pumps 2,000 units of water into the roads it touches, twice that beside open water. Needs power.',
  },
  tower: {
    names: ['Water tank', 'Water tower', 'Water tower', 'Water tower'],
    about: 'Holds 800 units of water for the roads it touches. Needs power.',
  },
  incinerator: {
    names: ['Incinerator', 'Incinerator', 'Incinerator', 'Waste-to-energy plant'],
    about: 'Burns 1,200 tons of garbage a month, and smokes while it does.',
  },
  recycling: {
    names: ['Recycling center', 'Recycling center', 'Recycling center', 'Recycling center'],
    about: 'Cuts the garbage the city makes by almost a third.',
  },
  base: {
    names: ['Armory', 'Barracks', 'Army base', 'Army base'],
    about: 'Trains an army and keeps it: room for 30 troops each, up to four bases. Its men defend the city.',
  },
  mayor: {
    names: ["Mayor's house", "Mayor's house", "Mayor's house", "Mayor's house"],
    about: 'A fine house for the mayor, offered at 1,200 people. The street gets a little classier.',
  },
  statue: {
    names: ["Founders' statue", "Founders' statue", "Founders' statue", "Founders' statue"],
    about: 'A bronze tribute to the people who settled here, offered at 3,000 people.',
  },
  courthouse: {
    names: ['Courthouse', 'Courthouse', 'Courthouse', 'Courthouse'],
    about: 'Justice with columns, offered at 8,000 people. Crime drops nearby.',
  },
  stadium: {
    names: ['Ball stadium', 'Ball stadium', 'Stadium', 'Arena'],
    about: 'Home games bring shoppers. Offered at 20,000 people.',
  },
  concert: {
    names: ['Opera house', 'Opera house', 'Concert hall', 'Performing arts center'],
    about: 'Culture and a night out. Offered at 40,000 people.',
  },
  depot: {
    names: ['Rail depot', 'Rail depot', 'Rail depot', 'Rail depot'],
    about: 'The railroad comes to town: once it stands, the city moves on to the 1910s. Needs 2,000 people.',
  },
  airport: {
    names: ['Airfield', 'Airfield', 'Airport', 'Airport'],
    about: 'Planes bring trade and visitors: once it stands, the city moves on to the 1950s. Needs 10,000 people.',
  },
  campus: {
    names: ['Tech campus', 'Tech campus', 'Tech campus', 'Tech campus'],
    about: 'Labs and startups: once it stands, the city moves on to the present day. Needs 30,000 people.',
  },
} as const satisfies Record<string, { names: ByEra<string>; about: string }>
