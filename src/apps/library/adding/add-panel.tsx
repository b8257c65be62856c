import { useMemo, useState } from 'react'
import { announce } from '#common/events.ts'
import { LONG_UPLOAD_BYTES } from '#common/files/upload.ts'
import { formatBytes } from '#common/texts/file-size.ts'
import { formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { SHELVES } from '#pieces/facts/shelves.ts'
import { bareNameOf, mediaContentType } from '#pieces/media/kinds.ts'
import { MEDIA_MAX_BYTES, mediaInscriptionFee } from '#pieces/media/put-on-chain.ts'
import { useFileUrl } from '#pieces/media/use-file-url.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Field } from '#ui/controls/field.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { UploadProgress } from '#ui/upload-progress.tsx'
import { putInFolder } from '../data/folders.ts'
import type { LibraryNews } from '../data/news.ts'
import type { LibraryFolder } from '../data/tree.ts'
import { SHELF_ICONS } from '../shelves/shelf-icons.ts'
import { type AddForm, bytesToPut, canShrink, inscribeLibraryFile, shelfFor, willShrink } from './add-form.ts'
import styles from './add-panel.module.css'

/** A file larger than this may be too much for a phone's memory. */
const HEAVY_BYTES = 26_214_400

const nameFrom = (file: File): string => bareNameOf(file).slice(0, 120)

interface AddPanelProps {
  /** The folder that the piece goes into. If there is none, it only goes to the shelf for its kind. */
  folder: LibraryFolder | undefined
  feePerKb: number
  /** Whether a file is being put on chain. */
  busy: boolean
  run: (task: () => Promise<void>) => void
  onDone: (news: LibraryNews) => void
}

/** A form that puts a file of any kind on chain. */
export function AddPanel({ folder, feePerKb, busy, run, onDone }: AddPanelProps) {
  const [form, setForm] = useState<AddForm | null>(null)
  const [steps, setSteps] = useState<readonly string[]>([])
  const change = (news: Partial<AddForm>) => setForm((before) => before && { ...before, ...news })
  const choose = (file: File) =>
    setForm((before) => ({
      ...(before ?? { tags: '', isPrivate: false, shrink: true }),
      file,
      // A name that the user has typed stays, but not the one of another file.
      name: (before && before.name !== nameFrom(before.file) && before.name) || nameFrom(file),
    }))
  const put = (given: AddForm) =>
    run(async () => {
      setSteps([])
      const made = await inscribeLibraryFile(given, (step) => setSteps((before) => [...before, step]))
      if (folder) putInFolder([made.key], folder.id)
      const place = folder?.name ?? SHELVES.find(({ id }) => id === made.folder)?.name
      onDone({
        tone: 'good',
        text: `${made.name} is on chain and yours, in ${place}.`,
        piece: made.key,
        txid: made.txid,
      })
    })
  const tooBig = !!form && form.file.size > MEDIA_MAX_BYTES
  return (
    <section className={styles.panel} aria-label="Add a file">
      {form && (
        <>
          <Preview file={form.file} icon={SHELF_ICONS[shelfFor(form).id]} />
          <p>
            <b>{form.file.name}</b>
            <small>
              {form.file.type || 'unknown type'} · {formatBytes(form.file.size)} · goes to{' '}
              {folder?.name ?? shelfFor(form).name}
            </small>
          </p>
        </>
      )}
      {!busy && (
        <FileButton accept="*/*" onFile={choose}>
          {form ? 'Choose another' : 'Choose a file'}
        </FileButton>
      )}
      {form && (
        <>
          <Field
            label="Name"
            hideLabel
            placeholder="what it is called"
            maxLength={120}
            disabled={busy}
            value={form.name}
            onChange={(name) => change({ name })}
          />
          <Field
            label="Tags"
            hideLabel
            placeholder="tags, comma separated"
            disabled={busy}
            value={form.tags}
            onChange={(tags) => change({ tags })}
          />
          <Check
            label="keep it private"
            checked={form.isPrivate}
            disabled={busy}
            onChange={(isPrivate) => change({ isPrivate })}
          />
          {canShrink(form.file) && (
            <Check
              label="shrink it to about 1 MB (transparency kept); untick to keep the original"
              checked={form.shrink}
              disabled={busy}
              onChange={(shrink) => change({ shrink })}
            />
          )}
          {busy && (
            <ol aria-label="How far it has got">
              {steps.map((step, at) => (
                <li key={step} aria-current={at === steps.length - 1 ? 'step' : undefined}>
                  {at === steps.length - 1 ? <Spinner size={18} /> : <Icon name="done" size={18} />}
                  {step}
                </li>
              ))}
            </ol>
          )}
          {busy && <UploadProgress />}
          {busy && bytesToPut(form) > LONG_UPLOAD_BYTES && (
            <Button kind="quiet" wide onClick={() => announce('quenrix:stop-sending')}>
              Stop
            </Button>
          )}
          <Button kind="main" wide busy={busy} disabled={tooBig} onClick={() => put(form)}>
            {busy ? 'Working…' : 'Put it on chain'}
          </Button>
        </>
      )}
      {!busy && (
        <small>
          {tooBig ? (
            'Too big: one inscription holds up to 99 MB.'
          ) : form ? (
            <Cost form={form} feePerKb={feePerKb} />
          ) : (
            ANY
          )}{' '}
          Private keeps it out of Quarfe and out of anyone else’s view; the bytes are still on a public chain, so
          private means unlisted, not secret.
        </small>
      )}
    </section>
  )
}

const ANY = 'Any file: a picture, a video, a song, a page, a document. Up to 99 MB.'

function Cost({ form, feePerKb }: { form: AddForm; feePerKb: number }) {
  const price = useBsvPrice()
  const bytes = bytesToPut(form)
  const fee = mediaInscriptionFee(bytes, feePerKb)
  return (
    <>
      About {groupDigits(fee)} sats{price && ` (${formatUsd((fee / SATS_PER_BSV) * price.usd)})`} in network fees for{' '}
      {formatBytes(bytes)}
      {willShrink(form) && ' after shrinking'}.
      {bytes > HEAVY_BYTES &&
        ' A file this big takes a while to sign and send, and a phone may run out of memory doing it: a computer is safer.'}
    </>
  )
}

function Preview({ file, icon }: { file: File; icon: (typeof SHELF_ICONS)[keyof typeof SHELF_ICONS] }) {
  const url = useFileUrl(file)
  const kind = useMemo(() => mediaContentType(file).split('/')[0], [file])
  return (
    <figure>
      {url && kind === 'image' ? (
        <img src={url} alt="" />
      ) : url && kind === 'video' ? (
        <video src={url} muted playsInline preload="metadata" />
      ) : (
        <Icon name={icon} size={56} />
      )}
    </figure>
  )
}
