import { withoutStop } from '#common/texts/without-stop.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import { Spinner } from '#ui/spinner.tsx'
import type { Read } from '#ui/use-read.ts'
import { isCapitalFine, type NationDraft } from './draft.ts'

interface CapitalFieldProps {
  draft: NationDraft
  /** The plots that have a city, each with the city's name. */
  choices: readonly (readonly [plot: string, name: string])[]
  plots: readonly string[]
  /** The reading of the player's deeds. Until it has succeeded, nobody can say that a plot is not theirs. */
  deeds: Read<unknown>
  onChange: (part: Partial<NationDraft>) => void
}

const OTHER = 'other'
const NONE = ''

/** Chooses the capital: one of the player's cities, or any other plot of theirs. */
export function CapitalField({ draft, choices, plots, deeds, onChange }: CapitalFieldProps) {
  const { capital, isOtherPlot } = draft
  const isFine = isCapitalFine(draft, plots)
  const isRead = deeds.data !== undefined && deeds.error === null
  if (plots.length === 0 && choices.length === 0) {
    if (!isRead) return <Unread deeds={deeds} />
    return <p className="quiet">You hold no plots yet; a capital can be named once you do.</p>
  }
  const options = [
    ...choices.map(([plot, name]) => [plot, `${name} · plot ${plot}`] as const),
    [OTHER, 'Another plot of yours…'] as const,
    ...(choices.length === 0 ? [[NONE, 'No capital'] as const] : []),
  ]
  const error = isFine || !isRead ? null : 'That plot is not one of yours.'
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
          // The number pad of many iPhones has a comma in place of the point.
          onChange={(typed) => onChange({ capital: typed.trim().replace(',', '.') || null })}
          error={error}
        />
      )}
      {!isFine && !isRead && <Unread deeds={deeds} />}
    </div>
  )
}

function Unread({ deeds: { error, reading, again } }: Pick<CapitalFieldProps, 'deeds'>) {
  if (error === null) return <Spinner label="Reading your plots…" />
  return (
    <div role="alert">
      <p className="quiet">Your plots could not be read just now ({withoutStop(error)}).</p>
      <Button kind="quiet" busy={reading} onClick={again}>
        Try again
      </Button>
    </div>
  )
}
