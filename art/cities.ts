// Writes the table of cities that classified ads are filed under: node scripts/run.mjs art/cities.ts
import { readFileSync, writeFileSync } from 'node:fs'

interface City {
  city: string
  lat: number
  lng: number
  pop: number
  iso2: string
  timezone: string | null
}

const FILE = 'src/apps/classifieds/cities.ts'
const MOST = 1200

/**
 * Thousands of people in the whole urban area, where the package has another number. The cities have the same order on
 * the whole network.
 */
const LARGEST: Readonly<Record<string, number>> = {
  'tokyo-jp': 35_676,
  'new-york-us': 19_040,
  'mexico-city-mx': 19_028,
}
const SPELLED: Readonly<Record<string, string>> = { 'Sao Paulo': 'São Paulo', Osaka: 'Ōsaka', Zurich: 'Zürich' }
const COUNTRIES: Readonly<Record<string, string>> = {
  CD: 'Democratic Republic of the Congo',
  CG: 'Congo',
  VA: 'Vatican',
  CI: "Côte d'Ivoire",
  MM: 'Myanmar',
  HK: 'Hong Kong',
  MO: 'Macao',
  PS: 'Palestine',
  CZ: 'Czechia',
  TR: 'Türkiye',
}
const SOUTH_AMERICA = new Set('AR BO BR CL CO EC GF GY PE PY SR UY VE'.split(' '))

const slugOf = (name: string) =>
  name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')

function continentOf({ timezone, iso2 }: City): string {
  const [area = ''] = (timezone ?? '').split('/')
  if (area === 'America') return SOUTH_AMERICA.has(iso2) ? 'sa' : 'na'
  return (
    { Asia: 'as', Europe: 'eu', Africa: 'af', Australia: 'oc', Pacific: 'oc', Atlantic: 'eu', Indian: 'af' }[area] ??
    'as'
  )
}

const all: City[] = JSON.parse(readFileSync('node_modules/city-timezones/data/cityMap.json', 'utf8'))
const named = new Intl.DisplayNames(['en'], { type: 'region' })
const seen = new Set<string>()
const rows = all
  .filter(({ iso2, pop }) => /^[A-Z]{2}$/.test(iso2) && pop > 0)
  .map((city) => {
    const id = `${slugOf(city.city)}-${city.iso2.toLowerCase()}`
    return { ...city, id, thousands: LARGEST[id] ?? Math.round(city.pop / 1000) }
  })
  .sort((a, b) => b.thousands - a.thousands)
  .filter(({ id }) => !seen.has(id) && seen.add(id))
  .slice(0, MOST)
const countries = [...new Set(rows.map(({ iso2 }) => iso2))]
  .sort()
  .map((code) => [code, COUNTRIES[code] ?? named.of(code) ?? code])
const round = (degrees: number) => Math.round(degrees * 100) / 100

writeFileSync(
  FILE,
  `// Written by art/cities.ts.

type City = readonly [id: string, name: string, country: string, latitude: number, longitude: number, thousands: number, continent: string]

/** The largest first. */
export const WORLD_CITIES: readonly City[] = ${JSON.stringify(
    rows.map((row) => [
      ...[row.id, SPELLED[row.city] ?? row.city, row.iso2],
      ...[round(row.lat), round(row.lng), row.thousands, continentOf(row)],
    ]),
  )}

export const COUNTRY_NAMES: Readonly<Record<string, string>> = ${JSON.stringify(Object.fromEntries(countries))}
`,
)
console.log(rows.length, countries.length)
