// The city's advisors: their names, what they look like, and which of them has something to say.
import { type AdvisorNote, LEVELS } from '../../../sim/reports/notes.ts'

export interface AdvisorLook {
  bg: string
  skin: string
  hair: string
  shirt: string
  style: 'bun' | 'helmet' | 'cap' | 'long' | 'curly' | 'pony' | 'bald' | 'hat' | 'short'
  glasses?: true
  mustache?: true
  coat?: true
  tie?: string
  bow?: string
}

interface Advisor {
  id: AdvisorNote['who']
  name: string
  title: string
  look: AdvisorLook
}

/**
 * All four are strings, so the compiler doesn't notice if two of them are swapped; the order must
 * be kept by hand.
 */
type Colours = readonly [bg: string, skin: string, hair: string, shirt: string]

/**
 * Builds a table row from short arguments. `extras` is spread last, so a field given there would
 * win over the colours and the style.
 */
const advisor = (
  id: Advisor['id'],
  name: string,
  title: string,
  [bg, skin, hair, shirt]: Colours,
  style: AdvisorLook['style'],
  extras: Partial<AdvisorLook> = {},
): Advisor => ({ id, name, title, look: { bg, skin, hair, shirt, style, ...extras } })

/**
 * The order counts: advisors whose top notes are equally urgent speak in this order, and the quiet
 * ones are listed in it. Each `id` must match the `who` of the notes meant for that advisor.
 */
const ADVISORS: readonly Advisor[] = [
  advisor('finance', 'Della Marsh', 'Treasurer', ['#3d2f5c', '#f0c8a0', '#c9c3d6', '#7b3f8f'], 'bun', {
    glasses: true,
  }),
  advisor('utilities', 'Hank Ostrow', 'Public works', ['#4a3a20', '#e8b48c', '#6b4a2a', '#f08a2c'], 'helmet', {
    mustache: true,
  }),
  advisor('safety', 'Ruth Calder', 'Police and fire', ['#1f3157', '#d79a6e', '#2a1f1a', '#26407a'], 'cap', {
    tie: '#e8c34a',
  }),
  advisor('health', 'Dr. Ada Penn', 'Health', ['#20434a', '#8d5a3b', '#1a1214', '#f4f1f8'], 'long', { coat: true }),
  advisor('education', 'Miles Corbin', 'Schools', ['#4a2a2a', '#a8714a', '#1f1612', '#5a7a3a'], 'curly', {
    bow: '#d0563f',
  }),
  advisor('transport', 'Nell Tasker', 'Streets', ['#2a4030', '#f2d0b4', '#c4552a', '#3f7a4a'], 'pony'),
  advisor('planning', 'Walt Kimura', 'Planning', ['#33334a', '#e9c39c', '#5a5560', '#6a6f80'], 'bald', {
    glasses: true,
    tie: '#3b6fd8',
  }),
  advisor('environment', 'June Ashby', 'Parks and land', ['#2f4a24', '#f5d6bc', '#8a5a2a', '#4caf50'], 'hat'),
  advisor('culture', 'Rosa Delgado', 'Fun and culture', ['#4a2a4a', '#c68a5e', '#2a1a14', '#e05a8a'], 'curly', {
    bow: '#ffd23f',
  }),
]

interface AdvisorReport {
  advisor: Advisor
  /** The most urgent first. */
  notes: readonly AdvisorNote[]
}

/**
 * The place in `LEVELS` is the rank, and a lower number is more urgent. Reordering `LEVELS`
 * therefore reorders both the notes and the advisors.
 */
const urgency = ({ level }: AdvisorNote) => LEVELS.indexOf(level)

/** Who has something to say, the most urgent first; and who has not. */
export function advisorReports(notes: readonly AdvisorNote[]): { speaking: AdvisorReport[]; quiet: Advisor[] } {
  // Everyone gets a report, even an empty one, so that both lists below can be cut from the same
  // array. The sort is stable: notes of equal level keep the order in which they came in.
  const reports = ADVISORS.map((one) => ({
    advisor: one,
    notes: notes.filter(({ who }) => who === one.id).toSorted((a, b) => urgency(a) - urgency(b)),
  }))
  // An advisor ranks by the top note alone, not by how many there are: one alarm goes before three
  // warnings. Without notes the rank falls behind every level.
  const first = ({ notes: [top] }: AdvisorReport) => (top ? urgency(top) : LEVELS.length)
  return {
    speaking: reports.filter((one) => one.notes.length > 0).toSorted((a, b) => first(a) - first(b)),
    quiet: reports.filter((one) => one.notes.length === 0).map((one) => one.advisor),
  }
}
