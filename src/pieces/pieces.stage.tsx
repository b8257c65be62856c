// Every kind of collectible in its viewer: ?name= shows another sample, such as
// ?show=PieceCard&name=Harbour%20light,%20north
import { useState } from 'react'
import { toBase64, utf8 } from '#common/bytes.ts'
import type { Attribute } from '#common/types/wallet.ts'
import { AppFrame, AppTop, Page } from '#ui/frame/app-frame.tsx'
import { SAMPLE_PIECES, type SamplePiece, STRANGE_PIECES } from '../../network/sample-pieces.ts'
import { fakeFacade } from '../../test/fake-facade.ts'
import type { CardFace } from './cards/face.ts'
import { CollectibleCard3D } from './models/collectible-card-3d.tsx'
import type { Tint } from './tint/egg.ts'
import { ArtThumb } from './viewers/art-thumb.tsx'
import { LiveHtmlCard } from './viewers/live-html-card.tsx'
import { ModelStage } from './viewers/model-stage.tsx'

// Runs when the module loads, before any sample is drawn, because viewers read pictures through
// `window.quenrix.assets`.
fakeFacade({
  assets: {
    // The samples are data addresses already, which hold their whole content, so nothing has to be
    // fetched.
    imageData: (url) => url,
    modelData: (url) => url,
    resolveImage: () => ({ url: null, contentType: null, hops: 0, kind: 'unknown' }),
  },
})

/**
 * Read once, when the module loads. `glow` and `holo` count by their mere presence, so `&holo` is
 * enough, and `&holo=false` also turns it on.
 */
const wanted = new URLSearchParams(location.search)
/**
 * Spaces are taken out of the type, so that "text/html; charset=utf-8" becomes
 * "text/html;charset=utf-8" in the address. Text is turned into UTF-8 bytes first, as base64
 * encodes bytes.
 */
const dataUrl = ({ contentType, body }: SamplePiece) =>
  `data:${contentType.replaceAll(' ', '')};base64,${toBase64(typeof body === 'string' ? utf8(body) : body)}`
const ALL = [...SAMPLE_PIECES, ...STRANGE_PIECES]
/**
 * The name in the address wins over the default of the viewer. An empty `?name=` does not fall
 * back to the default, because `??` replaces only null. If two samples share a name, the first in
 * `ALL` is shown.
 */
const pick = (name: string): SamplePiece => {
  const piece = ALL.find(({ map }) => map.name === (wanted.get('name') ?? name))
  if (!piece) throw new Error(`No sample is called "${wanted.get('name')}".`)
  return piece
}

/**
 * Only some traits have a rarity, so that the card is seen with both sorts.
 */
const TRAITS: Attribute[] = [
  { name: 'Sky', value: 'Night' },
  { name: 'Feathers', value: 'Rust' },
  { name: 'Eyes', value: 'Moonlit', rarity: '4%' },
  { name: 'Hat', value: 'Pointed hat', rarity: '6%' },
  { name: 'Thing', value: 'Nothing' },
]
/**
 * `more` comes last, so it replaces what is derived from the piece. For example, an SVG makes
 * `artifact` true, but `PieceCoin` sets it back to false.
 */
const faceOf = (piece: SamplePiece, more: Partial<CardFace> = {}): CardFace => ({
  imageUrl: dataUrl(piece),
  name: piece.map.name,
  collection: 'Tide Owls',
  subtitle: '#212',
  caption: 'Rank 38',
  attributes: TRAITS,
  artifact: piece.contentType.includes('svg'),
  coin: false,
  holo: false,
  html: false,
  ...more,
})

/**
 * Puts the viewer into the frame of the app, with the name of the sample below it.
 */
const Shown = ({ piece, children }: { piece: SamplePiece; children: React.ReactNode }) => (
  <AppFrame>
    <AppTop title="Assets" />
    <Page>
      {children}
      <h2 style={{ textAlign: 'center' }}>{piece.map.name}</h2>
    </Page>
  </AppFrame>
)

export function PieceCard() {
  const piece = pick('Tide Owl #212')
  return (
    <Shown piece={piece}>
      <CollectibleCard3D face={faceOf(piece, { html: piece.contentType.includes('html'), holo: wanted.has('holo') })} />
    </Shown>
  )
}

export function PieceCoin() {
  const piece = pick('User number #212')
  return (
    <Shown piece={piece}>
      <CollectibleCard3D face={faceOf(piece, { coin: true, artifact: false })} />
    </Shown>
  )
}

/**
 * The page comes from a data address, and `onRun` does nothing, so this shows the card without any
 * effect on the app around it.
 */
export function PiecePage() {
  const piece = pick('Orbits #7')
  return (
    <Shown piece={piece}>
      <LiveHtmlCard url={dataUrl(piece)} name={piece.map.name} subtitle="Orbits" onRun={() => {}} />
    </Shown>
  )
}

export function PieceModel() {
  const piece = pick('Cut stone')
  // The same pink that `eggTintOf` gives. Without `glow` in the address, the tint is null.
  const glow: Tint | null = wanted.has('glow') ? [216, 21, 255] : null
  return (
    <Shown piece={piece}>
      <ModelStage urls={[dataUrl(piece)]} name={piece.map.name} glow={glow} fallback={<p>No model here.</p>} />
    </Shown>
  )
}

export function PieceThumbs() {
  // The count imitates a list that is answered again. Each click renders all thumbnails anew and
  // hands each a new `urls` array with the same address, which shows whether they stay still. The
  // names serve as keys, so they have to differ for a thumbnail to keep its state.
  const [count, setCount] = useState(0)
  return (
    <AppFrame>
      <AppTop title="Assets" />
      <Page>
        <button type="button" onClick={() => setCount(count + 1)}>
          The list answers: {count}
        </button>
        <div style={{ display: 'grid', gridTemplateColumns: 'repeat(3, 1fr)', gap: 10 }}>
          {ALL.map((piece) => (
            <span key={piece.map.name} style={{ display: 'grid', gap: 6, alignContent: 'start' }}>
              <ArtThumb
                urls={[dataUrl(piece)]}
                reference={piece.map.name}
                contentType={piece.contentType}
                alt={piece.map.name}
                colour="var(--copper)"
              />
              <small>{piece.map.name}</small>
            </span>
          ))}
        </div>
      </Page>
    </AppFrame>
  )
}
