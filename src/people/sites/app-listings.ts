// The apps, games and web sites that people have listed on the network. Each runs on its own site.
import {
  anything,
  as,
  count,
  flag,
  listOf,
  MISFIT,
  maybe,
  oneOf,
  or,
  type Read,
  record,
  TXID,
  text,
} from '#common/shape.ts'

export const KINDS = ['app', 'game', 'tool', 'wallet', 'site'] as const
export type Kind = (typeof KINDS)[number]

export const KIND_NAME: Readonly<Record<Kind, string>> = {
  app: 'App',
  game: 'Game',
  tool: 'Tool',
  wallet: 'Wallet',
  site: 'Website',
}

export const KIND_GLYPH: Readonly<Record<Kind, string>> = { app: '▣', game: '🎮', tool: '🛠', wallet: '👛', site: '🌐' }

const Share = record({ to: text, bps: count, label: maybe(text) })
/** The share that wallets add on top of this app's payments, and who gets it. Users see it as "Ziraru". */
const KnownRadius = record({
  build: or(text, ''),
  share_bps: or(count, 0),
  split: maybe(listOf(Share)),
  fallback: maybe(text),
  rotate: maybe(anything),
})
/**
 * Reads a `KnownRadius`, and keeps the original value in `said`. Editing a listing can then keep fields that this
 * version of the app does not know.
 */
const Radius = as(anything, (said) => {
  const known = KnownRadius(said)
  return known === MISFIT ? MISFIT : { ...known, said }
})
export type Radius = Read<typeof Radius>

export const AppListing = record({
  txid: TXID,
  name: text,
  url: text,
  kind: maybe(oneOf(...KINDS)),
  about: maybe(text),
  picture: maybe(text),
  icon: maybe(text),
  tags: listOf(text),
  wallets: listOf(text),
  chain: maybe(record({ names: listOf(text), addresses: listOf(text) })),
  /** The public key for encrypting playlists for this app. */
  seal: maybe(text),
  radius: maybe(Radius),
  status: or(text, ''),
  host: or(text, ''),
  /** Whether the site itself confirms that it belongs to this listing. */
  verified: or(flag, false),
  featured: or(flag, false),
  by: maybe(record({ number: maybe(count) })),
  author: or(text, ''),
})
export type AppListing = Read<typeof AppListing>

/** Whether a listing is current: it was not replaced or removed. */
export const isListed = ({ status }: AppListing): boolean => status !== 'replaced' && status !== 'taken down'
