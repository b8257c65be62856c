// Records as a real wallet holds them, for tests and stages: two wallets, their coins, pieces and tokens. The addresses
// are those of two public test phrases. Each call makes new records, which a test may change.
import { DEFAULT_SETTINGS } from '#common/settings.ts'
import type {
  Coin,
  KeyEntry,
  Piece,
  PublicSource,
  SigilAsset,
  SourceBalance,
  TokenHolding,
  WalletState,
} from '#common/types/wallet.ts'
import type { FacadeAnswers } from './fake-facade.ts'

/** 20 December 2026. */
const SAMPLE_TIME = Date.UTC(2026, 11, 20, 9, 30)

/** A wallet made in the app, and one that came from Yours. */
export const MAIN_ID = '5b1f0c9e-4a57-4c0e-9d5a-0a6f3f1c7d21'
export const YOURS_ID = 'c2a7e4d0-8b1d-4f36-a9b4-6e0d52f7b813'

/** The identity address and key of the first wallet. */
export const IDENTITY = {
  address: '18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk',
  pub: '023903003a2d658b0d1750cd32643d18d11e64202021d7b18273a2fa965b8393e2',
}
/** A seal that only its owner opens, for `varnokKept`. */
export const sealOf =
  (whose: () => string) =>
  async (what: string, value = ''): Promise<string> => {
    if (what === 'salt')
      return whose()
        .padEnd(64, '0')
        .replace(/[^0-9a-f]/g, '1')
    if (what === 'seal') return btoa(encodeURIComponent(`${whose()}|${value}`))
    const [owner, ...text] = decodeURIComponent(atob(value)).split('|')
    if (owner !== whose()) throw new Error('not yours')
    return text.join('|')
  }
/** What the chat asks of its wallet, for `fakeFacade({ wallet: CHAT_WALLET })`. */
export const CHAT_WALLET = {
  identityAddress: IDENTITY,
  signRecord: async (record) => ({ ...record, pub: IDENTITY.pub, sig: 's' }),
  varnokKept: '',
} satisfies FacadeAnswers['wallet']

const txid = (letters: string): string => letters.repeat(64 / letters.length)

const key = (sourceId: string, templateId: string, path: string, address: string): KeyEntry => ({
  address,
  path,
  templateId,
  sourceId,
})

const MAIN_KEYS = [
  key(MAIN_ID, 'identity', 'identity', IDENTITY.address),
  key(MAIN_ID, 'bip44-bsv', "m/44'/236'/0'/0/0", '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'),
  key(MAIN_ID, 'bip44-bsv', "m/44'/236'/0'/0/1", '1DhquSu6ky8QQnf88b1d3tRYeUkMLASZg9'),
]
const YOURS_KEYS = [
  key(YOURS_ID, 'identity', 'identity', '1AziT9pd9i685oLj7Ppt38nCzchRjrvaNo'),
  key(YOURS_ID, 'yours-pay', "m/44'/236'/0'/1/0", '13aHxaLaSQehdqCmxSxzyodHyw6CX8aLaT'),
  key(YOURS_ID, 'yours-ord', "m/44'/236'/1'/0/0", '1CW8LfhJtXtqc9vuend5p1PiAqxCYp4PdL'),
]

export const sampleSources = (): PublicSource[] => [
  {
    id: MAIN_ID,
    kind: 'mnemonic',
    role: 'native',
    origin: 'quenrix',
    label: 'Quenrix',
    createdAt: Date.UTC(2026, 2, 4),
    activeTemplates: ['bip44-bsv'],
    keys: structuredClone(MAIN_KEYS),
  },
  {
    id: YOURS_ID,
    kind: 'mnemonic',
    role: 'imported',
    origin: 'yours',
    label: 'Old Yours wallet',
    createdAt: Date.UTC(2026, 8, 17),
    activeTemplates: ['yours-pay', 'yours-ord'],
    keys: structuredClone(YOURS_KEYS),
  },
]

const coin = ({ address, path, sourceId }: KeyEntry, id: string, satoshis: number, more: Partial<Coin> = {}): Coin => ({
  txid: txid(id),
  vout: 0,
  satoshis,
  address,
  path,
  sourceId,
  standard: true,
  unconfirmed: false,
  ...more,
})

const [, mainFirst, mainSecond] = MAIN_KEYS as [KeyEntry, KeyEntry, KeyEntry]
const [, yoursPay, yoursOrd] = YOURS_KEYS as [KeyEntry, KeyEntry, KeyEntry]

/** 2.5 and 0.1 BSV, a small coin that waits for a block, and one that carries a piece. */
const sampleCoins = (): Coin[] => [
  coin(mainFirst, 'a1', 250_000_000),
  coin(mainSecond, 'b2', 1_500_000, { vout: 1, unconfirmed: true }),
  coin(yoursPay, 'c3', 10_000_000),
  coin(yoursOrd, 'd4', 1, { holds: 'ordinal', protected: true, protectedReason: 'Holds an ordinal' }),
]

