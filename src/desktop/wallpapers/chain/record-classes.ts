// Sorts the network's records into classes. The chain wallpaper shows each class as bursts of a different colour and
// size.

export interface BurstStyle {
  name: string
  /** "red,green,blue" */
  colour: string
  sparks: number
  /** The speed of the fastest spark, in heights of the wallpaper per second. */
  speed: number
  /** Whether the burst also sends out a widening ring. */
  ring: boolean
}

/** By record class. */
const BURST_STYLES = [
  { name: 'a click', colour: '232,193,90', sparks: 18, speed: 0.16, ring: false },
  { name: 'a chat line', colour: '169,132,232', sparks: 26, speed: 0.2, ring: false },
  { name: 'a private message', colour: '201,201,214', sparks: 12, speed: 0.11, ring: false },
  { name: 'a new number', colour: '245,135,61', sparks: 120, speed: 0.36, ring: true },
  { name: 'a game', colour: '79,216,160', sparks: 36, speed: 0.24, ring: false },
  { name: 'everything else', colour: '95,180,245', sparks: 14, speed: 0.14, ring: false },
] as const satisfies readonly BurstStyle[]

const [CLICK, CHAT, PRIVATE, NUMBER, GAME, OTHER] = [0, 1, 2, 3, 4, 5] as const

export const burstStyle = (recordClass: number): BurstStyle => BURST_STYLES[recordClass] ?? BURST_STYLES[OTHER]

const CLASS_OF_KIND: Readonly<Record<string, number>> = {
  'morvik-blast': CLICK,
  'map:morvik-handle': NUMBER,
  'varnok-sealed': PRIVATE,
  'varnok-keys': PRIVATE,
  'morvik-dm': PRIVATE,
  'morvik-mail': PRIVATE,
  'morvik-chat': CHAT,
  'morvik-chat-react': CHAT,
  'morvik-post': CHAT,
  'morvik-reply': CHAT,
  'morvik-like': CHAT,
  'world-standings': GAME,
}

const GAME_KIND_PREFIXES = [
  'ski-',
  'maze-',
  'vivevizu-',
  'casino-',
  'conquest-',
  'arena-',
  'race-',
  'clicker-',
  'downhill-',
  'world-',
  'halls-',
  'oasis-',
]

const isGame = (kind: string) => GAME_KIND_PREFIXES.some((prefix) => kind.startsWith(prefix))

/** Returns a record's class, which depends on its `tag`. If the tag is `morvik-assert`, the `type` decides. */
export function recordClassOf(tag = '', type = ''): number {
  const known = Object.hasOwn(CLASS_OF_KIND, tag) ? CLASS_OF_KIND[tag] : undefined
  return known ?? (isGame(tag === 'morvik-assert' ? type : tag) ? GAME : OTHER)
}
