import { Field, Select } from '#ui/controls/field.tsx'
import { isCapitalFine, type NationDraft } from './draft.ts'

interface CapitalFieldProps {
  draft: NationDraft
  /** The plots that have a city, each with the city's name. */
  choices: readonly (readonly [plot: string, name: string])[]
  plots: readonly string[]
  onChange: (part: Partial<NationDraft>) => void
}

const OTHER = 'other'
const NONE = ''

/** Chooses the capital: one of the player's cities, or any other plot of theirs. */
export function CapitalField({ draft, choices, plots, onChange }: CapitalFieldProps) {
  const { capital, isOtherPlot } = draft
  if (plots.length === 0 && choices.length === 0)
    return <p className="quiet">You hold no plots yet; a capital can be named once you do.</p>
  const options = [
    ...choices.map(([plot, name]) => [plot, `${name} · plot ${plot}`] as const),
    [OTHER, 'Another plot of yours…'] as const,
    ...(choices.length === 0 ? [[NONE, 'No capital'] as const] : []),
  ]
  const error = isCapitalFine(draft, plots) ? null : 'That plot is not one of yours.'
  return (
    <div>
      <Select
        label="Capital"
        options={options}
        value={isOtherPlot ? OTHER : (capital ?? NONE)}
        onChange={(value) =>
          onChange(value === OTHER ? { isOtherPlot: true } : { isOtherPlot: false, capital: value || null })
        }
        error={isOtherPlot ? null : error}
      />
      {isOtherPlot && (
        <Field
          label="The plot that is your capital"
          hideLabel
          placeholder="like 170.0"
          inputMode="decimal"
          value={capital ?? ''}
          onChange={(typed) => onChange({ capital: typed.trim() || null })}
          error={error}
        />
      )}
    </div>
  )
}
