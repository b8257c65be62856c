// Voices travel as short recorded pieces.
import { anything, as, maybe, number, oneOf, type Read, record, text } from '#common/shape.ts'
import { coordinate } from '../people.ts'

/** In the order in which a page tries them. */
export const VOICE_MIME_TYPES = ['audio/webm;codecs=opus', 'audio/ogg;codecs=opus', 'audio/webm'] as const

const truth = as(anything, Boolean)

export const VoiceChunk = record({
  /** Who speaks, and from where. */
  id: text,
  x: coordinate,
  z: coordinate,
  /** Rises with every piece of a speaker. */
  seq: number,
  /** Begins a recording: nobody can start to listen in its middle. */
  first: truth,
  /** The voice ends after this piece. */
  last: truth,
  /** Closes a recording, without a piece. */
  end: truth,
  /** Base64. */
  chunk: maybe(text),
  mime: maybe(oneOf(...VOICE_MIME_TYPES)),
})
export type VoiceChunk = Read<typeof VoiceChunk>
