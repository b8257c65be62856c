/*
 * Draws the two current colors, the palette and a free color input, all from the studio's state. A
 * choice goes to `studio.setColour`, and the state that follows renders everything again. The
 * palette runs from the paired classic colors through the named house colors to the recent ones.
 */
import { useSyncExternalStore } from 'react'
import { type Colour, colourOf, colourText } from '../canvas/cells.ts'
import { CLASSIC, HOUSE } from '../tools/colours.ts'
import styles from './colours.module.css'
import type { Studio } from './studio.ts'

/**
 * The pairing needs an even number of colors, with the dark half first. With 8 colors the order
 * becomes 0, 4, 1, 5, 2, 6, 3, 7.
 */
const HALF = CLASSIC.length / 2
/** The palette column by column: each dark colour is above its light one. */
const PAIRED = CLASSIC.slice(0, HALF).flatMap((colour, i) => [colour, CLASSIC[HALF + i] as Colour])

export function Colours({ studio }: { studio: Studio }) {
  const { colours, recent } = useSyncExternalStore(studio.subscribe, studio.state)
  // `first` is also the value of the free color input, so that input follows swaps and swatch
  // presses.
  const [first, second] = colours.map(colourText) as [string, string]
  // Without a name, the color's own text serves as the label and starts the tooltip.
  const swatch = (colour: Colour, name = '') => {
    const text = colourText(colour)
    return (
      <button
        key={`${text}${name}`}
        type="button"
        aria-label={name || text}
        title={`${name && `${name} `}${text}: left click for your first color, right click for your second`}
        style={{ background: text }}
        onClick={() => studio.setColour(colour)}
        onContextMenu={(event) => {
          // Keeps the browser's menu closed, so that a right click just sets the second color.
          event.preventDefault()
          studio.setColour(colour, true)
        }}
      />
    )
  }
  return (
    <div className={styles.colours}>
      <button
        type="button"
        className={styles.current}
        aria-label={`Your colors: ${first} and ${second}. Press to swap them.`}
        title="Your colors: left button, right button (X swaps them)"
        onClick={studio.swapColours}
      >
        <i style={{ background: second }} />
        <i style={{ background: first }} />
      </button>
      <div className={styles.palette}>
        {PAIRED.map((colour) => swatch(colour))}
        {HOUSE.map(([colour, name]) => swatch(colour, name))}
        {recent.map((colour) => swatch(colour))}
        <label className={styles.any} title="Any color">
          <input
            type="color"
            aria-label="Any color"
            value={first}
            onChange={({ target }) => studio.setColour(colourOf(target.value), false, true)}
          />
        </label>
      </div>
    </div>
  )
}
