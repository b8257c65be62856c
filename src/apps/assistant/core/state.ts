// What the assistant's window shows, and what the user may do at the moment.
import { counted } from '#common/texts/numbers.ts'
import type { Convo } from './conversation.ts'
import { type Live, ORAMEL, type Persona } from './live.ts'
import { DEFAULT_PROFILE, type Profile } from './memory/profile.ts'

export interface AssistantState {
  /**
   * Whether the conversations and the profile have been read. Before that, nothing may be asked or changed, because the
   * change would overwrite them.
   */
  isReady: boolean
  /** The newest first. */
  convos: readonly Convo[]
  selected: string | null
  profile: Profile
  /** The conversation that is being answered. */
  answering: string | null
  /** Free answers left today, according to the last reply. */
  free: number | null
  personas: readonly Persona[]
  /** Who answers new conversations. */
  persona: string
  /** Whether the assistant is up; null until that is known. */
  live: Live | null
  /** The user's number, when the network calls them a founder. */
  founder: number | null
  /** The open drawing, by its place among the drawings of its conversation. */
  drawing: { convo: string; at: number } | null
}

export const NOTHING_YET: AssistantState = {
  isReady: false,
  convos: [],
  selected: null,
  profile: DEFAULT_PROFILE,
  answering: null,
  free: null,
  personas: [ORAMEL],
  persona: ORAMEL.id,
  live: null,
  founder: null,
  drawing: null,
}

export const selectedConvo = ({ convos, selected }: AssistantState): Convo | undefined =>
  convos.find(({ id }) => id === selected)

export const mayAsk = ({ isReady, answering, live }: AssistantState): boolean =>
  isReady && answering === null && live?.up === true

/** The name of the personality that answers the selected conversation, or would answer a new one. */
export function nameOf(state: AssistantState): string {
  const asked = selectedConvo(state)?.persona ?? state.persona
  return state.personas.find(({ id }) => id === asked)?.name ?? ORAMEL.name
}

/** What an answer costs now, in a line; "" if that isn't known. */
export function payingText({ founder, free, live }: AssistantState): string {
  if (founder !== null) return `Free for you, as #${founder}.`
  if (free) return `${free} free answer${free === 1 ? '' : 's'} left today, then paid from this wallet.`
  if (free === 0) return 'Each answer is paid from this wallet.'
  return live?.up && live.freePerDay !== undefined
    ? `${counted(live.freePerDay, 'free answer')} a day, then paid from this wallet.`
    : ''
}
