import { useEffect, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import {
  type AddedMeme,
  addMeme,
  alreadyIn,
  HOUSE_MAX,
  MEME_MAX,
  MEME_TYPES,
  type MemeEntry,
  type MemePick,
} from '#people/chat/memes/library.ts'
import { cleanTags, stagedPictures, stagedPicUrl, titleOf } from '#people/chat/memes/references.ts'
import { sha256hex } from '#people/chat/writing/upload.ts'
import { readOwnFee } from '#people/pictures/own-fee.ts'
import { bareBytes } from '#people/pictures/shrink.ts'
import { isSponsorFree } from '#people/reader/sponsor.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Field } from '#ui/controls/field.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useRead } from '#ui/use-read.ts'
import { StepLoader } from '#ui/vyk/step-loader.tsx'
import { useLayer } from '../box/layers.ts'
import styles from './memes.module.css'
import { pickOf } from './pick.ts'
import { StagedPicture } from './staged-picture.tsx'

interface Chosen {
  bytes: Uint8Array
  type: string
  /** The address at which the page can show the picture. */
  preview: string
}

type Phase =
  | { at: 'pick' }
  | { at: 'checking' | 'ready' | 'writing' }
  | { at: 'known'; meme: MemeEntry }
  | { at: 'done'; added: AddedMeme }

interface MemeAdderProps {
  me: string
  onPick: (meme: MemePick) => void
  onDone: () => void
}

/** Adds one of the user's pictures to the library. */
export function MemeAdder({ me, onPick, onDone }: MemeAdderProps) {
  const [phase, setPhase] = useState<Phase>({ at: 'pick' })
  const [chosen, setChosen] = useState<Chosen | null>(null)
  const [title, setTitle] = useState('')
  const [tags, setTags] = useState('')
  const [nsfw, setNsfw] = useState(false)
  const [paysItself, setPaysItself] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const isFree = useIsFree(me)
  const isShown = useIsShown()
  useLayer(onDone)
  useRelease(chosen?.preview)
  const fee = useRead(chosen?.bytes.length ?? null, readOwnFee)

  const choose = async (file: File) => {
    setError(null)
    if (!MEME_TYPES.some((known) => known === file.type))
      return setError('A meme is a picture: PNG, JPEG, GIF or WebP.')
    if (file.size > MEME_MAX)
      return setError(`That picture is ${(file.size / 1_048_576).toFixed(1)} MB; a meme can be up to 8 MB.`)
    try {
      const bytes = await bareBytes(file)
      setChosen({ bytes, type: file.type, preview: URL.createObjectURL(file) })
      setTitle(titleOf(file.name))
      setPhase({ at: 'checking' })
      // If the library can't be asked, assume that it does not have this picture yet.
      const meme = await alreadyIn(await sha256hex(bytes)).catch(() => null)
      setPhase(meme ? { at: 'known', meme } : { at: 'ready' })
    } catch (failure) {
      setError(messageOf(failure))
    }
  }

  const startAnew = () => {
    setPhase({ at: 'pick' })
    setChosen(null)
    setTitle('')
    setTags('')
    setNsfw(false)
    setError(null)
  }

  const add = async () => {
    if (!chosen || phase.at !== 'ready') return
    setPhase({ at: 'writing' })
    setPaysItself(false)
    setError(null)
    const { bytes, type, preview } = chosen
    try {
      const onOwn = () => setPaysItself(true)
      const added = await addMeme({ bytes, type, title, tags: cleanTags(tags), nsfw, me, onOwn })
      // Once this form is closed, its preview can't be shown any more.
      if (isShown()) stagedPictures.set(added.ref, preview)
      setPhase({ at: 'done', added })
    } catch (failure) {
      setError(messageOf(failure))
      setPhase({ at: 'ready' })
    }
  }

  const send = (pick: MemePick | null) => (
    <Button kind="main" disabled={!pick} onClick={() => pick && onPick(pick)}>
      Send it
    </Button>
  )

  return (
    <Page>
      <header className={styles.over}>
        <h2>Add a meme to the library</h2>
        <Button kind="quiet" onClick={onDone}>
          Back to the memes
        </Button>
      </header>
      {!me && <Notice>Open your wallet to add a meme: it goes in under your name.</Notice>}
      {me && phase.at === 'pick' && (
        <div className={styles.choose}>
          <FileButton accept={MEME_TYPES.join(',')} onFile={(file) => void choose(file)}>
            Choose a picture
          </FileButton>
          <small>PNG, JPEG, GIF or WebP, up to 8 MB</small>
        </div>
      )}
      {chosen && phase.at !== 'pick' && (
        <div className={styles.adding}>
          <StagedPicture src={chosen.preview} />
          {phase.at === 'checking' && <Spinner label="Looking for it in the library…" />}
          {phase.at === 'known' && (
            <p>That picture is in the library already, as “{phase.meme.title || 'untitled'}”. Nothing was spent.</p>
          )}
          {phase.at === 'ready' && (
            <Field label="Title" placeholder="What it is called" maxLength={80} value={title} onChange={setTitle} />
          )}
          {phase.at === 'done' && (
            <p role="status">
              Added “{title.trim()}” to the library{phase.added.by === 'wallet' && ', from your wallet'}. Everyone finds
              it there once the network has filed it, in a moment.
            </p>
          )}
        </div>
      )}
      {phase.at === 'writing' && (
        <StepLoader size={64} text={paysItself ? 'Your wallet is writing it on chain…' : 'Writing it on chain…'} />
      )}
      {phase.at === 'ready' && chosen && (
        <>
          <Field
            label="Tags"
            placeholder="pepe, reaction, gm (commas between)"
            maxLength={400}
            value={tags}
            onChange={setTags}
          />
          <Check label="Not safe for work (kept out of the library's front shelf)" checked={nsfw} onChange={setNsfw} />
          <Buttons>
            <Button kind="main" disabled={!title.trim() || !me} onClick={() => void add()}>
              Add it to the library
            </Button>
            <Button onClick={startAnew}>Choose another</Button>
          </Buttons>
          <small className="quiet">
            {whoPays(chosen.bytes.length, isFree, fee.data)} It goes on chain for good, in the library for everyone.
          </small>
        </>
      )}
      {phase.at === 'known' && (
        <Buttons>
          {send(pickOf(phase.meme))}
          <Button onClick={startAnew}>Choose another</Button>
        </Buttons>
      )}
      {phase.at === 'done' && (
        <Buttons>
          {send({ ref: phase.added.ref, title: title.trim(), src: stagedPicUrl(phase.added.ref) })}
          <Button onClick={startAnew}>Add another</Button>
        </Buttons>
      )}
      <ErrorLine text={error} />
    </Page>
  )
}

function whoPays(bytes: number, isFree: boolean, fee: number | undefined): string {
  if (bytes <= HOUSE_MAX) return 'The house pays to write it.'
  if (isFree) return 'The house writes it: you pay for nothing.'
  return `Bigger than the house writes (256 KB), so your wallet pays its fee${fee === undefined ? '' : `: about ${groupDigits(fee)} sats`}.`
}

/** Whether the network pays for everything that this address writes; false until that is known. */
function useIsFree(me: string): boolean {
  const [free, setFree] = useState<string | null>(null)
  useEffect(() => {
    let here = true
    if (me)
      isSponsorFree(me).then(
        (yes) => here && setFree(yes ? me : null),
        () => {},
      )
    return () => {
      here = false
    }
  }, [me])
  return me !== '' && free === me
}

/**
 * Releases a preview when this form no longer shows it, unless the picture was added: the chat may still show it then.
 */
function useRelease(preview: string | undefined): void {
  useEffect(
    () => () => {
      if (preview && ![...stagedPictures.values()].includes(preview)) URL.revokeObjectURL(preview)
    },
    [preview],
  )
}
