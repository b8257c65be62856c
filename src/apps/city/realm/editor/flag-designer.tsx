/*
 * Draws the controls for the flag in a nation draft, and for the color of the player's land.
 * Neither component keeps state: a choice is turned into a new draft or color, goes up through
 * `onChange`, and comes back as props. Which part of the flag the palette paints is itself in the
 * draft, as `slot`, so the pills, the palette's label and its marked tile agree.
 */
import { FlagView } from '#games/nations/flag-view.tsx'
import { EMBLEM_WORDS, FLAG_FIELD_WORDS, FLAG_PALETTE } from '#games/nations/flag-words.ts'
import { FLAG_EMBLEMS, FLAG_FIELDS } from '#games/nations/nation.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { type Tile, Tiles } from '../parts/tiles.tsx'
import { draftFlag, EMBLEM_SLOT, type NationDraft, slotColor, withColor, withEmblem, withField } from './draft.ts'
import styles from './editor.module.css'

/**
 * The cloth behind each emblem tile, so that those tiles differ in their emblem alone.
 */
const NIGHT = '#2d2346'
/**
 * The color itself is the tile's id, so a picked id can go straight to `withColor`, and
 * `slotColor` can mark the current tile.
 */
const PALETTE: readonly Tile<string>[] = FLAG_PALETTE.map(({ color, name }) => ({ id: color, name, color }))

interface FlagDesignerProps {
  draft: NationDraft
  onChange: (draft: NationDraft) => void
}

/** Lets the player choose how the flag is divided, its colours, and its emblem. */
export function FlagDesigner({ draft, onChange }: FlagDesignerProps) {
  const { field, emblem, emblemColor, slot } = draft
  const { slots } = FLAG_FIELD_WORDS[field]
  // Pairs each part with its index, which is the number a pill writes to `draft.slot`.
  const parts = slots.map((name, at) => [at, name] as const)
  // The emblem's pill exists while an emblem is chosen. It carries `EMBLEM_SLOT` in place of an
  // index.
  if (emblem) parts.push([EMBLEM_SLOT, EMBLEM_WORDS[emblem]])
  // Falls back to "cloth" if this division has no part at `slot`, so the label never reads
  // "undefined".
  const colored = slot === EMBLEM_SLOT ? 'emblem' : (slots[slot] ?? 'cloth').toLowerCase()
  return (
    <section>
      <h3>Flag</h3>
      <Tiles
        label="How the flag is divided"
        columns={6}
        value={field}
        onChange={(next) => onChange(withField(draft, next))}
        tiles={FLAG_FIELDS.map((id) => {
          // Shows the draft's own colors in each division. The emblem is left out to keep the
          // division visible at this size.
          const flag = draftFlag({ ...draft, field: id, emblem: null })
          return { id, name: FLAG_FIELD_WORDS[id].name, content: <FlagView flag={flag} h={20} /> }
        })}
      />
      <fieldset className={styles.slots} aria-label="Which color to set">
        {parts.map(([at, name]) => (
          <Pill key={at} pressed={at === slot} onClick={() => onChange({ ...draft, slot: at })}>
            <i style={{ background: slotColor(draft, at) }} />
            {name}
          </Pill>
        ))}
      </fieldset>
      <Tiles
        label={`The color of the ${colored}`}
        columns={7}
        tiles={PALETTE}
        value={slotColor(draft, slot)}
        onChange={(color) => onChange(withColor(draft, color))}
      />
      <Tiles
        label="Emblem"
        columns={8}
        value={emblem ?? 'none'}
        onChange={(next) => onChange(withEmblem(draft, next === 'none' ? null : next))}
        tiles={[
          { id: 'none' as const, name: 'None', content: 'None' },
          ...FLAG_EMBLEMS.map((id) => {
            // Takes the emblem's color from the draft, so these tiles are repainted when that
            // color changes.
            const flag = { field: 'plain', colors: [NIGHT], emblem: id, emblemColor } as const
            return { id, name: EMBLEM_WORDS[id], content: <FlagView flag={flag} h={20} /> }
          }),
        ]}
      />
    </section>
  )
}

/**
 * The tile for "no color of its own". Its id stands in for null, which is what the draft holds in
 * that case.
 */
const FLAGS_OWN = { id: 'flag', name: "The flag's own color", content: "Flag's" }
/**
 * The comparison is by exact string, so these two ids must be written just as the palette writes
 * them, or the colors would appear here.
 */
const LAND_COLORS: readonly Tile<string>[] = [
  FLAGS_OWN,
  ...PALETTE.filter(({ id }) => id !== '#ffffff' && id !== '#111111').map((one) => ({
    ...one,
    name: `Land in ${one.name}`,
  })),
]

/**
 * Translates both ways between null and the id "flag": null marks the first tile, and picking that
 * tile reports null, not "flag".
 */
export const LandColor = ({ value, onChange }: { value: string | null; onChange: (color: string | null) => void }) => (
  <section>
    <h3>Your land on the map</h3>
    <p className="quiet">every plot you hold shows in it</p>
    <Tiles
      label="The color of your land on the map"
      columns={7}
      tiles={LAND_COLORS}
      value={value ?? FLAGS_OWN.id}
      onChange={(id) => onChange(id === FLAGS_OWN.id ? null : id)}
    />
  </section>
)
