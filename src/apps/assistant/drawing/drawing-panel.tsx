// The panel that shows a drawing: a picture, a running page, or a script and what to do with it.
import { useState } from 'react'
import { desktopHost } from '#people/desktop-host.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Icon } from '#ui/icon.tsx'
import { StrangersPage } from '#ui/strangers/strangers-page.tsx'
import { type DrawingItem, drawingFileName, svgAspect, svgDataUrl } from '../core/drawings.ts'
import styles from './drawing.module.css'
import { DRAWING_LABELS } from './labels.ts'

interface DrawingPanelProps {
  drawings: readonly DrawingItem[]
  /**
   * Counts from 0. It may lie outside the list: the panel clamps it and doesn't call `onAt` to
   * correct it.
   */
  at: number
  onAt: (at: number) => void
  onClose: () => void
}

/**
 * Shows one drawing of the list at a time and keeps no place of its own: the arrows only report
 * the wanted index through `onAt`, and the caller must pass it back as `at` for the view to move.
 */
export function DrawingPanel({ drawings, at: wanted, onAt, onClose }: DrawingPanelProps) {
  // With three drawings, 5 becomes 2 and -1 becomes 0. An empty list gives -1, which finds no
  // drawing, so the panel renders nothing.
  const at = Math.min(Math.max(wanted, 0), drawings.length - 1)
  const drawing = drawings[at]
  if (!drawing) return null
  const label = DRAWING_LABELS[drawing.kind]
  return (
    <aside className={styles.panel} aria-label={label}>
      <header>
        <b>{label}</b>
        {drawings.length > 1 && (
          <>
            <IconButton label="The one before" disabled={at === 0} onClick={() => onAt(at - 1)}>
              <span className={styles.before}>
                <Icon name="next" size={20} />
              </span>
            </IconButton>
            <small>
              {at + 1} of {drawings.length}
            </small>
            <IconButton label="The one after" disabled={at === drawings.length - 1} onClick={() => onAt(at + 1)}>
              <Icon name="next" size={20} />
            </IconButton>
          </>
        )}
        {/* Each drawing gets new buttons. The old ones may still say "Saved" about the drawing before. */}
        <CopyButton key={`copy ${at}`} kind="quiet" text={drawing.code} />
        <SaveButton key={`save ${at}`} drawing={drawing} />
        <IconButton label="Close the panel" title="Close" onClick={onClose}>
          <Icon name="close" size={20} />
        </IconButton>
      </header>
      <Shown drawing={drawing} title={`${label}: ${drawing.asked}`} />
    </aside>
  )
}

/**
 * Saves through the desktop host and shows the outcome as its own text. That text lives in the
 * button's state, so it lasts until the next press or until a new key mounts a new button.
 */
function SaveButton({ drawing }: { drawing: DrawingItem }) {
  const [text, setText] = useState('Save')
  // A host without `saveDrawing` gets no button at all. `useState` stands above that return
  // because hooks must run in the same order on every render.
  const save = desktopHost().wallet.saveDrawing
  if (!save) return null
  // There are three outcomes: saved, resolved without saving, which puts "Save" back, and
  // rejected, which says "Not saved". The second handler also keeps a failure from becoming an
  // unhandled rejection.
  const press = () =>
    save(drawing.code, drawingFileName(drawing.asked, drawing)).then(
      ({ saved }) => setText(saved ? 'Saved' : 'Save'),
      () => setText('Not saved'),
    )
  return (
    <Button kind="quiet" onClick={press}>
      {text}
    </Button>
  )
}

const PAGE_HEAD = '<meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">'

/** Turns the code into a whole page, if it isn't one already. */
const wholePage = (code: string): string =>
  /<html[\s>]/i.test(code) ? code : `<!doctype html><html><head></head><body>${code}</body></html>`

/**
 * `code` and `arrived` are two texts of the same drawing. The picture and the script are shown
 * from `code`, but a page runs from `arrived`, and the two may differ.
 */
function Shown({ drawing: { kind, code, arrived }, title }: { drawing: DrawingItem; title: string }) {
  switch (kind) {
    case 'svg':
      return (
        <div className={styles.picture}>
          <img src={svgDataUrl(code)} alt={title} style={{ aspectRatio: svgAspect(code) ?? undefined }} />
        </div>
      )
    // The page is keyed by its text, so another text mounts a new frame instead of changing the
    // running one. The note below appears only if the two texts differ, since otherwise nothing in
    // the page was made up.
    case 'html':
      return (
        <div className={styles.page}>
          <StrangersPage key={arrived} title={title} html={wholePage(arrived)} head={PAGE_HEAD} />
          {arrived !== code && (
            <small>It runs with made-up details, so it cannot give yours away. Copy has your real ones.</small>
          )}
        </div>
      )
    case 'blender':
      return (
        <div className={styles.script}>
          <p>
            Run it in Blender: open the Scripting tab, press New, paste it in and press Run Script. It builds the scene
            from nothing.
          </p>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll along long lines. */}
          <pre tabIndex={0}>{code}</pre>
        </div>
      )
  }
}
