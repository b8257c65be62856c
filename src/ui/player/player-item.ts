/** A song or a video that the player can play. */
export interface PlayerItem {
  /** It stands in the queue once. */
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
  /** Addresses of its picture, likewise. */
  cover?: readonly string[] | null
  /** How long it plays, where that is known before it is fetched. */
  seconds?: number
  /** A file of this device. */
  local?: boolean
}
