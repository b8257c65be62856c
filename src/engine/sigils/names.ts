// What a Sigil's own script does not tell: the names that Twetch's market knows, and the colour of an Egg.
import { twetchAllTokens } from '#chain/twetch/market.ts'
import { pictureUrls } from '#chain/twetch/pictures.ts'
import { EGG_ISSUER, eggColorAt, NUMBERLESS_ZEVIZO } from '#chain/twetch/zevizo.ts'
import { fromHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import type { MarketToken } from '#common/types/twetch-market.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { learn } from '../holdings/learn.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { colourOf } from '../pieces/traits.ts'
import { noteUnread, unreadLately } from '../reading/unread.ts'
import { sigilOrigin } from './origin.ts'

const LISTS_AGAIN_MS = 10 * 60_000
const COLLECTION_OF: ReadonlyMap<string | null, string> = new Map(Object.entries(NUMBERLESS_ZEVIZO))

const keyOf = (sigil: SigilAsset): string => sigil.outpoint.replace('.', '_').toLowerCase()

/** Adds what the market and the chain know of the wallet's Sigils. */
export async function nameSigils(wallet: MasterWallet): Promise<void> {
  await Promise.allSettled([nameByCollection(wallet), nameNumberless(wallet)])
}

const isUnnamed = ({ version, collectionId, seriesName, collectionName }: SigilAsset): boolean =>
  version === 1 && !(collectionId && seriesName && collectionName)

/**
 * Names Sigils after their collections. A lock only holds the hash of a collection, but the market knows the
 * collection.
 */
async function nameByCollection(wallet: MasterWallet): Promise<void> {
  if (!wallet.sigils.some(isUnnamed)) return
  const byLock = new Map((await wallet.twetchMarketCollections()).map((collection) => [collection.lock, collection]))
  learn(wallet, 'sigils', (sigil) => {
    const collection = isUnnamed(sigil) && byLock.get(sigil.issuerPubKey)
    if (!collection) return sigil
    const { id, lock, name } = collection
    wallet.sigilKeys.set(lock, fromHex(id))
    return {
      ...sigil,
      collectionName: name,
      collectionId: sigil.collectionId ?? id,
      seriesName: sigil.seriesName ?? name,
      name: sigil.name ?? (sigil.number === null ? name : `${name} #${sigil.number}`),
    }
  })
}

/** Adds the market's numbers to Sigils that have none of their own, and their colours to Eggs. */
async function nameNumberless(wallet: MasterWallet): Promise<void> {
  if (wallet.sigils.some(({ number, seriesName }) => number === null && COLLECTION_OF.has(seriesName))) {
    const lists = await numberlessLists(wallet)
    learn(wallet, 'sigils', (sigil) => {
      const listed = sigil.number === null && COLLECTION_OF.has(sigil.seriesName) && lists.get(keyOf(sigil))
      return listed ? withMarketName(sigil, listed.collection, listed.token) : sigil
    })
  }
  const eggs = wallet.sigils.filter(
    (sigil) => sigil.seriesName === 'Egg' && sigil.issuerPubKey === EGG_ISSUER && colourOf(sigil) === null,
  )
  for (const egg of eggs) await colour(wallet, egg)
}

/** Works out the colour of an Egg, which depends on where it was made. */
async function colour(wallet: MasterWallet, egg: SigilAsset): Promise<void> {
  const key = keyOf(egg)
  if (unreadLately(wallet, key)) return
  const origin = await sigilOrigin(wallet, egg.txid, egg.vout, EGG_ISSUER).catch(() => null)
  if (!origin) return noteUnread(wallet, key)
  const value = eggColorAt(origin.txid, origin.vout)
  learn(wallet, 'sigils', (sigil) =>
    keyOf(sigil) === key ? { ...sigil, attributes: [...sigil.attributes, { name: 'Color', value }] } : sigil,
  )
}

function withMarketName(sigil: SigilAsset, marketCollection: string, token: MarketToken): SigilAsset {
  const kind = [...COLLECTION_OF].find(([, id]) => id === marketCollection)?.[0]
  const modelUrls = sigil.modelUrls.length > 0 || !token.model ? sigil.modelUrls : pictureUrls(token.model)
  return {
    ...sigil,
    number: token.number,
    name: token.name || sigil.name,
    marketCollection,
    ...(kind && { collectionName: kind }),
    attributes:
      sigil.attributes.length > 0 ? sigil.attributes : token.attributes.map(({ name, value }) => ({ name, value })),
    modelUrls,
    modelUrl: modelUrls[0] ?? null,
  }
}

type Lists = NonNullable<MasterWallet['numberless']>['list']

/**
 * Returns the market's lists of Sigils that have no numbers of their own, by outpoint. The lists are read once. If one
 * fails, all are read again later.
 */
async function numberlessLists(wallet: MasterWallet): Promise<Lists> {
  const last = wallet.numberless
  if (last && (last.failedAt === 0 || now() - last.failedAt <= LISTS_AGAIN_MS)) return last.list
  const lists = { list: new Map(last?.list), failedAt: 0 }
  wallet.numberless = lists
  await Promise.all(
    [...COLLECTION_OF.values()].map(async (collection) => {
      const tokens = await twetchAllTokens(collection, wallet.twetchFetch).catch(() => null)
      if (!tokens) lists.failedAt = now()
      for (const token of tokens ?? []) if (token.outpoint) lists.list.set(token.outpoint, { collection, token })
    }),
  )
  return lists.list
}
