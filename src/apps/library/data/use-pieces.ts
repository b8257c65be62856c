// Reads what the Library lists: the wallet's pieces, and the memes that the index knows. Reads the pieces again when
// the wallet changes, and the memes when the identity changes.
import { startTransition, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { count, flag, listOf, maybe, or, orNull, record, text, words } from '#common/shape.ts'
import type { Piece, WalletState } from '#common/types/wallet.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import { isRecent, madePieces } from '#pieces/media/made.ts'
import { fetchMissingMediaMeta, mediaContentUrls } from '#pieces/media/media-items.ts'
import { askReader } from '#reader/answer.ts'
import { buildLibraryItems, type LibraryItem } from './items.ts'

/** How long to wait after an action before asking the wallet again what it holds. */
const LOOK_AGAIN_MS = 6_000
/** How many more pieces of a big collection are loaded with each press. */
export const PAGE_OF_COLLECTION = 2_000

const Memes = record({
  memes: listOf(
    record({
      outpoint: words,
      title: orNull(text),
      image: or(text, ''),
      kind: orNull(text),
      edition: maybe(count),
      supply: maybe(count),
      valid: maybe(flag),
    }),
  ),
})

/** Reads the memes that an address holds, according to the index. */
async function readMemes(address: string): Promise<LibraryItem[]> {
  const { memes } = await askReader(`/api/memes/held/${encodeURIComponent(address)}`, Memes)
  return memes.map(({ outpoint, title, image, kind, edition, supply, valid }) => {
    const key = outpointKey(outpoint)
    return {
      key,
      origin: key,
      folder: 'memes',
      name: title || '(untitled)',
      contentType: 'image/png',
      size: null,
      tags: [],
      collection: 'Skorvy Library',
      fields: { p: 'skorvy-library' },
      cover: null,
      indexOnly: true,
      urls: () => mediaContentUrls(image),
      ...(kind === 'edition' && {
        extra: {
          filed: true,
          ...(edition !== undefined && { edition }),
          ...(supply !== undefined && { of: supply }),
          ...(valid !== undefined && { valid }),
        },
      }),
    }
  })
}

export function usePieces() {
  const [state, setState] = useState<WalletState | null>(null)
  const [address, setAddress] = useState('')
  const [error, setError] = useState<string | null>(null)
  const [labels, setLabels] = useState(0)
  const [memes, setMemes] = useState<readonly LibraryItem[]>([])
  const [more, setMore] = useState<readonly Piece[]>([])
  const made = useSyncExternalStore(madePieces.subscribe, madePieces.all)
  const isOpen = useRef(false)
  const stopWaiting = useRef(() => {})

  const take = (next: WalletState) => {
    if (isOpen.current) startTransition(() => setState(next))
  }
  const read = async () => {
    setError(null)
    try {
      take(await window.quenrix.wallet.state())
    } catch (failure) {
      if (isOpen.current) setError(`The wallet could not be read: ${messageOf(failure)}`)
    }
    const known = await window.quenrix.wallet.identityAddress().catch(() => null)
    if (known && isOpen.current) setAddress(known.address)
  }
  const readSoon = () => {
    stopWaiting.current()
    stopWaiting.current = later(LOOK_AGAIN_MS, () => void read())
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when it opens.
  useEffect(() => {
    isOpen.current = true
    void read()
    const stops = [listen('quenrix:wallet-changed', take), listen('quenrix:signer', () => void read())]
    return () => {
      isOpen.current = false
      stopWaiting.current()
      for (const stop of stops) stop()
    }
  }, [])

  useEffect(() => {
    if (!state) return
    const listed = new Set(state.ordinals.map(({ outpoint }) => outpointKey(outpoint)))
    if (madePieces.all().some(({ key }) => listed.has(key))) madePieces.drop(({ key }) => listed.has(key))
    let isWanted = true
    void fetchMissingMediaMeta(state, () => isWanted && startTransition(() => setLabels((last) => last + 1)))
    return () => {
      isWanted = false
    }
  }, [state])

  // Reads the loaded pieces of big collections again, because some may have been sold or sent.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the wallet has changed.
  useEffect(() => {
    if (more.length === 0) return
    let isWanted = true
    const counts = new Map<string, number>()
    for (const key of more.map(keyOfCollection)) counts.set(key, (counts.get(key) ?? 0) + 1)
    const pages = [...counts].flatMap(([collection, count]) =>
      Array.from({ length: Math.ceil(count / PAGE_OF_COLLECTION) }, (_, at) =>
        window.quenrix.wallet.ordinalsPage(collection, at * PAGE_OF_COLLECTION, PAGE_OF_COLLECTION),
      ),
    )
    Promise.all(pages).then(
      (read) => isWanted && setMore(read.flat()),
      () => {},
    )
    return () => {
      isWanted = false
    }
  }, [state])

  useEffect(() => {
    if (!address) return
    let isWanted = true
    // If there is no answer, the Library shows no memes of the index.
    readMemes(address).then(
      (found) => isWanted && setMemes(found),
      () => {},
    )
    return () => {
      isWanted = false
      // The next identity does not hold these.
      setMemes([])
    }
  }, [address])

  // biome-ignore lint/correctness/useExhaustiveDependencies: new labels change what is built.
  const items = useMemo(
    () =>
      state
        ? buildLibraryItems({
            pieces: [...state.ordinals, ...more],
            wallets: state.sources,
            memes,
            made: made.filter(isRecent),
          })
        : [],
    [state, more, memes, made, labels],
  )

  /** How many pieces of a big collection are not loaded yet. */
  const leftOf = (collection: string): number => {
    const loaded = more.filter((piece) => keyOfCollection(piece) === collection).length
    return Math.max(0, (state?.ordinalsMore?.[collection] ?? 0) - loaded)
  }
  const loadMore = async (collection: string) => {
    const loaded = more.filter((piece) => keyOfCollection(piece) === collection).length
    const page = await window.quenrix.wallet.ordinalsPage(collection, loaded, PAGE_OF_COLLECTION)
    if (isOpen.current) setMore((before) => [...before, ...page])
  }
  return { state, address, error, items, take, read, readSoon, leftOf, loadMore }
}

/** The key of a piece's collection in the wallet's `ordinalsMore`. */
export const keyOfCollection = ({ collectionId, collectionName }: Piece): string =>
  collectionId || collectionName || 'Unnamed'
