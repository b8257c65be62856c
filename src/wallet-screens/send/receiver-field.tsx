import { useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import type { KnownPerson } from '#people/known-person.ts'
import { Field } from '#ui/controls/field.tsx'
import { Face } from '#ui/people/face.tsx'
import { useFaces, useHolders } from '#ui/people/use-people.ts'
import { isNameHere, isNumber, nobodyText, type Recipient, recipientText, typedReceiver } from './recipient.ts'
import styles from './send.module.css'

interface ReceiverFieldProps {
  text: string
  kind: Recipient
  /** The person that the typed text stands for; null if unknown. */
  who: KnownPerson | null
  /** Whether the text is an address of one of the user's own wallets. */
  isOwn: boolean
  disabled: boolean
  /** Whether the payment failed. The error needs space, so the hint about the receiver is hidden. */
  failed: boolean
  onChange: (text: string) => void
}

/** The field for the receiver. Shows the picture and the name of a known person. */
export function ReceiverField({ text, kind, who, isOwn, disabled, failed, onChange }: ReceiverFieldProps) {
  const isAddress = kind === 'address' || kind === 'test-address' || kind === 'mistyped'
  const isWrong = kind === 'unknown' || kind === 'mistyped'
  // The text at the latest pause in typing. Only show an error after a pause: otherwise, screen readers would read it
  // out after every letter.
  const [rested, setRested] = useState(text)
  useEffect(() => later(1500, () => setRested(text)), [text])
  const faces = useFaces()
  const holders = useHolders()
  const areKnown = (isNumber(text) ? holders : faces) !== null
  const isNobody = areKnown && who === null && isNameHere(text)
  const mayBeUnfinished = isNobody && rested !== text
  const about = mayBeUnfinished ? null : isNobody ? nobodyText(text.trim()) : recipientText(kind, text.trim())
  return (
    <Field
      label="Send to"
      placeholder="Address, name, #number or a paymail"
      mono={isAddress}
      autoCapitalize="none"
      autoComplete="off"
      spellCheck={false}
      enterKeyHint="next"
      disabled={disabled}
      before={who && <Face pic={who.pic} name={who.name} who={who.address} ring={who.ring} size={48} />}
      above={
        who && (
          <>
            <b>{who.name}</b>
            {who.numbers && !who.numbers.startsWith(who.name) && text.trim() !== who.numbers && (
              <small className={styles.number}> {who.numbers}</small>
            )}
          </>
        )
      }
      value={text}
      onChange={(typed) => onChange(typedReceiver(typed))}
      error={isWrong && rested === text ? about : null}
      hint={isWrong || failed ? null : isOwn ? 'That is your own address: the money stays with you.' : about}
    />
  )
}
