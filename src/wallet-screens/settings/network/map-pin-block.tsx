/*
 * Lets the user choose how exactly the network map shows them, and passes each choice on to be
 * saved and sent at once.
 */
import { useState } from 'react'
import { Select } from '#ui/controls/field.tsx'
import { Block } from '../block.tsx'
import { mapPinLevel, setMapPinLevel } from './map-pin.ts'

const TITLE = 'Show me on the network map'

/**
 * The first item is the stored level, the second its label. As const keeps the levels as exact
 * literals, which setMapPinLevel requires.
 */
const LEVELS = [
  ['state', 'at my state (my country outside the US)'],
  ['country', 'at my country only'],
  ['off', 'off: no pin'],
] as const

export function MapPinBlock() {
  // The function itself is passed, so storage is read only for the first render.
  const [level, setLevel] = useState(mapPinLevel)
  return (
    <Block
      title={TITLE}
      hint="While Quenrix is open it is a small node of the network, a pin on its map beside the nodes and the mining machines. The pin says where, never who: no key, no address, no number, and a new word each day. With Tor mode on there is no pin."
    >
      <Select
        label={TITLE}
        hideLabel
        options={LEVELS}
        value={level}
        onChange={(chosen) => {
          // The screen changes at once. It does not wait for the network to hear the choice.
          setLevel(chosen)
          setMapPinLevel(chosen)
        }}
      />
    </Block>
  )
}
