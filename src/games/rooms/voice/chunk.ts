// Voices travel as short recorded pieces.
import { anything, as, maybe, number, oneOf, type Read, record, text } from '#common/shape.ts'
import { coordinate } from '../people.ts'

/** The formats of recorded voices. A page records in the first of them that it supports. */
export const VOICE_MIME_TYPES = ['audio/webm;codecs=opus', 'audio/ogg;codecs=opus', 'audio/webm'] as const

const truth = as(anything, Boolean)

export const VoiceChunk = record({
  /** Who speaks, and from where. */
  id: text,
  x: coordinate,
  z: coordinate,
  /** Rises with every piece of a speaker. */
  seq: number,
  /** The first piece of a recording. Only from here can somebody begin to listen. */
  first: truth,
  /** The voice ends after this piece. */
  last: truth,
  /** Ends a recording; such a message carries no sound. */
  end: truth,
  /** Base64. */
  chunk: maybe(text),
  mime: maybe(oneOf(...VOICE_MIME_TYPES)),
})
export type VoiceChunk = Read<typeof VoiceChunk>
