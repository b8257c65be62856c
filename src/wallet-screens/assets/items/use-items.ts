import { startTransition, useEffect, useMemo, useState } from 'react'
import type { Piece, SigilAsset } from '#common/types/wallet.ts'
import { fetchPieceMeta, originsNeedingMeta } from '#pieces/facts/meta.ts'
import type { WalletLook } from '../wallets.ts'
import type { AssetItem } from './item.ts'
import { ordinalItems } from './ordinals.ts'
import { NO_FACTS, type ReaderFacts, readFacts } from './reader-facts.ts'
import { sigilItems } from './sigils.ts'

interface Built {
  facts: ReaderFacts
  /** How often new names had arrived when the items were built. */
  labels: number
  wallets: WalletLook
  items: readonly AssetItem[]
}

// The items and the reader's answers for each list of pieces. The home screen and the assets page share them.
const built = new WeakMap<readonly Piece[], Built>()
const asked = new WeakMap<readonly Piece[], ReaderFacts>()
/** The lists about which the reader answered everything. The others are asked about again when a screen opens. */
const answered = new WeakSet<readonly Piece[]>()
let labelsSeen = 0

function itemsOf(pieces: readonly Piece[], facts: ReaderFacts, labels: number, wallets: WalletLook, sourceId?: string) {
  const last = built.get(pieces)
  if (last?.facts === facts && last.labels === labels && last.wallets === wallets) return last.items
  const items = ordinalItems(pieces, facts, wallets.nameOf, sourceId)
  built.set(pieces, { facts, labels, wallets, items })
  return items
}

/**
 * Returns the wallets' ordinals and Sigils as items to show. Updates them when more names, or the reader's answers,
 * arrive.
 */
export function useItems(
  pieces: readonly Piece[],
  sigils: readonly SigilAsset[],
  wallets: WalletLook,
  firstSourceId: string | undefined,
): { ordinals: readonly AssetItem[]; zevizo: readonly AssetItem[] } {
  const [facts, setFacts] = useState(() => asked.get(pieces) ?? NO_FACTS)
  const [labels, setLabels] = useState(labelsSeen)
  useEffect(() => {
    let isCurrent = true
    fetchPieceMeta(originsNeedingMeta(pieces), () => {
      labelsSeen++
      if (isCurrent) startTransition(() => setLabels(labelsSeen))
    })
    const known = asked.get(pieces)
    if (known) startTransition(() => setFacts(known))
    if (!answered.has(pieces)) {
      let found = known ?? NO_FACTS
      const tell = (news: Partial<ReaderFacts>) => {
        found = { ...found, ...news }
        if (isCurrent) startTransition(() => setFacts(found))
      }
      readFacts(pieces, tell).then((isWhole) => {
        asked.set(pieces, found)
        if (isWhole) answered.add(pieces)
      })
    }
    return () => {
      isCurrent = false
    }
  }, [pieces])

  const ordinals = useMemo(
    () => itemsOf(pieces, facts, labels, wallets, firstSourceId),
    [pieces, facts, wallets, firstSourceId, labels],
  )
  const zevizo = useMemo(() => sigilItems(sigils, wallets.nameOf), [sigils, wallets])
  return { ordinals, zevizo }
}