/** A piece of a collection. `change` is for what the test is about. */
export function samplePiece(change: Partial<Piece> = {}): Piece {
  const id = change.txid ?? txid('d4')
  const vout = change.vout ?? 0
  const contentUrl = `https://content.invalid/${id}_${vout}`
  return {
    outpoint: `${id}_${vout}`,
    txid: id,
    vout,
    satoshis: 1,
    address: yoursOrd.address,
    sourceId: yoursOrd.sourceId,
    origin: `${id}_${vout}`,
    contentType: 'image/png',
    size: 48_213,
    name: 'Pixel Fox #12',
    description: 'One of a thousand foxes.',
    collectionId: `${txid('f0')}_0`,
    collectionName: 'Pixel Foxes',
    mintNumber: 12,
    rank: 87,
    attributes: [
      { name: 'Fur', value: 'Silver', rarity: 'rare' },
      { name: 'Eyes', value: 'Amber' },
    ],
    map: { app: 'foxes', type: 'ord', name: 'Pixel Fox #12' },
    contentUrl,
    contentUrls: [contentUrl],
    ...change,
  }
}

export function sampleSigil(change: Partial<SigilAsset> = {}): SigilAsset {
  const id = change.txid ?? txid('e5')
  return {
    outpoint: `${id}_0`,
    txid: id,
    vout: 0,
    satoshis: 1,
    address: mainFirst.address,
    sourceId: mainFirst.sourceId,
    height: 912_345,
    version: 1,
    transferable: true,
    name: 'Lantern #7',
    seriesName: 'Lantern',
    number: 7,
    series: 1,
    description: null,
    issuerPubKey: 'ab'.repeat(20),
    issuer: null,
    imageRef: null,
    imageUrl: null,
    imageUrls: [],
    modelUrl: null,
    modelUrls: [],
    attributes: [],
    ...change,
  }
}

export const sampleTokens = (): TokenHolding[] => [
  {
    id: `${txid('9c')}_0`,
    protocol: 'bsv-21',
    symbol: 'LEAF',
    amount: '1234500',
    decimals: 2,
    sourceId: MAIN_ID,
    address: IDENTITY.address,
  },
  {
    id: 'ORDI',
    protocol: 'bsv-20',
    symbol: 'ORDI',
    amount: '21',
    decimals: 0,
    sourceId: YOURS_ID,
    address: yoursOrd.address,
  },
]

const balance = (change: Pick<SourceBalance, 'sourceId' | 'label'> & Partial<SourceBalance>): SourceBalance => ({
  kind: 'mnemonic',
  confirmed: 0,
  unconfirmed: 0,
  spendable: 0,
  inAssets: 0,
  addressCount: 3,
  ordinalCount: 0,
  sigilCount: 0,
  unknownCount: 0,
  hasMore: false,
  mismatched: false,
  ...change,
})

/** Both wallets with all of the above. `change` is for what the test is about. */
export const sampleState = (change: Partial<WalletState> = {}): WalletState => ({
  sources: sampleSources(),
  utxos: sampleCoins(),
  ordinals: [samplePiece()],
  tokens: sampleTokens(),
  unknown: [],
  sigils: [sampleSigil()],
  collections: [],
  balances: [
    balance({
      sourceId: MAIN_ID,
      label: 'Quenrix',
      confirmed: 250_000_000,
      unconfirmed: 1_500_000,
      spendable: 251_500_000,
      sigilCount: 1,
    }),
    balance({
      sourceId: YOURS_ID,
      label: 'Old Yours wallet',
      confirmed: 10_000_001,
      spendable: 10_000_000,
      inAssets: 1,
      ordinalCount: 1,
    }),
  ],
  settings: { ...structuredClone(DEFAULT_SETTINGS), identitySourceId: MAIN_ID },
  totalSatoshis: 261_500_001,
  spendableSatoshis: 261_500_000,
  lastRefresh: SAMPLE_TIME,
  refreshWarning: null,
  shortfall: [],
  held: [],
  discovered: [],
  ...change,
})

/** A wallet that was just made: nothing in it, nothing read yet. */
export const newWalletState = (change: Partial<WalletState> = {}): WalletState =>
  sampleState({
    sources: sampleSources().slice(0, 1),
    utxos: [],
    ordinals: [],
    tokens: [],
    sigils: [],
    balances: [balance({ sourceId: MAIN_ID, label: 'Quenrix' })],
    totalSatoshis: 0,
    spendableSatoshis: 0,
    lastRefresh: 0,
    ...change,
  })

/** What the wallet answers to a payment of one coin. */
export const sampleSent = (paid: { txid: string; satoshisSent: number; rawTx?: string }) => ({
  fee: 1,
  rawTx: '',
  inputsUsed: 1,
  sourcesUsed: [],
  change: 0,
  changeOutputs: 1,
  changeSourceId: '',
  state: newWalletState(),
  ...paid,
})
