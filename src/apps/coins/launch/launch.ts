// Launches a coin: finds out where its buyers pay, has the wallet make it, and tells the reader about it.

import { makeCollectionItemMeta, NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { multisigOf } from '#chain/tx/locks.ts'
import { fromHex, isHex, toHex } from '#common/bytes.ts'
import { pause } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { allOf, flag, listOf, maybe, or, record, text } from '#common/shape.ts'
import { askReader, jsonPost, readerAnswer } from '#reader/answer.ts'
import type { LadderPlan } from './plan.ts'

const Arbiters = record({
  ready: or(flag, false),
  desk: maybe(record({ pot: text, keys: allOf(text) })),
  pot: or(text, ''),
  seats: listOf(record({ key: text })),
})

export interface Pot {
  /** The locking script that the buyers of the coin pay to, in hex. */
  pot: string
  /** The public keys that guard the pot, in hex: those of the holders of the numbers #0, #1 and #2. */
  arbiters: string[]
}

/** Whether the pot is locked by exactly these three keys, and any two of them can spend it. */
function isGuardedBy(pot: string, keys: readonly string[]): boolean {
  const lock = isHex(pot) ? multisigOf(fromHex(pot)) : null
  const sorted = (list: readonly string[]) => list.map((key) => key.toLowerCase()).sort()
  return lock?.m === 2 && keys.length === 3 && String(sorted(lock.keys.map(toHex))) === String(sorted(keys))
}

/**
 * Reads the pot that the buyers of a new coin pay into. Throws if the pot is not ready, or not locked by the keys that
 * the reader names for #0, #1 and #2.
 */
export async function readPot(): Promise<Pot> {
  const { ready, desk, pot, seats } = await askReader('/api/arbiters', Arbiters)
  if (!ready)
    throw new Failure('refused', 'The pot is not ready: two of #0, #1 and #2 need to publish their arbiter keys first.')
  const found = { pot: desk?.pot ?? pot, arbiters: desk?.keys ?? seats.map(({ key }) => key) }
  if (!isGuardedBy(found.pot, found.arbiters))
    throw new Failure('refused', 'That pot is not locked by the keys of #0, #1 and #2, so nothing was launched.')
  return found
}

export interface NewCoin {
  name: string
  ticker: string
  about: string
  picture: Blob
  supply: string
  ladder: LadderPlan
}

const INDEX_TRIES = 6
const INDEX_WAIT_MS = 1_500

/** Tells the reader about the coin, so that it is on the market sooner. The reader would find it anyway. */
async function tellReader(ladder: string, raw: string | undefined): Promise<void> {
  for (let tries = 0; tries < INDEX_TRIES; tries++) {
    const init = raw ? jsonPost({ raw }) : { method: 'POST' }
    const answer = await readerAnswer(`/api/index/${ladder}`, init).catch(() => null)
    if (answer?.ok && answer.body.ok === true) return
    await pause(INDEX_WAIT_MS)
  }
}

/** Launches a coin, and returns what to tell the user. Throws if the launch fails. */
export async function launchCoin(coin: NewCoin, { pot, arbiters }: Pot): Promise<string> {
  const { ticker, picture, supply, ladder } = coin
  const about = coin.about.trim().slice(0, 280)
  const { id: collectionId, name: collection } = NETWORK_COLLECTIONS.tokens
  const labels = { app: 'quenrix', type: 'ord', name: `${ticker} picture`, collectionId, collection }
  const launched = await window.quenrix.wallet.launchCoin({
    name: coin.name.trim().slice(0, 64),
    sym: ticker,
    ...(about && { about }),
    picture: { bytes: new Uint8Array(await picture.arrayBuffer()), type: picture.type || 'image/png' },
    map: makeCollectionItemMeta(labels),
    supply,
    steps: ladder.plan.length,
    firstSats: ladder.firstSats,
    lastSats: ladder.lastSats,
    pot,
    arbiters,
    app: 'quenrix',
  })
  await tellReader(launched.ladder, launched.ladderRaw)
  const unpaid = launched.funded
    ? ''
    : ' The token indexer had not seen it yet, so pay its fee from Wallet → Manage tokens in a minute.'
  return `Launched $${ticker}. It shows on Sundrel in a moment.${unpaid}`
}
