/*
 * Shows one collection and lets people mint from it, or lets its maker publish it, delete it or
 * take it down. The page holds a seed: the frame draws the piece for that seed, and the foot
 * offers to mint it or a random one. A press goes through a second look at the price before the
 * mint runs. After a mint the new piece takes over the frame, and the seed is withheld from the
 * foot until the user rolls again. Minting, publishing and removing share one `useWork`, whose
 * `busy` turns off the buttons that start them.
 */
import { useState } from 'react'
import { pause } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { alreadyPaid } from '#people/paying/pay-once.ts'
import { chanceOf, rollTraits } from '#pieces/trait-roll.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Price, usePriceText } from '#ui/money/price.tsx'
import { PriceTag } from '#ui/money/price-tag.tsx'
import { useSecondLook } from '#ui/money/second-look.tsx'
import { Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useIdentity } from '#ui/people/use-people.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { ProgressBar, Spinner } from '#ui/spinner.tsx'
import { type Read, useRead } from '#ui/use-read.ts'
import { type News, useWork } from '#ui/use-work.ts'
import styles from '../mint.module.css'
import { Picture } from './browse.tsx'
import {
  type Collection,
  type CollectionPage,
  isMinting,
  newSeed,
  pieceUrl,
  previewUrl,
  priceOf,
  publish,
  readCollection,
  takeDown,
} from './collection.ts'
import { type MintAnswer, mintPiece } from './minting.ts'

interface CollectionViewProps {
  id: string
  /** Tells the user how a mint went, even if they have left this page. */
  tell: (news: News | null) => void
  onBack: () => void
}

/**
 * `Shown` is rendered only once the data is there, so its state and hooks can rely on a complete
 * collection. The other states are left to `ReadView`, whose child draws nothing because that case
 * is handled above.
 */
export function CollectionView({ id, tell, onBack }: CollectionViewProps) {
  const read = useRead(id, readCollection)
  return (
    <>
      <AppTop title={read.data?.collection.name ?? 'Collection'} onBack={onBack} back="Collections" />
      {read.state === 'there' ? (
        <Shown {...read.data} read={read} tell={tell} onBack={onBack} />
      ) : (
        <Page>
          <ReadView read={read} loading="Opening…" empty="This collection is gone.">
            {() => null}
          </ReadView>
        </Page>
      )}
    </>
  )
}

interface ShownProps extends CollectionPage, Pick<CollectionViewProps, 'tell' | 'onBack'> {
  read: Read<CollectionPage>
}

