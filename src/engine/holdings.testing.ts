// Small holdings for the engine's tests.
import type { Coin, Piece } from '#common/types/wallet.ts'
import type { Lists } from './holdings/lists.ts'
import { write } from './holdings/write.ts'
import { MasterWallet } from './master-wallet.ts'
import type { BookStore, StoredBook } from './records.ts'

/** The phrase of the published test vectors. */
export const PHRASE = 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about'

/** A wallet with one phrase, and the id of that phrase's source. */
export async function phraseWallet(phrase = PHRASE): Promise<{ wallet: MasterWallet; id: string }> {
  const wallet = new MasterWallet(null)
  const { source } = await wallet.createNativeWallet('Quenrix', phrase)
  return { wallet, id: source.id }
}

export const txid = (n: number): string => n.toString(16).padStart(64, '0')

export const coin = (n: number, part: Partial<Coin> = {}): Coin => ({
  txid: txid(n),
  vout: 0,
  satoshis: 1_000,
  address: `address ${n}`,
  path: 'm/0/0',
  sourceId: 'a',
  standard: true,
  ...part,
})

export const piece = (n: number, part: Partial<Piece> = {}): Piece => ({
  outpoint: `${txid(n)}_0`,
  txid: txid(n),
  vout: 0,
  satoshis: 1,
  address: 'address',
  sourceId: 'a',
  origin: `${txid(n)}_0`,
  contentType: 'image/png',
  size: 1,
  name: null,
  description: null,
  collectionId: null,
  collectionName: null,
  mintNumber: null,
  rank: null,
  attributes: [],
  map: null,
  contentUrl: '',
  contentUrls: [],
  ...part,
})

/** Keeps address books in memory, in place of the reader. Give all devices of a person the same `store`. */
export function sharedBooks() {
  const books = new Map<string, StoredBook>()
  const puts: string[] = []
  const store: BookStore = {
    get: async (name) => books.get(name) ?? null,
    put: async (name, sealed, prev) => {
      const now = books.get(name)
      if (now && now.ver !== prev) return { conflict: now }
      const ver = String(Number(now?.ver ?? 0) + 1)
      books.set(name, { sealed, ver })
      puts.push(name)
      return { ver }
    },
    drop: async (name) => void books.delete(name),
  }
  return { store, puts }
}

/** Returns a function that gives the same random numbers for the same seed. Called with 5, it returns 0 to 4. */
export function chance(seed: number) {
  let state = seed >>> 0
  return (below: number): number => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0
    return Math.floor((state / 2 ** 32) * below)
  }
}

/** Replaces some of the wallet's lists, like a read of the chain. */
export const hold = (wallet: MasterWallet, lists: Partial<Lists>): void => write(wallet, lists)
