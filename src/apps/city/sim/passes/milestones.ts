// Tells the news when a city has grown to a new size or may build something new, and whenever power or water runs
// short.
import { addEvent } from '../city.ts'
import { CIVIC_BUILDINGS, type CivicBuilding } from '../rules/civic.ts'
import { POP_MILESTONES } from '../rules/tuning.ts'
import type { CityState, EventKind } from '../state.ts'
import { commaNumber, withArticle } from '../texts.ts'

const REWARDS = CIVIC_BUILDINGS.filter(({ group }) => group === 'reward')
const LANDMARKS = CIVIC_BUILDINGS.filter(({ group }) => group === 'landmark')

/** Adds a piece of news, unless `mark` says that the city has already had it. */
function once(state: CityState, mark: string, kind: EventKind, text: string): void {
  if (state.marks.includes(mark)) return
  state.marks.push(mark)
  addEvent(state, kind, text)
}

function tellShortage(state: CityState, mark: string, lacking: number, made: number, text: string): void {
  if (lacking && made) once(state, mark, 'shortage', text)
  if (!lacking && state.marks.includes(mark)) state.marks = state.marks.filter((one) => one !== mark)
}

export function milestonePass(state: CityState): void {
  const { stats, era, name } = state
  const grownTo = ({ need = 0 }: CivicBuilding) => stats.pop >= need
  for (const people of POP_MILESTONES)
    if (stats.pop >= people) once(state, `pop${people}`, 'milestone', `${name} passes ${commaNumber(people)} people.`)
  for (const reward of REWARDS)
    if (grownTo(reward) && era >= reward.era)
      once(state, `reward:${reward.kind}`, 'reward', `Reward unlocked: ${reward.name(era)}.`)
  for (const landmark of LANDMARKS) {
    if (!grownTo(landmark) || era !== landmark.era) continue
    const called = withArticle(landmark.name(era).toLowerCase())
    const news = `The city is big enough for ${called}. Build it to move on to a new era.`
    once(state, `landmark:${landmark.kind}`, 'landmark', news)
  }
  const { dark, dry, power, water } = stats
  tellShortage(state, 'short:power', dark, power[1], 'Brownouts: the power plants cannot keep up.')
  tellShortage(state, 'short:water', dry, water[1], 'The taps run dry in some neighborhoods: not enough water.')
}
