// The fields in which a seller describes a trading card.
import { CARD_CONDITIONS, CARD_GRADERS, CARD_MAX, type Card } from '#people/market/cards.ts'
import { Field, Select } from '#ui/controls/field.tsx'
import { NamedChoices } from '#ui/controls/named-choices.tsx'
import selling from '../selling/selling.module.css'

/**
 * The choice needs text keys, while the card keeps a boolean: graded true shows as slab, and
 * picking slab sets it back to true.
 */
const STATES = { raw: 'no, raw', slab: 'yes, in a slab' } as const
/**
 * Each name serves as both value and label. The callers add the card's present value to the fixed
 * list, so that a value outside the list can still be shown, and the Set drops it where it is
 * already there.
 */
const namesOf = (names: readonly string[]): [string, string][] => names.map((name) => [name, name])

interface CardFieldsProps {
  card: Card
  onCard: (card: Card) => void
}

/**
 * Every change passes a new card to onCard and leaves the old one untouched. Switching between raw
 * and slab changes only the flag, so the grader, grade, cert and condition already entered stay in
 * the card while their fields are hidden.
 */
export function CardFields({ card, onCard }: CardFieldsProps) {
  // The props that the text fields share. Props written after the spread win, which is how the
  // year replaces both maxLength and onChange: "19-99" becomes "1999" before it is cut to its
  // limit.
  const field = (name: keyof typeof CARD_MAX, label: string) => ({
    label,
    maxLength: CARD_MAX[name],
    value: card[name],
    onChange: (text: string) => onCard({ ...card, [name]: text }),
  })
  return (
    <>
      <p className="quiet">
        The whole front and the whole back, each photographed flat; buyers turn it over in 3D. For a graded card,
        photograph the slab.
      </p>
      <Field {...field('name', 'card')} placeholder="who or what is on it" />
      <Field {...field('set', 'set')} />
      <div className={selling.pair}>
        <Field
          {...field('year', 'year')}
          inputMode="numeric"
          // Set no limit here, or a pasted text would be cut off before its digits are picked out.
          maxLength={undefined}
          onChange={(value) => onCard({ ...card, year: value.replace(/\D/g, '').slice(0, CARD_MAX.year) })}
        />
        <Field {...field('number', 'number')} />
      </div>
      <NamedChoices
        label="graded"
        options={STATES}
        value={card.graded ? 'slab' : 'raw'}
        onChange={(state) => onCard({ ...card, graded: state === 'slab' })}
      />
      {card.graded ? (
        <div className={selling.pair}>
          <Select
            label="by"
            options={namesOf([...new Set([...CARD_GRADERS, card.grader])])}
            value={card.grader}
            onChange={(grader) => onCard({ ...card, grader })}
          />
          <Field {...field('grade', 'grade')} placeholder="10" />
          <Field {...field('cert', 'cert #')} />
        </div>
      ) : (
        <Select
          label="condition"
          options={namesOf([...new Set([...CARD_CONDITIONS, card.condition])])}
          value={card.condition}
          onChange={(condition) => onCard({ ...card, condition })}
        />
      )}
    </>
  )
}
