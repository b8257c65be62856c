// The cities that an army can march on, and what is at stake there.
import { flag, line, listOf, number, or, orNull, type Read, record, text } from '#common/shape.ts'
import { modeRisksRaids, type NationMode, NationShape } from '#games/nations/nation.ts'
import { PersonName } from '#people/person-name.ts'
import { askReader } from '#reader/answer.ts'

const CITY_NAME = 60
const ClanId = or(text, '')

const NearCity = record({
  parcel: text,
  city: or(record({ name: or(line(CITY_NAME), ''), pop: or(number, 0) }), { name: '', pop: 0 }),
  /** How many districts the city lies to the east (`dx`) and to the south (`dy`) of the player's city. */
  dx: number,
  dy: number,
  mine: or(flag, false),
  holder: or(text, ''),
  number: orNull(number),
  name: orNull(PersonName),
  clan: orNull(record({ id: ClanId, tag: or(line(5), '') })),
  nation: orNull(NationShape),
})
export type NearCity = Read<typeof NearCity>

const You = record({ clan: orNull(record({ id: ClanId })) })
const Near = record({ cities: or(listOf(NearCity), []), you: or(You, { clan: null }) })

const SHOWN = 24

export async function readNearCities(parcel: string, me: string | null) {
  const whose = me ? `&for=${encodeURIComponent(me)}` : ''
  const { cities, you } = await askReader(`/api/vivevizu/near/${encodeURIComponent(parcel)}?r=2${whose}`, Near)
  const others = cities.filter((city) => city.parcel !== parcel).slice(0, SHOWN)
  return { cities: others, clan: you.clan?.id || null }
}

export const isOfClan = ({ mine, clan }: NearCity, own: string | null): boolean =>
  own !== null && !mine && clan?.id === own

/** What is at stake in a raid on a city: nothing, city money, or the deed as well. */
export function stakesOf(city: NearCity, clan: string | null, myMode: NationMode): 'none' | 'money' | 'deed' {
  const mode = city.nation?.mode ?? 'peace'
  if (city.mine || isOfClan(city, clan) || !modeRisksRaids(myMode) || !modeRisksRaids(mode)) return 'none'
  return myMode === 'hard' && mode === 'hard' ? 'deed' : 'money'
}
