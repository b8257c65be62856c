/*
 * Draws the head of the profile form and lets the user choose a banner and a picture. It keeps no
 * choice itself: the current pictures come in as props, each choice goes out through `onBanner` or
 * `onWear`, and its only state is which list is open. An uploaded file is prepared first, and the
 * parent gets a promise for that work through `onPreparing`. The lists turn pieces from the reader
 * and Derevs from the wallet into the same kind of buttons. Nothing is written on chain here; that
 * happens when the parent saves.
 */
import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { postPictureUrl } from '#people/pictures/references.ts'
import { ringOf } from '#people/rings.ts'
import { readerAnswer } from '#reader/answer.ts'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Face } from '#ui/people/face.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { NoPieces } from '#ui/reading/no-pieces.tsx'
import { useRead } from '#ui/use-read.ts'
import { derevChoices } from './derevs.ts'
import { type PreparedPicture, preparePicture } from './picture-file.ts'
import styles from './profile.module.css'
import type { NftFace } from './profile-data.ts'
import { rarityText } from './profile-record.ts'

/** The user's profile picture. */
export interface WornPicture {
  /** A reference to the picture. While there is a `file`, that one is shown instead. */
  pfp: string | null
  /** A new picture that is not on chain yet. */
  file: PreparedPicture | undefined
  /** Set if the picture is a Derev, a collectible from Twetch. */
  nft: NftFace | null
}

interface PicturePickerProps {
  address: string
  name: string
  /** A line below the name: "$ada · #1204". */
  about: string
  /** The banner: a reference to a picture, or a data URL for a file that was just chosen. */
  banner: string | null
  /**
   * True while the banner is a file that is not on chain yet. It only changes the button's text.
   */
  bannerChosen: boolean
  onBanner: (picture: PreparedPicture) => void
  worn: WornPicture
  onWear: (picture: WornPicture) => void
  onError: (text: string) => void
  /**
   * Called when the user has chosen a file. Wait for `ready` before saving the profile, or the picture would be
   * missing.
   */
  onPreparing: (ready: Promise<void>) => void
  busy: boolean
}

/**
 * The preview of a chosen file is a data URL and is used as it is. Other references go through
 * `postPictureUrl` to become an address that can be shown.
 */
const shownPicture = (reference: string | null): string | null =>
  reference?.startsWith('data:') ? reference : postPictureUrl(reference)

/** Shows the user's banner, picture and name, with buttons to change the banner and the picture. */
export function PicturePicker({ banner, bannerChosen, worn, onWear, busy, ...rest }: PicturePickerProps) {
  // One state for both lists, so at most one is open at a time.
  const [list, setList] = useState<'featured' | 'derevs' | null>(null)
  // A `file` wins over the other two: while there is one, its preview is shown, and the ring and
  // the line about the Derev are left out. An upload keeps the old `pfp` beside the file.
  const { pfp, file, nft } = worn
  // The promise given to `onPreparing` settles only after `use` has run, so by then the parent has
  // already been handed the picture.
  const take = (chosen: File, use: (picture: PreparedPicture) => void) =>
    rest.onPreparing(
      preparePicture(chosen).then(use, (error: unknown) => {
        rest.onError(messageOf(error))
        // Thrown again after it is shown, so that the parent's promise fails as well. Otherwise a
        // waiting save would go ahead without the picture.
        throw error
      }),
    )
  const wear = (picture: Partial<WornPicture>) => {
    setList(null)
    // Starts from an empty picture and adds only what the choice brings, so nothing of the
    // previous one lingers. Choosing a featured piece after a Derev gives the piece's `pfp` with
    // `nft` null, and `wear({})` removes the picture altogether.
    onWear({ pfp: null, file: undefined, nft: null, ...picture })
  }
  const bannerUrl = shownPicture(banner)
  // Pressing the button of the open list closes it, and pressing the other one switches straight
  // over.
  const open = (wanted: 'featured' | 'derevs') => setList(list === wanted ? null : wanted)

  return (
    <div className={styles.pictures}>
      <div className={styles.top}>
        <div className={styles.banner}>
          {bannerUrl && <StrangersPicture src={bannerUrl} alt="" referrerPolicy="no-referrer" />}
          <FileButton
            small
            accept="image/*"
            disabled={busy}
            className={styles.change}
            onFile={(chosen) => take(chosen, rest.onBanner)}
          >
            {bannerChosen ? 'banner chosen' : 'Change banner'}
          </FileButton>
        </div>
        <div className={styles.who}>
          <Face
            pic={file?.preview ?? shownPicture(pfp)}
            name={rest.name}
            who={rest.address}
            size={96}
            ring={nft && !file ? (nft.ok ? ringOf({ q: 1, r: nft.rarity }) : { tier: null }) : undefined}
          />
          <p>
            <b>{rest.name || 'No name yet'}</b>
            <small>{rest.about}</small>
          </p>
        </div>
      </div>
      <div className={styles.ways}>
        <FileButton
          small
          accept="image/*"
          disabled={busy}
          onFile={(chosen) => take(chosen, (picture) => wear({ pfp, file: picture }))}
        >
          Upload a picture
        </FileButton>
        <Pill
          disabled={busy}
          aria-expanded={list === 'featured'}
          title="A piece you hold from a featured collection: a verified picture"
          onClick={() => open('featured')}
        >
          Use a piece I hold
        </Pill>
        <Pill
          disabled={busy}
          aria-expanded={list === 'derevs'}
          title="A Derev you hold: square, in Twetch's ring of its rarity"
          onClick={() => open('derevs')}
        >
          Use a Derev
        </Pill>
        <Pill disabled={busy || !(pfp || file)} onClick={() => wear({})}>
          Remove
        </Pill>
      </div>
      {nft && !file && <p className="quiet">{derevLine(nft)}</p>}
      {list === 'featured' && (
        <FeaturedPieces address={rest.address} worn={pfp} onChoose={(piece) => wear({ pfp: piece })} />
      )}
      {list === 'derevs' && (
        <Derevs
          worn={nft?.nft}
          onChoose={({ pfp: picture, nft: id }) => wear({ pfp: picture, nft: { nft: id, ok: null } })}
        />
      )}
    </div>
  )
}

