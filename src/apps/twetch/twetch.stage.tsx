// The Zevizo app, the window that links an account, and the layer about Twetch's site. In the Zevizo app,
// ?at=piece|explore|collection|token|accounts opens another page.
import type { ComponentProps } from 'react'
import { now, unixNow } from '#common/clock.ts'
import type { TwetchWallet } from '#common/types/facade-twetch.ts'
import type { MarketCollection, MarketToken } from '#common/types/twetch-market.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import type { FacadeAnswers } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleSigil, sampleState, YOURS_ID } from '../../../test/samples.ts'
import { TwetchLayer } from './layer/twetch-layer.tsx'
import LinkApp from './link/link-app.tsx'
import Zevizo from './zevizo.tsx'

/**
 * The SVG holds `#` and quotes, so it is percent-encoded: a bare `#` would start the address's
 * fragment and cut the picture off. Hues above 360 are fine, as CSS wraps them: number 640 gives
 * 26240, which is drawn as 320.
 */
const drawn = (hue: number) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 12 12"><path fill="hsl(${hue} 45% 32%)" d="M0 0h12v12H0z"/><path fill="hsl(${hue + 40} 70% 66%)" d="M3 2h6v1h1v6H9v1H3V9H2V3h1z"/><path fill="#171021" d="M4 5h1v2H4zM7 5h1v2H7z"/></svg>`)}`
/**
 * Makes an id of 64 characters. The digit has to be a single hex character, or the length is
 * wrong.
 */
const idOf = (digit: string) => digit.repeat(64)

/**
 * Derives the txid from number and collection, so that the pieces differ: number 7 of Lantern
 * Keepers gives 7 * 7919 + 15 = 55448, so `d898` after sixty 3s. A piece without a number counts
 * as 0 there. With `name` null, `sigilName` builds "Lantern Keepers #7" from the other fields.
 * `change` is spread last, so it overrides everything above it.
 */
const held = (number: number | null, collectionName: string, change: Partial<SigilAsset> = {}) =>
  sampleSigil({
    txid: ((number ?? 0) * 7919 + collectionName.length).toString(16).padStart(64, '3'),
    number,
    name: null,
    collectionName,
    imageUrls: [drawn((number ?? 5) * 41)],
    marketCollection: idOf(collectionName === 'Tide Owls' ? 'e' : 'c'),
    attributes: [
      { name: 'Lantern', value: 'Lit' },
      { name: 'Coat', value: 'Moss' },
    ],
    ...change,
  })
/**
 * Three groups of 5, 2 and 1 pieces, which is also the order that `groupSigils` gives them.
 * `STAGE.ways` presses #19, so that number has to stay. The last piece has no number and shows the
 * name without one.
 */
const SIGILS = [
  ...[7, 19, 88, 212, 640].map((number) => held(number, 'Lantern Keepers', { path: 'm/0/1' })),
  ...[3, 12].map((number) => held(number, 'Tide Owls', { version: 2, issuer: 'Tide House' })),
  held(null, 'First Light', { sourceId: YOURS_ID }),
]

/**
 * Uses the same `idOf` digits as `held`, which is how held pieces are matched to a listed
 * collection. The volume grows with the size, so "Most traded" keeps the order of `ANSWERS`. A
 * null floor sorts last under "Lowest floor".
 */
const collection = (digit: string, name: string, circulating: number, floorSats: number | null): MarketCollection => ({
  id: idOf(digit),
  lock: digit.repeat(40),
  name,
  circulating,
  total: circulating,
  owners: circulating >> 2,
  description: 'They keep the lamps of the old harbour.',
  picture: null,
  pictureFallback: null,
  banner: null,
  pictureUrls: [drawn(circulating)],
  fallbackUrls: [],
  bannerUrls: [],
  floorSats,
  listings: 14,
  sales: 208,
  volumeSats: circulating * 1e6,
  hidden: false,
})
/**
 * The picture's hue is computed as in `held`, so a held piece and the token with its number look
 * alike. Every third token is rare. The trait counts reach both roundings of `traitShare`: of 1000
 * pieces, 25 are "2.5%" and 3 are "0.30%".
 */
const token = (number: number): MarketToken => ({
  number,
  name: `Lantern Keeper #${number}`,
  picture: null,
  pictureUrls: [drawn(number * 41)],
  model: null,
  modelUrls: [],
  outpoint: `${idOf('d')}_${number}`,
  rank: number * 3,
  rarity: number % 3 ? 'Common' : 'Rare',
  attributes: [
    { name: 'Lantern', value: 'Lit', count: 25 },
    { name: 'Coat', value: 'Sea glass', count: 3 },
  ],
})

