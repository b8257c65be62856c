// The Library of somebody who holds a little of everything: ?at=piece|folder|folders|adding|sound opens another page.
import { later } from '#common/clock.ts'
import type { InscriptionMap, Piece } from '#common/types/wallet.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import { MAIN_ID, samplePiece, sampleState, YOURS_ID } from '../../../test/samples.ts'
import { makeFolder, putInFolder } from './data/folders.ts'
import Library from './library.tsx'

/**
 * Counts the pieces made so far; piece() derives each transaction id and wallet from it, so the
 * order of PIECES decides both.
 */
let made = 0
const land = (name: string) => `/land/${name}.jpg`

/**
 * Makes a sample piece with an id of its own: the tenth piece gets 63 zeros and then 'a'. Every
 * fourth piece belongs to the second wallet, so there is more than one wallet to choose from. The
 * fields in change come last and override the rest, which is how the owl gets its mint number and
 * attributes.
 */
function piece(name: string, contentType: string, map: InscriptionMap, url = '', change: Partial<Piece> = {}): Piece {
  made += 1
  const txid = made.toString(16).padStart(64, '0')
  const plain = { collectionId: null, collectionName: null, mintNumber: null, attributes: [], description: null }
  const urls = url ? [url] : []
  return samplePiece({
    ...plain,
    txid,
    name,
    contentType,
    map: { name, ...map },
    contentUrl: url,
    contentUrls: urls,
    origin: `${txid}_0`,
    sourceId: made % 4 ? MAIN_ID : YOURS_ID,
    ...change,
  })
}

const PICTURE = { p: 'quenrix-image', collectionId: 'quenrix-images-v1', tags: 'night, north' }
/**
 * The order matters below: the first four go into the folder Sea, and the one at index 6, the
 * deed, is called a duplicate.
 */
const PIECES = [
  piece('Harbour light, north', 'image/jpeg', PICTURE, land('ice-field')),
  piece('Late Sun, side A', 'audio/mpeg', { p: 'quenrix-audio', artist: 'okta' }),
  piece('Tide Owl #212', 'image/png', { collectionId: 'owls', collection: 'Tide Owls' }, '/brand/caps-icon.png', {
    mintNumber: 212,
    attributes: [{ name: 'Hat', value: 'Wizard' }],
  }),
  piece('Kelp walk', 'video/mp4', { p: 'quenrix-video' }),
  piece('Lease of the lower field', 'text/plain', { p: 'morvik-file' }),
  piece('Storm, playable', 'text/html', { p: 'morvik-file' }),
  piece('Deed of land · 4.12', 'image/jpeg', { p: 'morvik-deed', parcel: '4.12' }, land('grassland')),
  piece('Where the path forks', 'image/jpeg', PICTURE, land('steppe')),
  piece('Tea timer', 'text/html', { type: 'tod' }),
  ...['taiga', 'savanna', 'dune-sea', 'bog', 'seabed', 'tundra'].map((name) =>
    piece(`Ice, leaving ${name}`, 'image/jpeg', PICTURE, land(name)),
  ),
]
/**
 * Keeps the rest of the sample state and replaces only the pieces.
 */
const state = { ...sampleState(), ordinals: PIECES }

/** Makes some folders a moment after the Library has opened. */
const arrange = () =>
  later(600, () => {
    // The id that makeFolder returns is needed twice, as the parent of Winter and as the place for
    // the first four pieces, so Sea has to be made first.
    const sea = makeFolder('Sea')
    makeFolder('Winter', sea)
    makeFolder('House papers')
    putInFolder(
      PIECES.slice(0, 4).map(({ outpoint }) => outpoint),
      sea,
    )
  })

/**
 * Opens the Library with prepared answers in place of the index and the wallet. The held memes
 * give one edition, 12 of 500, which is not among the wallet's pieces. The verdict is filed under
 * the deed's outpoint, and since 'duplicate' is one of the verdicts that isProblem counts as fake,
 * the deed shows how such a piece looks.
 */
export function LibraryApp() {
  return (
    <AppStage
      answers={{
        '/api/memes/held/18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk': {
          memes: [{ outpoint: `${'e'.repeat(64)}_0`, title: 'Cold wallet', kind: 'edition', edition: 12, supply: 500 }],
        },
        '/api/pieces/verdicts': {
          verdicts: { [PIECES[6]?.outpoint ?? '']: { verdict: 'duplicate', why: 'another card is the deed' } },
        },
      }}
      ways={{
        piece: ['Harbour light'],
        sound: ['Late Sun'],
        folder: ['Sea'],
        folders: ['Your folders'],
        adding: ['+ Add'],
      }}
      facade={{ wallet: { state, varnokKept: undefined } }}
      app={() => {
        // This only starts the timer, so the Library is first drawn without these folders and then
        // has to take them in while open.
        arrange()
        return <Library />
      }}
    />
  )
}
