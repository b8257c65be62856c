/*
 * Takes a video from the choice of a file to its publication. The file and texts live in a named
 * draft rather than in the page, so they outlast it. Without a file there is only the choice; with
 * one, the page shows a preview, the fields, and either the cost or the reason for a refusal.
 * `putUp` does the publishing and reports its steps back for display.
 */
import { useState } from 'react'
import { formatBytes } from '#common/texts/file-size.ts'
import { formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { mediaContentType, nameOfFile } from '#pieces/media/kinds.ts'
import { MEDIA_MAX_BYTES, mediaInscriptionFee } from '#pieces/media/put-on-chain.ts'
import { useFileUrl } from '#pieces/media/use-file-url.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { ProgressBar } from '#ui/spinner.tsx'
import { UploadProgress } from '#ui/upload-progress.tsx'
import { useRead } from '#ui/use-read.ts'
import type { Work } from '#ui/use-work.ts'
import styles from './ploove.module.css'
import { putUp } from './videos.ts'

/**
 * Also cuts a long file name, which does not pass through the field's own limit.
 */
const TITLE_MAX = 120
const ABOUT_MAX = 2000
/** Until the user types a title, the video has the name of its file. */
const NO_VIDEO = { file: null as File | null, title: null as string | null, about: '' }

/** Publishes a video from this device. */
export function UploadPage({ work, onDone }: { work: Work; onDone: () => void }) {
  const draft = writingAt('ploove upload', NO_VIDEO)
  const { change } = draft
  const written = useDraft(draft)
  const [step, setStep] = useState('')
  const { file, about } = written
  // A typed title survives the choice of another file. An empty one goes back to null, so that the
  // new file's name is used.
  const choose = (file: File) => change({ file, title: written.title || null })
  // Narrows `file` for everything below. The hooks stand above it, because they must run whether
  // or not there is a file.
  if (!file)
    return (
      <Page column label="Upload a video">
        <Empty
          title="Which video?"
          text="The whole video goes on chain, up to 99 MB: anybody can watch it, and nobody can take it down."
          action={
            <FileButton accept="video/*" onFile={choose}>
              Choose a video
            </FileButton>
          }
        />
      </Page>
    )
  // Only null falls back to the file name. A title that the user has emptied stays empty, so the
  // field can be cleared, and the button waits for a new one.
  const title = written.title ?? nameOfFile(file).slice(0, TITLE_MAX)
  const refusal = refusalOf(file)
  return (
    <>
      <Page column label="Upload a video">
        <Preview file={file} />
        {work.busy ? (
          <div role="status" className={styles.steps}>
            {step}
            <UploadProgress before={<ProgressBar label="How far it has got" />} />
          </div>
        ) : (
          <FileButton accept="video/*" quiet onFile={choose}>
            Choose another
          </FileButton>
        )}
        <Field
          label="Title"
          maxLength={TITLE_MAX}
          disabled={work.busy}
          value={title}
          onChange={(title) => change({ title })}
        />
        <TextBox
          label="What it shows (optional)"
          maxLength={ABOUT_MAX}
          disabled={work.busy}
          value={about}
          onChange={(about) => change({ about })}
        />
      </Page>
      <Foot help={refusal ?? <Cost bytes={file.size} />}>
        <Button
          wide
          kind="main"
          busy={work.busy}
          disabled={refusal !== null || !title.trim()}
          onClick={() =>
            work.run(async () => {
              // The order matters: if this throws, the two steps after it are skipped, so the
              // draft and the page remain for another try.
              await putUp({ file, title, about }, setStep)
              // Hands over the draft as it was when the button was pressed; the text fields are
              // locked while the work runs.
              draft.done(written)
              onDone()
            })
          }
        >
          {work.busy ? 'Uploading…' : 'Upload'}
        </Button>
      </Foot>
    </>
  )
}

/**
 * Returns null if the file can go up. The kind is checked before the size, so a huge text file is
 * told that it is not a video. A file of exactly the maximum size passes.
 */
function refusalOf(file: File): string | null {
  if (!mediaContentType(file).startsWith('video/')) return 'That is not a video.'
  return file.size > MEDIA_MAX_BYTES ? 'Too big: a video can be up to 99 MB.' : null
}

/**
 * The dollars are left out while no price is known. A fee of 2,000,000 sats is 0.02 BSV, or one
 * dollar at a price of 50.
 */
function Cost({ bytes }: { bytes: number }) {
  const rate = useRead('rate', () => window.quenrix.wallet.feeRate())
  const price = useBsvPrice()
  // Zero stands in for the rate until it has been read.
  const fee = mediaInscriptionFee(bytes, rate.data ?? 0)
  const worth = price ? ` (${formatUsd((fee / SATS_PER_BSV) * price.usd)})` : ''
  return `${formatBytes(bytes)}: you pay about ${groupDigits(fee)} sats${worth} to the miners. It is yours to keep, send or sell.`
}

function Preview({ file }: { file: File }) {
  // Turns null into undefined, so that React leaves out the `src` attribute while there is no
  // address.
  const url = useFileUrl(file) ?? undefined
  // biome-ignore lint/a11y/useMediaCaption: nobody wrote captions for it.
  return <video className={styles.preview} src={url} controls playsInline preload="metadata" />
}
