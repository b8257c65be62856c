/** A song or a video that the player can play. */
export interface PlayerItem {
  /** The queue has only one item with each key. */
  key: string
  name: string
  kind: 'audio' | 'video'
  /** The addresses of the file, in the order in which to try them. */
  urls: readonly string[]
  /** Who made the song or the video, the label of the wallet that holds it, or "on this device". */
  by?: string | null
  contentType?: string | null
  /** The outpoint at which the file was inscribed. */
  origin?: string
  /** The addresses of the cover picture, also in the order in which to try them. */
  cover?: readonly string[] | null
  /** How many seconds the file plays, if that is known before it is loaded. */
  seconds?: number
  /** Whether the file is on this device. */
  local?: boolean
}