function Shown({ collection, pieces, read, tell, onBack }: ShownProps) {
  // `royaltyBps` is divided by 100 for display: 250 reads as 2.5%.
  const { id, name, description, minted, supply, royaltyBps, layers, status, creator } = collection
  // `newSeed` is passed without calling it, so React makes a seed for the first render only.
  const [seed, setSeed] = useState(newSeed)
  /** The seed that is being minted ("" for a random piece), and what its button says in the meantime. */
  const [minting, setMinting] = useState<{ seed: string; step: string } | null>(null)
  /** The piece that was just minted. It stays in the frame until the user looks at others. */
  const [won, setWon] = useState<MintAnswer>(null)
  const [asking, setAsking] = useState(false)
  const work = useWork(tell)
  // Clears the won piece as well, because `Press` prefers `won` to the seed and would go on
  // showing it.
  const roll = () => {
    setWon(null)
    setSeed(newSeed())
  }
  // Decides only whether the maker's buttons appear. The requests behind them are signed by the
  // wallet in `postSigned`.
  const isOwn = useIdentity() === creator

  // `wanted` is the seed to mint, or "" for a random piece. If `mintPiece` throws, the `finally`
  // block still runs, but the pause is skipped, so the user can try again without that wait.
  const mint = (wanted: string) =>
    work.run(async () => {
      // `mintPiece` gets this function to report its progress. Each step replaces the text on the
      // button whose seed is `wanted`.
      const say = (step: string) => setMinting({ seed: wanted, step })
      say('Minting…')
      try {
        const answer = await mintPiece(collection, wanted, say)
        // The answer can be null. The frame then stays with the seed's piece, and `mintedText`
        // falls back to a sentence without number or traits.
        setWon(answer)
        tell({ tone: 'good', text: mintedText(answer) })
      } finally {
        // Ends the progress text before the pause. During the pause `work.busy` is still true
        // while `minting` is null, so the mint buttons show their usual text but are disabled.
        setMinting(null)
        // Reads again after a failure too, so that the count and the list of late pieces are fresh
        // in both cases.
        read.again()
      }
      // Wait before the mint button works again. Otherwise, an impatient second press would pay for another piece.
      await pause(LOOK_MS)
    })
  // The dialog closes first, then the request runs. `onBack` comes after the `await`, so if the
  // request fails the user stays on this page.
  const remove = () => {
    setAsking(false)
    work.run(async () => {
      await takeDown(id)
      onBack()
    })
  }
  // `minted` decides between two outcomes of the same request: with no pieces the collection is
  // deleted, with one or more it is only taken down. The question, its explanation and the buttons
  // all follow this test and must stay in step.
  const question = minted > 0 ? `Take "${name}" down?` : `Delete "${name}"?`
  const consequence =
    minted > 0
      ? `Its ${groupDigits(minted)} pieces stay in their owners' wallets; it stops minting and leaves Mint and the Market.`
      : 'Nothing has been minted from it.'
  return (
    <>
      <Page label={name}>
        <div className={styles.middle}>
          <Press collection={collection} seed={seed} won={won} roll={roll} still={minting !== null} />
          <div>
            <h2 className={styles.name}>{name}</h2>
            {description && <p className={styles.quiet}>{description}</p>}
          </div>
          <div className={styles.stand}>
            <b>
              {groupDigits(minted)} / {groupDigits(supply)} minted
            </b>
            <PriceTag>{priceOf(collection) > 0 ? <Price sats={priceOf(collection)} /> : 'Free'} a piece</PriceTag>
            <ProgressBar label="Minted" value={supply > 0 ? (100 * minted) / supply : 0} />
          </div>
          <p className="quiet">
            {royaltyBps > 0 && (
              <>
                {royaltyBps / 100}% to the maker on resale
                <br />
              </>
            )}
            {layers.length} layers: {layers.map((layer) => `${layer.name} (${layer.variants.length})`).join(', ')}
          </p>
          {!isMinting(collection) && <Notice>{STANDS[status]}</Notice>}
          {isOwn && status !== 'hidden' && (
            <Buttons>
              {status === 'draft' && (
                <Button
                  kind="main"
                  busy={work.busy}
                  onClick={() =>
                    work.run(async () => {
                      // Waits for the answer before reading again, since an earlier read could
                      // still return the draft.
                      await publish(id)
                      read.again()
                    })
                  }
                >
                  Publish
                </Button>
              )}
              <Button kind="quiet" disabled={work.busy} onClick={() => setAsking(true)}>
                {minted > 0 ? 'Take it down' : 'Delete it'}
              </Button>
            </Buttons>
          )}
          {pieces.length > 0 && (
            <section>
              <h2>Lately minted</h2>
              <div className={styles.lately}>
                {pieces.map(({ txid, number, traits }) => (
                  <button
                    key={txid}
                    type="button"
                    className={styles.tile}
                    title={traits.map(([layer, value]) => `${layer}: ${value}`).join(' · ')}
                    onClick={() => openExternalUrl(`${hosts.explorerPages}/tx/${txid}`)}
                  >
                    <span className={styles.art}>
                      <Picture src={pieceUrl(txid)} />
                    </span>
                    <small>#{number}</small>
                  </button>
                ))}
              </div>
            </section>
          )}
        </div>
      </Page>
      {isMinting(collection) && (
        <MintFoot
          collection={collection}
          seed={won ? null : seed}
          minting={minting}
          busy={work.busy}
          mint={mint}
          roll={roll}
        />
      )}
      {asking && (
        <Ask
          danger
          question={question}
          line={consequence}
          yes={minted > 0 ? 'Take it down' : 'Delete it'}
          onYes={remove}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}

/** How long a new piece is shown before another can be paid for. */
const LOOK_MS = 1_500
/**
 * Used only when `isMinting` is false, so "live" here means that `minted` has reached `supply`.
 */
const STANDS = { draft: 'Not published yet.', hidden: 'Taken down.', live: 'Minted out.' } as const

interface PressProps {
  collection: Collection
  seed: string
  won: MintAnswer
  roll: () => void
  /** Whether a piece is being minted. "Roll again" is off in the meantime. */
  still: boolean
}

/** Shows the piece that belongs to a seed, with its traits in words. After a mint, shows the new piece. */
function Press({ collection, seed, won, roll, still }: PressProps) {
  const { id, name, width, height, layers, mode } = collection
  // The words are worked out here from the layers and the seed, while the picture comes from
  // `previewUrl` with the same seed. Both must get the same seed, or the caption would describe
  // another piece.
  const traits = rollTraits(layers, seed)
  // Turns a fraction into a percentage with two decimals: 0.0125 becomes "1.25". Very small
  // chances are rounded, so 0.00001 reads "0.00".
  const chance = (100 * chanceOf(traits)).toFixed(2)
  // Reserves the space before the picture arrives: 1200 by 800 gives "1200 / 800". Width and
  // height are 0 if the collection doesn't state them, and the frame is then square.
  const frame = { aspectRatio: width > 0 && height > 0 ? `${width} / ${height}` : '1' }
  // Comes before the normal view and takes its traits from the mint's answer, not from the seed:
  // for a random piece, the seed in the frame has nothing to do with what was won.
  if (won)
    return (
      <figure className={styles.press}>
        <span style={frame}>
          <Preview key={won.txid} src={pieceUrl(won.txid)} alt={`Yours: #${won.number ?? '?'} of ${name}`} />
        </span>
        <Pill onClick={roll}>
          <Icon name="resync" size={16} /> Look at others
        </Pill>
        <figcaption className={styles.won}>
          <b>Yours: #{won.number ?? '?'}</b>
          {won.traits.map(([layer, value]) => `${layer}: ${value}`).join(' · ')}
        </figcaption>
      </figure>
    )
  return (
    <figure className={styles.press}>
      <span style={frame}>
        <Preview key={seed} src={previewUrl(id, seed)} alt={`A piece of ${name}`} />
      </span>
      {isMinting(collection) && mode !== 'random' && (
        <Pill disabled={still} onClick={roll}>
          <Icon name="resync" size={16} /> Roll again
        </Pill>
      )}
      {traits.length > 0 && (
        <figcaption>
          {traits.map(({ layer, value }) => `${layer}: ${value}`).join(' · ')}&nbsp; ({chance}% roll)
        </figcaption>
      )}
    </figure>
  )
}

/**
 * The picture of one piece. It is hidden until it has loaded, so that nobody takes an earlier picture for the piece
 * that they pay for.
 */
function Preview({ src, alt }: { src: string; alt: string }) {
  // Starts as "coming" once per mounted element and is not reset when `src` changes. `Press`
  // therefore gives each seed and each txid its own `key`, which mounts a new `Preview`. Without
  // the key, the state of the last picture would carry over to the next one.
  const [state, setState] = useState<'coming' | 'there' | 'failed'>('coming')
  return (
    <>
      {state === 'coming' && <Spinner label="Drawing it…" />}
      {state === 'failed' && <small>Its picture did not load.</small>}
      <StrangersPicture
        src={src}
        alt={alt}
        hidden={state !== 'there'}
        onLoad={() => setState('there')}
        onError={() => setState('failed')}
      />
    </>
  )
}

interface MintFootProps {
  collection: Collection
  /** The seed of the piece in the frame; null if the user has just minted that piece. */
  seed: string | null
  /**
   * Null while no mint is running. An empty `seed` inside it means that a random piece is being
   * minted, so test the object for null and not the seed for being empty.
   */
  minting: { seed: string; step: string } | null
  busy: boolean
  mint: (seed: string) => void
  roll: () => void
}

function MintFoot({ collection, seed, minting, busy, mint, roll }: MintFootProps) {
  const { mode, creatorCutSats, houseCutSats } = collection
  const priceText = usePriceText()
  const { look, asking } = useSecondLook()
  // Hands the mint to the second look as `go` and does not start it itself. The price is the sum
  // of both cuts, so 600 for the maker and 400 for the network ask for 1000 satoshis. An empty
  // `wanted` changes the question to "a random one".
  const press = (wanted: string) => {
    const satoshis = priceOf(collection)
    const price = priceText(satoshis)
    look({
      satoshis,
      question: `Mint ${wanted ? 'this one' : 'a random one'} for ${price}?`,
      yes: `Mint for ${price}`,
      go: () => mint(wanted),
    })
  }
  // The button whose seed is being minted shows the current step, and any other is disabled while
  // work goes on. With `minting` null, `minting?.seed` is undefined and equals no seed, not even
  // "", so an idle random button doesn't look busy.
  const button = (wanted: string, text: string, main: boolean) => (
    <Button
      wide
      kind={main ? 'main' : 'plain'}
      busy={minting?.seed === wanted}
      disabled={busy && minting?.seed !== wanted}
      onClick={() => press(wanted)}
    >
      {minting?.seed === wanted ? minting.step : text}
    </Button>
  )
  // The mode picks the buttons. "both" offers the shown piece and a random one, with the random
  // one as the main button; "random" and "preview" offer one each. After a mint `seed` is null, so
  // "preview" has nothing to sell until the user looks at others, and its button rolls instead.
  return (
    <Foot
      help={
        <>
          Paid from this wallet: {priceText(creatorCutSats)} to the maker and {priceText(houseCutSats)} to the network,
          which inscribes the piece to your address.
          {mode !== 'preview' && (
            <Details>A random one is rolled from your payment, so nobody can pick it, the network included.</Details>
          )}
        </>
      }
    >
      <Buttons>
        {mode !== 'random' && seed !== null && button(seed, 'Mint this one', mode === 'preview')}
        {mode === 'preview' && seed === null && (
          <Button wide onClick={roll}>
            Look at others
          </Button>
        )}
        {mode !== 'preview' && button('', 'Mint a random one', true)}
      </Buttons>
      {asking}
    </Foot>
  )
}

function mintedText(answer: MintAnswer): string {
  if (!answer) return 'Minted: it is in your wallet.'
  // Uses the variants without their layers: Crown and Red for number 7 give "Minted #7 · Crown /
  // Red: it is in your wallet." Without traits `what` is "", and the dot is left out too.
  const what = answer.traits.map(([, value]) => value).join(' / ')
  const minted = `Minted #${answer.number ?? '?'}${what && ` · ${what}`}: it is in your wallet.`
  // `isFromBefore` adds a sentence to the message, so that an earlier payment's piece isn't taken
  // for a new one.
  return answer.isFromBefore ? `${minted} ${alreadyPaid('It')}` : minted
}
