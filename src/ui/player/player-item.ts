/** A song or a video that the player can play. */
export interface PlayerItem {
  /** The queue has only one item with each key. */
  key: string
  name: string
  kind: 'audio' | 'video'
  /** Where it can be read, in the order in which to try them. */
  urls: readonly string[]
  /** Who made it. */
  by?: string | null
  contentType?: string | null
  /** Where it was inscribed. */
  origin?: string
  /** The addresses of its picture, also in the order in which to try them. */
  cover?: readonly string[] | null
  /** How long it plays, if that is known before the file is loaded. */
  seconds?: number
  /** A file of this device. */
  local?: boolean
}