/**
 * `ok` has three states: true, false, and null for not checked yet. The test for false must be
 * exact, or an unchecked Derev would be reported as not counted.
 */
function derevLine(face: NftFace): string {
  if (face.ok) return `Your Derev${face.name ? `, ${face.name}` : ''}${rarityText(face)}`
  if (face.ok === false) return `Not counted yet: ${face.why || 'the network could not check it'}`
  return 'A Derev: checked on chain and with Twetch when you save'
}

/**
 * The form that both lists are brought into. Without a `src`, the button shows the title as text.
 */
interface Choice {
  key: string
  title: string
  src: string | null
  chosen: boolean
  onChoose: () => void
}

const Choices = ({ choices }: { choices: readonly Choice[] }) => (
  <div className={styles.choices}>
    {choices.map(({ key, title, src, chosen, onChoose }) => (
      <button key={key} type="button" title={title} aria-label={title} aria-pressed={chosen} onClick={onChoose}>
        {src ? <StrangersPicture src={src} alt="" loading="lazy" referrerPolicy="no-referrer" /> : title}
      </button>
    ))}
  </div>
)

interface DerevsProps {
  /**
   * The worn Derev's "<collection>/<number>", not its picture reference.
   */
  worn: string | undefined
  onChoose: (derev: { pfp: string; nft: string }) => void
}

function Derevs({ worn, onChoose }: DerevsProps) {
  // Emptiness is judged with the same filter that builds the list. A wallet whose Sigils all lack
  // a usable number or picture therefore gets the explanation, not an empty row.
  const read = useRead('derevs', () => window.quenrix.wallet.state(), {
    isEmpty: ({ sigils }) => derevChoices(sigils).length === 0,
  })
  return (
    <ReadView
      read={read}
      loading="Looking through this wallet…"
      empty={
        read.data && (
          <NoPieces
            wallet={read.data}
            text="This wallet holds no Derev with a number and a picture on chain. A Derev on a Twetch phrase in this wallet counts."
          />
        )
      }
    >
      {({ sigils }) => (
        <Choices
          choices={derevChoices(sigils).map((derev) => ({
            ...derev,
            chosen: derev.nft === worn,
            // Hands over the whole Derev, because the caller needs both its picture and its `nft`.
            onChoose: () => onChoose(derev),
          }))}
        />
      )}
    </ReadView>
  )
}

interface FeaturedPiecesProps {
  address: string
  /**
   * The reference of the worn picture; the piece with the same `pfp` is marked as chosen.
   */
  worn: string | null
  onChoose: (pfp: string) => void
}

function FeaturedPieces({ address, worn, onChoose }: FeaturedPiecesProps) {
  const read = useRead(address, async () => {
    const { body } = await readerAnswer(`/api/featured/mine/${address}`)
    // An answer without a list of pieces counts as holding none.
    return Array.isArray(body.pieces) ? body.pieces : []
  })
  // Returns a list of one or none, so that `flatMap` drops a piece without a picture reference.
  const choiceOf = (piece: unknown): Choice[] => {
    // The pieces arrive unchecked, so each field is made a string, and a missing one becomes ''.
    const [outpoint, pfp, image, collection, name] = ['outpoint', 'pfp', 'image', 'collection', 'name'].map((field) =>
      String(pick(piece, field) ?? ''),
    ) as [string, string, string, string, string]
    if (!pfp) return []
    // A path such as "/a.png" belongs to the reader's host and gets it put in front. Other
    // addresses stay as they are, and an empty one becomes null so that the title is shown.
    const src = image.startsWith('/') ? `${hosts.reader}${image}` : image || null
    // Empty parts are dropped before joining, so a piece with a collection but no name gets no
    // trailing dot.
    const title = [collection, name].filter(Boolean).join(' · ')
    return [{ key: outpoint, title, src, chosen: pfp === worn, onChoose: () => onChoose(pfp) }]
  }
  return (
    <ReadView read={read} empty="Nothing from a featured collection is held here.">
      {(pieces) => <Choices choices={pieces.flatMap(choiceOf)} />}
    </ReadView>
  )
}