/**
 * An account that is not linked, unless `change` says otherwise.
 */
const account = (change: Partial<TwetchWallet>): TwetchWallet => ({
  sourceId: MAIN_ID,
  label: 'Old Twetch phrase',
  accountAddress: IDENTITY.address,
  looksLikeTwetch: true,
  nftAddress: '1DhquSu6ky8QQnf88b1d3tRYeUkMLASZg9',
  twetch: null,
  iconUrls: [drawn(200)],
  ...change,
})
/**
 * Keyed by the first argument of `twetchMarket`. The other arguments are ignored, so each
 * collection lists the same twelve tokens, and each token has the same owner. User 13 also has an
 * answer in `STAGE`.
 */
const ANSWERS: Record<string, unknown> = {
  collections: [
    collection('c', 'Lantern Keepers', 1000, 1_250_000),
    collection('e', 'Tide Owls', 640, null),
    collection('f', 'The Very Long Winter of the Northern Lighthouse', 64, 90_000_000),
  ],
  tokens: { tokens: Array.from({ length: 12 }, (_, at) => token(at + 1)), next: '12' },
  token: { owner: { id: 13, name: 'Mira' }, ownerAddress: null, outpoint: `${idOf('d')}:1`, priceSats: 1_500_000 },
  nftAddress: { address: IDENTITY.address, derived: true },
}

const state = sampleState({ sigils: SIGILS })
/**
 * With `?state=empty`, the wallet starts without Sigils and Twetch accounts, while the market
 * still answers.
 */
const isEmpty = new URLSearchParams(location.search).get('state') === 'empty'
const facade: FacadeAnswers = {
  wallet: {
    state: isEmpty ? { ...state, sigils: [] } : state,
    refresh: state,
    receiveAddress: { address: IDENTITY.address, path: 'm', sourceId: MAIN_ID },
    twetchMarket: ((kind: string) => ANSWERS[kind]) as never,
    twetchWallets: isEmpty
      ? []
      : [
          account({ twetch: { userId: 4242, name: 'Ada', nftPath: 'm/0/1', confirmedAt: now() - 300_000 } }),
          account({ sourceId: YOURS_ID, label: 'From the drawer' }),
          account({ sourceId: 'other', label: 'Garden money', looksLikeTwetch: false }),
        ],
    testCoins: { satoshis: 0, coins: [] },
  },
}
/**
 * The same user as the linked account in `facade`. The time is nine days in seconds before now, so
 * its age does not depend on the day the stage is opened.
 */
const links = { links: [{ user: 4242, name: 'Ada', t: unixNow() - 86_400 * 9 }] }
/**
 * Shared by the three exports, which each add their own `app`. The words in `ways` have to match
 * what the screens show, such as the tab "Explore" or the collection's name: if a label changes,
 * change it here too.
 */
const STAGE: Omit<ComponentProps<typeof AppStage>, 'app'> = {
  facade,
  answers: {
    [`/api/twetch/links/${IDENTITY.address}`]: links,
    '/api/twetch/key/13': { account: IDENTITY.address, name: 'Mira' },
  },
  ways: {
    piece: ['#19'],
    explore: ['Explore'],
    collection: ['Explore', 'Lantern Keepers'],
    token: ['Explore', 'Lantern Keepers', '#3'],
    accounts: ['Twetch'],
  },
}

export const ZevizoApp = () => <AppStage {...STAGE} app={() => <Zevizo />} />

const PETS = { id: 'pet-game', name: 'Pets', glyph: '', note: '', group: 'app', twetchFirst: 'Link it once.' } as const
/**
 * `at.place` has to equal the id in `PETS`, since that is how the two are connected.
 */
const asked = { at: { place: 'pet-game' }, apps: () => [PETS], close: () => {}, openApp: () => true }
export const LinkTwetch = () => <AppStage {...STAGE} app={() => <LinkApp {...asked} />} />

const noop = () => {}
/**
 * Names under `.invalid` are reserved and never resolve, so nothing can be loaded from this
 * address. Its last part is the first collection's name in address form.
 */
const page = `https://twetch-site.invalid/market/lantern-keepers`
export const LayerOnTwetch = () => (
  <AppStage {...STAGE} app={() => <TwetchLayer halls url={page} onClose={noop} onBack={noop} />} />
)
