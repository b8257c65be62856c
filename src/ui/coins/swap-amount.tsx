import { type AmountUnit, readingNote, whyNot } from '#common/texts/typed-amount.ts'
import boxes from './swap-box.module.css'
import { SwapBox, type SwapBoxProps } from './swap-box.tsx'

interface SwapAmountProps extends Omit<SwapBoxProps, 'children'> {
  label: string
  unit: AmountUnit
  value: string
  onChange: (text: string) => void
  placeholder: string
  disabled: boolean
}

/**
 * A half of a swap in which the user types an amount. The line below says why the text can't be read or, if it could be
 * misread, how it was understood.
 */
export function SwapAmount({ title, mark, note, label, unit, value, onChange, ...rest }: SwapAmountProps) {
  const why = whyNot(value, unit)
  const meant = readingNote(value, unit)
  return (
    <SwapBox
      title={title}
      mark={mark}
      note={
        <>
          {why && (
            <b role="alert" className={boxes.warn}>
              {why}{' '}
            </b>
          )}
          {meant && <b>{meant} </b>}
          {note}
        </>
      }
    >
      <input
        {...rest}
        aria-label={label}
        aria-invalid={why ? true : undefined}
        inputMode={unit.decimals === 0 ? 'numeric' : 'decimal'}
        autoComplete="off"
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </SwapBox>
  )
}
