// Mint in its states: ?at=piece|create|one|mine opens another page.
import type { ComponentProps } from 'react'
import { AppStage } from '../../../test/app-stage.tsx'
import { IDENTITY } from '../../../test/samples.ts'
import Mint from './mint.tsx'

/**
 * The SVG has to be encoded, since a bare "#" in its colours would end the data URL there.
 */
const OWL = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" shape-rendering="crispEdges"><path fill="#1c2a4f" d="M0 0h24v24H0z"/><path fill="#c8607a" d="M4 4h3v2h10V4h3v18H4z"/><path fill="#f4eee0" d="M6 9h5v5H6zM13 9h5v5h-5z"/><path fill="#17111f" d="M8 11h2v2H8zM14 11h2v2h-2z"/><path fill="#d9962e" d="M11 13h2v3h-2z"/></svg>',
)}`
/**
 * Weights rise with the position: the four skies get 10, 11, 12 and 13.
 */
const layer = (name: string, ...variants: string[]) => ({
  name,
  variants: variants.map((variant, at) => ({ name: variant, weight: 10 + at })),
})
/**
 * The two cuts add up to 20,000,000 satoshis, of which the house has a tenth, as splitOf would
 * share it.
 */
const OWLS = {
  id: 'owls',
  name: 'Tide Owls',
  status: 'live',
  supply: 1000,
  minted: 642,
  featured: true,
  description: 'A thousand owls that came in with the tide and stayed for the lamps.',
  creator: IDENTITY.address,
  houseCutSats: 2e6,
  creatorCutSats: 18e6,
  houseAddress: '1x',
  royaltyBps: 500,
  width: 24,
  height: 24,
  mode: 'both',
  layers: [
    layer('Sky', 'Night', 'Dusk', 'Day', 'Storm'),
    layer('Feathers', 'Rose', 'Ash', 'Moss'),
    layer('Eyes', 'Sly', 'Wide'),
    layer('Hat', 'Pointed-hat', 'None'),
  ],
}
/**
 * The index varies the numbers: 0, 1,000 and 24 pieces are minted, so the middle one is sold out
 * at a supply of 1,000. The maker's cut is 0, 900,000 and 1,800,000 satoshis.
 */
const OTHERS = ['Lantern Moths', 'Harbour Cats', 'Small Storms'].map((name, at) => ({
  ...OWLS,
  id: name,
  name,
  featured: false,
  minted: at === 1 ? 1000 : 12 * at,
  creatorCutSats: 9e5 * at,
}))

/**
 * Only the owls have an answer for their own page. Its five pieces count down from 642, the number
 * minted, to 638. The words in `ways` are the name of that collection and three tab labels in
 * mint.tsx, so they have to change together.
 */
const STAGE: ComponentProps<typeof AppStage> = {
  picture: OWL,
  answers: {
    '/api/collections': { collections: [OWLS, ...OTHERS] },
    '/api/collections/owls': {
      collection: OWLS,
      pieces: Array.from({ length: 5 }, (_, at) => ({
        txid: String(at).repeat(64),
        number: 642 - at,
        traits: [['Sky', 'Night']],
      })),
    },
  },
  empty: { '/api/collections': { collections: [] } },
  ways: { piece: ['Tide Owls'], create: ['Create'], one: ['One of a kind'], mine: ['Mine'] },
  app: () => <Mint />,
}

export const MintApp = () => <AppStage {...STAGE} />
