// A nation while its holder edits it: what the editor begins with, and what it saves.
import { defaultFlag } from '#games/nations/flag-words.ts'
import { nationNameIdea } from '#games/nations/name-ideas.ts'
import {
  FLAG_FIELD_COLORS,
  type FlagEmblem,
  type FlagField,
  type FlagSpec,
  type NationMode,
} from '#games/nations/nation.ts'
import type { NationFields, RealmView } from '#games/nations/realm.ts'
import { readCitySummary } from '../../saves/device/copy.ts'

/** The slot of the emblem's colour. The flag's own colours have the slots 0 to 2. */
export const EMBLEM_SLOT = 3

export interface NationDraft {
  name: string
  motto: string
  field: FlagField
  /**
   * Always three colours, even if the flag shows fewer. So none is lost when the player divides the flag in another
   * way.
   */
  colors: readonly string[]
  emblem: FlagEmblem | null
  emblemColor: string
  /** Which colour is being set. */
  slot: number
  /** The colour of the nation's land on the map; null for the flag's own colour. */
  color: string | null
  capital: string | null
  /** Whether the capital is typed in, not chosen from the list. */
  isOtherPlot: boolean
  /** How many other ideas for a name the player has asked for. */
  ideas: number
  mode: NationMode
}

const SLOTS = 3
const MORE_COLORS = ['#ffffff', '#1f4e9c', '#c8102e']
const DEEDS_READ = 400

type Capital = readonly [plot: string, name: string]
type Summaries = (plot: string) => { readonly name: string } | null

/**
 * The plots that have a city, each with the city's name: those that the network lists, then those that only this device
 * knows.
 */
export function capitalChoices(
  view: RealmView | null,
  plots: readonly string[],
  onDevice: Summaries = readCitySummary,
): Capital[] {
  const choices = new Map(view?.realm.cities.map(({ parcel, name }) => [parcel, name || `Plot ${parcel}`]))
  for (const plot of plots.slice(0, DEEDS_READ)) {
    const name = choices.has(plot) ? '' : onDevice(plot)?.name
    if (name) choices.set(plot, name)
  }
  return [...choices]
}

export function newDraft(
  me: string,
  view: RealmView | null,
  plots: readonly string[],
  choices: readonly Capital[],
): NationDraft {
  const nation = view?.nation ?? null
  const { field, colors, emblem = null, emblemColor = '#ffffff' } = nation?.flag ?? defaultFlag(me)
  const more = new Set([...defaultFlag(`${me}/more`).colors, ...MORE_COLORS])
  const capital = nation?.capital ?? choices[0]?.[0] ?? plots[0] ?? null
  const capitalName = choices.find(([plot]) => plot === capital)?.[1]
  return {
    name: nation?.name ?? nationNameIdea(capitalName ?? '', 0),
    motto: nation?.motto ?? '',
    field,
    emblem,
    emblemColor,
    slot: 0,
    colors: [...colors, ...[...more].filter((color) => !colors.includes(color))].slice(0, SLOTS),
    color: nation?.color ?? null,
    capital,
    isOtherPlot: capital !== null && capitalName === undefined,
    ideas: 0,
    mode: nation?.chosen ?? nation?.mode ?? 'peace',
  }
}

/**
 * Changes how the flag is divided and keeps its colours. If the new flag does not use the colour that the player was
 * setting, selects the first one.
 */
export const withField = (draft: NationDraft, field: FlagField): NationDraft => ({
  ...draft,
  field,
  slot: draft.slot !== EMBLEM_SLOT && draft.slot >= FLAG_FIELD_COLORS[field] ? 0 : draft.slot,
})

export const withEmblem = (draft: NationDraft, emblem: FlagEmblem | null): NationDraft => ({
  ...draft,
  emblem,
  slot: emblem === null && draft.slot === EMBLEM_SLOT ? 0 : draft.slot,
})

export const slotColor = ({ colors, emblemColor }: NationDraft, slot: number): string =>
  slot === EMBLEM_SLOT ? emblemColor : (colors[slot] ?? '#ffffff')

export const withColor = (draft: NationDraft, color: string): NationDraft =>
  draft.slot === EMBLEM_SLOT
    ? { ...draft, emblemColor: color }
    : { ...draft, colors: draft.colors.map((one, at) => (at === draft.slot ? color : one)) }

export function draftFlag({ field, colors, emblem, emblemColor }: NationDraft): FlagSpec {
  const cloth = { field, colors: colors.slice(0, FLAG_FIELD_COLORS[field]) }
  return emblem ? { ...cloth, emblem, emblemColor } : cloth
}

const oneLine = (text: string) => text.trim().replace(/\s+/g, ' ')
const NAME_LENGTHS = [2, 40] as const

/** What is saved; null while the name is too short or too long, or the capital is not one of the player's plots. */
export function draftFields(draft: NationDraft, plots: readonly string[]): NationFields | null {
  const { motto, capital, mode, color } = draft
  const name = oneLine(draft.name)
  const [least, most] = NAME_LENGTHS
  if (name.length < least || name.length > most || !isCapitalFine(draft, plots)) return null
  return { name, motto: motto.trim() || null, flag: draftFlag(draft), capital, mode, color }
}

export const isCapitalFine = ({ capital }: Pick<NationDraft, 'capital'>, plots: readonly string[]): boolean =>
  capital === null || plots.includes(capital)
