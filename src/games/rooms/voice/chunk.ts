// A short recorded piece of somebody's voice, as it is sent to the others.
import { anything, as, maybe, number, oneOf, type Read, record, text } from '#common/shape.ts'
import { coordinate } from '../people.ts'

/** The formats of recorded voices. A page records in the first of them that it supports. */
export const VOICE_MIME_TYPES = ['audio/webm;codecs=opus', 'audio/ogg;codecs=opus', 'audio/webm'] as const

const truth = as(anything, Boolean)

export const VoiceChunk = record({
  /** The speaker's id and place. */
  id: text,
  x: coordinate,
  z: coordinate,
  /** Each piece of a recording has a higher number than the one before. */
  seq: number,
  /** Whether this is the first piece of a recording. Listening can only begin with that piece. */
  first: truth,
  /** Whether the voice ends after this piece. */
  last: truth,
  /** Marks the end of a recording. A message with this has no sound. */
  end: truth,
  /** Base64. */
  chunk: maybe(text),
  mime: maybe(oneOf(...VOICE_MIME_TYPES)),
})
export type VoiceChunk = Read<typeof VoiceChunk>
