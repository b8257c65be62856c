/*
 * Draws the row of controls for whatever floats over the canvas and turns presses into calls on
 * the studio. PieceBar picks one of two sets of controls: words edit the settings held in the
 * studio's state, pictures send partial looks to `relook`. The changed piece is never kept here;
 * it comes back through the props, so what is shown follows the studio. The one local state is the
 * width while it is being typed.
 */
import { type KeyboardEvent, type ReactNode, useState, useSyncExternalStore } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import { SIDE_MOST } from '../pictures/picture.ts'
import { FONTS, TEXT_SIZES } from '../pictures/read-picture.ts'
import styles from './over.module.css'
import { ownSides, type Piece } from './piece.ts'
import type { Studio } from './studio.ts'

interface PieceBarProps {
  studio: Studio
  piece: Piece
}

/** Buttons that change the floating piece, place it or cancel it. */
export const PieceBar = ({ studio, piece }: PieceBarProps) => (
  <div className={styles.over}>
    {piece.isWords ? <WordsLook studio={studio} /> : <PictureLook studio={studio} piece={piece} />}
    <span className={styles.ends}>
      <Button kind="quiet" onClick={studio.cancelPiece}>
        Cancel
      </Button>
      <Button kind="main" onClick={studio.place}>
        Place
      </Button>
    </span>
  </div>
)

interface SwitchProps {
  title: string
  /**
   * Left out for buttons that act once. `aria-pressed` is then undefined and React omits the
   * attribute, so they are not announced as toggles.
   */
  isOn?: boolean
  onPress: () => void
  children: ReactNode
}

const Switch = ({ title, isOn, onPress, children }: SwitchProps) => (
  <Button title={title} aria-pressed={isOn} onClick={onPress}>
    {children}
  </Button>
)

function PictureLook({ studio, piece }: PieceBarProps) {
  // The text in the width field while someone types, or null when the field shows the look's own
  // width. Kept apart from the look so that an empty or half typed number does not resize the
  // piece at each key.
  const [typed, type] = useState<string | null>(null)
  const { source } = piece
  // Without a source there is no look to change. The check comes after `useState`, because hooks
  // must run in the same order at each render.
  if (!source) return null
  const { look, block } = source
  const [ownW, ownH] = ownSides(piece)
  // The size with every drawn block counted as one pixel: sides of 320×160 with a block of 10 give
  // 32×16.
  const own = [Math.round(ownW / block), Math.round(ownH / block)] as const
  const isOwn = (w: number, h: number) => look.w === w && look.h === h
  // Runs on Enter and again on blur. The first run sets `typed` to null, so the next one reads
  // Number(null), which is 0, and resizes nothing. Text that is not a number gives NaN, which
  // fails `w > 0` as well.
  const takeWidth = () => {
    const w = Math.round(Number(typed))
    type(null)
    // The height comes from the picture's own sides, not from the present look, so rounding does
    // not add up over several changes. A picture of 300×200 given the width 50 gets the height 33.
    // The minimum of 1 keeps a very flat picture from losing its height.
    if (w > 0 && w !== look.w) studio.relook({ w, h: Math.max(1, Math.round((w * ownH) / ownW)) })
  }
  return (
    <>
      <Field
        className={styles.width}
        label="Width in pixels"
        hideLabel
        title="Its width in pixels; the height follows"
        inputMode="numeric"
        value={typed ?? String(look.w)}
        onChange={type}
        onBlur={takeWidth}
        onKeyDown={({ key }) => key === 'Enter' && takeWidth()}
      />
      <small>× {look.h}</small>
      <Switch title="Half the size" onPress={() => studio.relook({ w: look.w / 2, h: look.h / 2 })}>
        ½
      </Switch>
      <Switch title="Twice the size" onPress={() => studio.relook({ w: look.w * 2, h: look.h * 2 })}>
        ×2
      </Switch>
      {block > 1 && (
        <Switch
          title="Its own pixels, one for one: pixel perfect"
          isOn={isOwn(...own)}
          onPress={() => studio.relook({ w: own[0], h: own[1], isHard: true })}
        >
          Pixels {own[0]}×{own[1]}
        </Switch>
      )}
      {Math.max(ownW, ownH) <= SIDE_MOST && (
        <Switch
          title="As big as the picture itself"
          isOn={isOwn(ownW, ownH)}
          onPress={() => studio.relook({ w: ownW, h: ownH })}
        >
          1:1
        </Switch>
      )}
      <Switch
        title={
          look.isHard
            ? 'Hard edges: every pixel exact (pixel art). Press for soft (photos)'
            : 'Soft edges: smooth (photos). Press for hard, every pixel exact (pixel art)'
        }
        onPress={() => studio.relook({ isHard: !look.isHard })}
      >
        {look.isHard ? '▦ Hard edges' : '◌ Soft edges'}
      </Switch>
      <Switch title="Flip left to right" onPress={() => studio.relook({ flipX: !look.flipX })}>
        ⇋
      </Switch>
      <Switch title="Flip top to bottom" onPress={() => studio.relook({ flipY: !look.flipY })}>
        ⇵
      </Switch>
      <Switch title="Turn a quarter, clockwise" onPress={() => studio.relook({ turn: look.turn + 1 })}>
        ↻
      </Switch>
    </>
  )
}

function WordsLook({ studio }: { studio: Studio }) {
  const { words } = useSyncExternalStore(studio.subscribe, studio.state)
  // Both ways out also empty the text in the studio's state, so the next words start blank.
  const onKeyDown = ({ key }: KeyboardEvent) => {
    if (key === 'Enter') studio.place()
    if (key === 'Escape') studio.cancelPiece()
  }
  return (
    <>
      <Field
        className={styles.words}
        label="Words"
        hideLabel
        focused
        placeholder="Type here"
        value={words.text}
        onChange={(text) => studio.setWords({ text })}
        onKeyDown={onKeyDown}
      />
      <Select
        label="Size"
        hideLabel
        options={TEXT_SIZES.map((px) => [String(px), `${px} px`])}
        value={String(words.px)}
        onChange={(px) => studio.setWords({ px: Number(px) })}
      />
      <Select
        label="Font"
        hideLabel
        options={Object.keys(FONTS).map((name) => [name, name])}
        value={words.font}
        onChange={(font) => studio.setWords({ font: font as keyof typeof FONTS })}
      />
      <Switch title="Bold" isOn={words.isBold} onPress={() => studio.setWords({ isBold: !words.isBold })}>
        <b>B</b>
      </Switch>
    </>
  )
}
