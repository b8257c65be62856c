/*
 * Draws the toolbar above the canvas and turns presses into calls on the `studio` it is given.
 * What it shows comes from the studio's state, so a press changes the studio first, and the new
 * state then renders the bar again. Whether undo and redo are possible is asked of `easel` during
 * that render. Pictures take a detour: their button clicks a hidden file input, whose change event
 * hands the chosen file to the studio. On mobile the save button is left out.
 */
import { type ReactNode, useRef, useSyncExternalStore } from 'react'
import { easel } from '../canvas/easel.ts'
import { zoomText } from '../view/zoom.ts'
import styles from './bar.module.css'
import { Mark, type MarkName } from './mark.tsx'
import type { Studio } from './studio.ts'

interface KeyProps {
  mark: MarkName
  label: string
  title: string
  /** Text next to the icon, if there is room. */
  words?: string
  /**
   * Undo and redo are off while painting is under way, and copy is off without a selection.
   */
  isOff?: boolean
  /**
   * Left undefined for plain buttons, so that React omits `aria-pressed` and screen readers
   * announce a toggle just where there is one.
   */
  isOn?: boolean
  onPress: () => void
}

const Key = ({ mark, label, title, words, isOff, isOn, onPress }: KeyProps): ReactNode => (
  <button type="button" aria-label={label} title={title} aria-pressed={isOn} disabled={isOff} onClick={onPress}>
    <Mark name={mark} />
    {words && <span>{words}</span>}
  </button>
)

export function Bar({ studio }: { studio: Studio }) {
  // `easel` is not part of this subscription, so a change in what can be undone shows here once
  // the bar renders again.
  const { selection, hasGrid, isPainting, scale } = useSyncExternalStore(studio.subscribe, studio.state)
  // Gives the "Open picture" button a way to open the file chooser of the hidden input.
  const file = useRef<HTMLInputElement>(null)
  return (
    <div className={styles.bar} role="toolbar" aria-label="Canvas">
      <Key
        mark="undo"
        label="Undo"
        title="Undo (Ctrl+Z)"
        isOff={!easel.canUndo() || isPainting}
        onPress={studio.undo}
      />
      <Key
        mark="redo"
        label="Redo"
        title="Redo (Ctrl+Y)"
        isOff={!easel.canRedo() || isPainting}
        onPress={studio.redo}
      />
      <hr />
      <Key mark="select" label="Select all" title="Select the whole canvas (Ctrl+A)" onPress={studio.selectAll} />
      <Key
        mark="copy"
        label="Copy"
        title="Copy what is selected (Ctrl+C)"
        words="Copy"
        isOff={!selection}
        onPress={studio.copy}
      />
      <Key
        mark="paste"
        label="Paste"
        title="Paste a picture or what you copied (Ctrl+V)"
        words="Paste"
        onPress={() => studio.paste()}
      />
      <Key
        mark="picture"
        label="Open picture"
        title="Open a picture to paste in"
        words="Open picture"
        onPress={() => file.current?.click()}
      />
      <input
        ref={file}
        type="file"
        accept="image/*"
        hidden
        onChange={({ target }) => {
          // Must be read before the value is cleared, since clearing also empties the input's list
          // of files. `chosen` is undefined if the list is empty.
          const [chosen] = target.files ?? []
          // Cleared, so that the same file can be chosen again.
          target.value = ''
          if (chosen) void studio.openFile(chosen)
        }}
      />
      <hr />
      <Key mark="farther" label="Zoom out" title="Zoom out (−)" onPress={() => studio.zoom(false)} />
      <small>{zoomText(scale)}</small>
      <Key mark="closer" label="Zoom in" title="Zoom in (+)" onPress={() => studio.zoom(true)} />
      <Key mark="fit" label="Fit" title="See the whole canvas (0)" onPress={studio.showAll} />
      <Key
        mark="grid"
        label="Grid"
        title="Grid lines when zoomed in (G)"
        isOn={hasGrid}
        onPress={() => studio.set({ hasGrid: !hasGrid })}
      />
      {window.quenrix.platform !== 'mobile' && (
        <>
          <hr />
          <Key
            mark="save"
            label="Save picture"
            title="Save a picture of the canvas"
            words="Save"
            onPress={studio.savePicture}
          />
        </>
      )}
    </div>
  )
}
