import { type DragEvent, useState } from 'react'
import { formatBsv } from '#common/texts/money.ts'
import { counted } from '#common/texts/numbers.ts'
import { BSV, PERCENT } from '#common/texts/typed-amount.ts'
import { Button } from '#ui/controls/button.tsx'
import { CAN_CHOOSE_FOLDERS, chooseFiles } from '#ui/controls/choose-files.ts'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, Select, TextBox } from '#ui/controls/field.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { MODES, type Mode } from '../collections/collection.ts'
import styles from '../mint.module.css'
import { droppedFiles } from './dropped.ts'
import { type LayerFolder, type PlacedFile, placed, readLayerFolder, suggestedName } from './folder.ts'
import { type CollectionForm, makeCollection, NEW_COLLECTION, PIECES, priceOf, splitOf } from './make.ts'
import { checkPictures, pieceSize, type Size } from './pictures.ts'

type Folder = LayerFolder & { size: Size }

interface Written {
  folder: Folder | null
  form: CollectionForm
}
const NOTHING: Written = { folder: null, form: NEW_COLLECTION }

export function CreateCollection({ onMade }: { onMade: (id: string) => void }) {
  const draft = writingAt('mint collection', NOTHING)
  const written = useDraft(draft)
  const { folder, form } = written
  const [step, setStep] = useState('')
  const change = (fields: Partial<CollectionForm>) => draft.change({ form: { ...draft.now().form, ...fields } })

  const read = useAction(async (files: Promise<PlacedFile[]>) => {
    draft.change({ folder: null })
    const found = readLayerFolder(await files)
    const size = await checkPictures(found)
    draft.change({ folder: { ...found, size } })
    change({ name: draft.now().form.name || suggestedName(found.name), size: pieceSize(size) })
  })
  const make = useAction(async () => {
    if (!folder) return
    const id = await makeCollection(form, folder.layers, folder.size, setStep)
    draft.done(written)
    onMade(id)
  })
  const split = splitOf(priceOf(form))
  return (
    <>
      <Page label="Create a collection">
        <div className={styles.middle}>
          <DropArea chosen={folder !== null} busy={read.busy || make.busy} onFiles={(files) => void read.run(files)} />
          {!folder && <p>Just one picture? Open the Library and press Add.</p>}
          {!folder && (
            <p className={styles.quiet}>
              One folder: its subfolders are the layers, drawn bottom first in name order (number them:{' '}
              <code>01_Background</code>, <code>02_Body</code>…). The PNGs inside are the choices for that layer; a
              weight after <code>#</code> sets how often it comes up (<code>crown#1.png</code> is rare,{' '}
              <code>none#80.png</code> common, no number is 10). Every picture the same size, each under 400 KB.
            </p>
          )}
          <ErrorLine text={read.error} onClear={read.clearError} />
          {folder && (
            <>
              <Layers folder={folder} />
              <Details form={form} size={folder.size} change={change} />
            </>
          )}
        </div>
      </Page>
      {folder && (
        <Foot
          help={`Each mint: ${formatBsv(split.maker)} BSV to you, ${formatBsv(split.house)} BSV to the network, which inscribes the piece.`}
        >
          <ErrorLine text={make.error} onClear={make.clearError} />
          <Button kind="main" wide busy={make.busy} onClick={() => void make.run()}>
            {make.busy ? step || 'Working…' : 'Make it and publish'}
          </Button>
        </Foot>
      )}
    </>
  )
}

interface DropAreaProps {
  chosen: boolean
  busy: boolean
  onFiles: (files: Promise<PlacedFile[]>) => void
}

function DropArea({ chosen, busy, onFiles }: DropAreaProps) {
  const [over, setOver] = useState(false)
  const drag = (isOver: boolean) => (event: DragEvent) => {
    event.preventDefault()
    setOver(isOver)
  }
  return (
    <button
      type="button"
      disabled={busy}
      className={over ? `${styles.drop} ${styles.over}` : styles.drop}
      onClick={() => chooseFiles(CAN_CHOOSE_FOLDERS, (files) => onFiles(Promise.resolve(placed(files))))}
      onDragOver={drag(true)}
      onDragLeave={drag(false)}
      onDrop={(event) => {
        drag(false)(event)
        onFiles(droppedFiles(event.dataTransfer))
      }}
    >
      <Icon name="picture" size={28} />
      {chosen ? 'Choose another folder' : 'Drop the folder here, or choose it'}
    </button>
  )
}

const Layers = ({ folder: { layers, size } }: { folder: Folder }) => (
  <section>
    <h3>
      {counted(layers.length, 'layer')},{' '}
      {counted(
        layers.reduce((sum, { variants }) => sum + variants.length, 0),
        'picture',
      )}
      , {size.width}×{size.height}
    </h3>
    <ol className={styles.layers}>
      {layers.map(({ name, variants }) => (
        <li key={name}>
          {name}
          <span>
            {variants.map((variant) => (
              <small key={variant.name}>
                {variant.name} <b>{variant.weight}</b>
              </small>
            ))}
          </span>
        </li>
      ))}
    </ol>
  </section>
)

interface DetailsProps {
  form: CollectionForm
  size: Size
  change: (fields: Partial<CollectionForm>) => void
}

function Details({ form, size, change }: DetailsProps) {
  const [typedSize, setTypedSize] = useState<string | null>(null)
  return (
    <>
      <Field
        label="Name"
        hint="every piece is called this and its number"
        maxLength={60}
        placeholder="Ducks"
        value={form.name}
        onChange={(name) => change({ name })}
      />
      <TextBox
        label="Description"
        rows={2}
        maxLength={500}
        value={form.description}
        onChange={(description) => change({ description })}
      />
      <div className={styles.pair}>
        <AmountField label="Supply" unit={PIECES} value={form.supply} onChange={(supply) => change({ supply })} />
        <AmountField label="Price (BSV)" unit={BSV} value={form.price} onChange={(price) => change({ price })} />
        <AmountField
          label="Royalty %"
          unit={PERCENT}
          value={form.royalty}
          onChange={(royalty) => change({ royalty })}
        />
        <Field
          inputMode="numeric"
          label="Size (px)"
          title={`The pictures are ${size.width}×${size.height}; whole-number multiples keep pixel art crisp.`}
          value={typedSize ?? form.size}
          onChange={(value) => {
            // Leave the typed text as it is, because "6" may become "600". Only the form's value is kept within bounds.
            setTypedSize(value)
            change({ size: Math.min(2048, Math.max(64, Math.round(Number(value)) || 512)) })
          }}
          onBlur={() => setTypedSize(null)}
        />
      </div>
      <Select
        label="Minting"
        options={Object.entries(MODES) as [Mode, string][]}
        value={form.mode}
        onChange={(mode) => change({ mode })}
      />
    </>
  )
}
