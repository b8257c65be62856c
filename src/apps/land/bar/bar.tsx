// The bar over the map. Its buttons choose what the map shows and how it is drawn, and move the map to a place.
import { type CSSProperties, type ReactNode, useState } from 'react'
import { Pill } from '#ui/controls/pill.tsx'
import type { Facts } from '../data/facts.ts'
import type { LandData } from '../data/land-data.ts'
import { LAYERS, type Layer, type Look } from '../data/settings.ts'
import { COLORS } from '../map/colors.ts'
import type { LandMap, MapState } from '../map/land-map.ts'
import styles from './bar.module.css'

interface LayerText {
  readonly name: string
  readonly title: string
  readonly color: string
}

const LAYER_TEXTS: Readonly<Record<Layer, LayerText>> = {
  land: { name: 'Land', title: 'Land for sale, land held, unclaimed land, and yours', color: COLORS.held },
  skarn: {
    name: 'Infinity Skarn',
    title:
      'Infinity Skarn: where the players are, how far they have gone, and where each last fell, with their last words',
    color: COLORS.runner,
  },
  world: {
    name: 'Viv Evizu',
    title: 'Viv Evizu: the nations, and every plot each holds, in its own color',
    color: '#7f9cf5',
  },
  ski: { name: 'Downhill', title: 'Velmora Downhill: how far each skier has gone', color: COLORS.skier },
}

const LOOKS: readonly { readonly look: Look; readonly name: string; readonly title: string }[] = [
  { look: 'sat', name: 'Satellite', title: 'The land as it looks from above' },
  { look: 'grid', name: 'Grid', title: "Each district a square in its biome's color" },
]

interface BarProps {
  readonly data: LandData
  readonly map: LandMap
  readonly facts: Facts
  readonly state: MapState
  /** More buttons, shown before those that move the map. */
  readonly children?: ReactNode
}

export function Bar({ data, map, facts, state, children }: BarProps) {
  const { layers, listings, tip } = facts
  return (
    <header data-float className={styles.bar}>
      <div className={styles.name}>
        <h2>Grand Velmora</h2>
        {state.hasAbove && <Looks look={facts.look} onChange={(look) => data.setLook(look)} />}
      </div>
      <fieldset className={styles.strip} aria-label="What the map shows">
        {LAYERS.map((layer) => {
          const { name, title, color } = LAYER_TEXTS[layer]
          const style = { '--mark': color } as CSSProperties
          return (
            <Pill
              key={layer}
              pressed={layers[layer]}
              className={styles.layer}
              title={title}
              style={style}
              onClick={() => data.toggle(layer)}
            >
              {name}
              {layer === 'land' && listings.length > 0 && <small>{listings.length}</small>}
            </Pill>
          )
        })}
      </fieldset>
      <div className={styles.strip}>
        {children}
        <Pill pressed={state.isWorld} onClick={() => map.showWorld()}>
          The world
        </Pill>
        <Pill onClick={() => map.goTo(0)}>Genesis</Pill>
        {tip !== null && <Pill onClick={() => map.goTo(tip)}>The frontier</Pill>}
        <BlockField onGo={(height) => map.goTo(height)} />
      </div>
    </header>
  )
}

const Looks = ({ look, onChange }: { look: Look; onChange: (look: Look) => void }) => (
  <fieldset className={styles.looks} aria-label="How the land is drawn">
    {LOOKS.map(({ look: one, name, title }) => (
      <button key={one} type="button" title={title} aria-pressed={one === look} onClick={() => onChange(one)}>
        {name}
      </button>
    ))}
  </fieldset>
)

function BlockField({ onGo }: { onGo: (height: number) => void }) {
  const [typed, setTyped] = useState('')
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault()
        onGo(Math.max(0, Math.floor(Number(typed.replaceAll(',', '')) || 0)))
      }}
    >
      <input
        className={styles.block}
        inputMode="numeric"
        enterKeyHint="go"
        autoComplete="off"
        placeholder="block №"
        aria-label="Go to a district by its number"
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
    </form>
  )
}
