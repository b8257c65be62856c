// One canvas that belongs to everybody. What the user draws waits here, and nothing is spent until they press "Paint".
import { type DragEvent, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { easel } from './canvas/easel.ts'
import styles from './paint.module.css'
import { Bar } from './screen/bar.tsx'
import { Colours } from './screen/colours.tsx'
import { startGestures } from './screen/gestures.ts'
import { PieceBar } from './screen/piece-bar.tsx'
import { SelectionBar } from './screen/selection-bar.tsx'
import { openStudio, type Studio } from './screen/studio.ts'
import { Till } from './screen/till.tsx'
import { Tools } from './screen/tools.tsx'

export default function Paint() {
  const canvas = useRef<HTMLCanvasElement>(null)
  const screen = useRef<HTMLDivElement>(null)
  const gestures = useRef<ReturnType<typeof startGestures> | null>(null)
  const [studio, setStudio] = useState<Studio | null>(null)
  const [readout, setReadout] = useState<readonly [number, number] | null>(null)
  // The version itself isn't used. Subscribing makes the screen render again whenever the easel
  // changes, so that `easel.bounds()` below is asked anew.
  useSyncExternalStore(easel.subscribe, easel.version)

  // The studio needs the canvas element, so it can be opened only after the first render.
  // `setStudio` then brings a second render, in which the bars appear.
  useEffect(() => {
    if (!canvas.current) return
    const opened = openStudio(canvas.current)
    // Each report may bring a new array for the same cell. Returning the old one lets React skip
    // the render while the pointer moves within a cell.
    const started = startGestures(canvas.current, opened, (cell) =>
      setReadout((last) => (last?.[0] === cell?.[0] && last?.[1] === cell?.[1] ? last : cell)),
    )
    gestures.current = started
    setStudio(opened)
    const size = new ResizeObserver(opened.resized)
    // The observer also reports once when it starts, so the studio learns the first size this way
    // too.
    size.observe(canvas.current)
    const stopPasting = takePastes(opened, () => screen.current)
    return () => {
      size.disconnect()
      stopPasting()
      // The gestures work on the studio, so they end before it does.
      started.end()
      opened.end()
    }
  }, [])

  const drop = (event: DragEvent) => {
    // Of several files, only the first picture is opened, at the cell under the pointer. Where
    // there is no such cell, `openFile` gets no place.
    const file = [...event.dataTransfer.files].find(({ type }) => type.startsWith('image/'))
    if (!file || !studio) return
    event.preventDefault()
    void studio.openFile(file, studio.stage.cellAt(event.clientX, event.clientY) ?? undefined)
  }

  return (
    <>
      <AppTop title="Paint" />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the canvas's keys work in the whole screen. */}
      <div
        ref={screen}
        className={styles.paint}
        onKeyDown={({ nativeEvent }) => gestures.current?.onKeyDown(nativeEvent)}
        onKeyUp={({ nativeEvent }) => gestures.current?.onKeyUp(nativeEvent)}
      >
        {studio && <Bar studio={studio} />}
        {studio && <Tools studio={studio} />}
        {/* biome-ignore lint/a11y/noStaticElementInteractions: pictures can also be opened by a button. */}
        <div className={styles.easel} onDragOver={(event) => event.preventDefault()} onDrop={drop}>
          <canvas ref={canvas} tabIndex={0} role="img" aria-label="The canvas" />
          {!easel.bounds() && (
            <p className={styles.waits}>
              <Spinner /> Reading the canvas…
            </p>
          )}
          {studio && <Over studio={studio} />}
        </div>
        {studio && <Colours studio={studio} />}
        {studio && <Till studio={studio} readout={readout} />}
      </div>
    </>
  )
}

/** Shows the buttons for a floating piece or for a selection. */
function Over({ studio }: { studio: Studio }) {
  const { piece, selection } = useSyncExternalStore(studio.subscribe, studio.state)
  // A floating piece goes first: while there is one, the buttons for a selection stay hidden.
  if (piece) return <PieceBar studio={studio} piece={piece} />
  return selection ? <SelectionBar studio={studio} selection={selection} /> : null
}

/** Handles the system's own paste while the focus is in this screen, but not in a text field. */
function takePastes(studio: Studio, screen: () => HTMLElement | null): () => void {
  const paste = (event: ClipboardEvent) => {
    const at = document.activeElement
    // The screen is looked up at each paste, because its element can change or be gone. In a text
    // field the event is left alone, so that the system pastes there as usual.
    if (!at || !screen()?.contains(at) || at.matches('input, select, textarea')) return
    event.preventDefault()
    // The browser lets the items be read only while the event is being handled, so `studio.paste`
    // has to take them before it waits for anything.
    void studio.paste(event.clipboardData?.items)
  }
  window.addEventListener('paste', paste)
  return () => window.removeEventListener('paste', paste)
}
