/*
 * Sends an amount of a held token to an address, with a second look before it goes. `press`
 * decides whether there is enough to ask about, and `send` parses the fields again and calls the
 * wallet. The button is disabled for a mistyped address or for more than the wallet holds, while
 * missing input is left to the checks in `send`.
 */
import { useState } from 'react'
import { Failure } from '#common/errors.ts'
import { unitsOf } from '#common/texts/typed-amount.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { AddressText } from '#ui/money/address-text.tsx'
import { useSecondLook } from '#ui/money/second-look.tsx'
import { MISTYPED, recipientOf } from '../../send/recipient.ts'
import { TokenAmountField } from './amount-field.tsx'
import { amountMeant, isMoreThanHeld, picked, type ToolFormProps, unitOf } from './form.ts'
import { TokenSelect } from './token-select.tsx'
import styles from './tools.module.css'

export function SendForm({ held, chosen, token, onChoose, task, run }: ToolFormProps) {
  const [amount, setAmount] = useState('')
  const [to, setTo] = useState('')
  const meant = token && amountMeant(amount, unitOf(token))
  const isMistyped = recipientOf(to) === 'mistyped'
  // Clears the amount, which was meant in the old token's units, but keeps the address.
  const choose = (id: string) => {
    onChoose(id)
    setAmount('')
  }
  const send = () =>
    run('sending…', async () => {
      const { id, decimals } = picked(token, 'Pick a token to send.')
      const address = to.trim()
      if (!address) throw new Failure('invalid', 'Paste the address to send to.')
      const amt = String(unitsOf(amount, unitOf(token)))
      // `amt` is in the smallest units, so `dec` goes along to give it its scale.
      const { txid } = await window.quenrix.wallet.sendToken({ id, amt, dec: decimals, to: address })
      return `Sent ${meant}. Transaction ${txid.slice(0, 16)}…`
    })
  const { look, asking } = useSecondLook()
  // The question can only be worded with a valid amount and an address. Without them `send` runs
  // directly, so that its checks can tell the user what is missing: first the token, then the
  // address, then the amount.
  const press = () =>
    meant && to.trim()
      ? look({
          satoshis: null,
          question: (
            <>
              Send {meant} to <AddressText address={to.trim()} whole end="?" />
            </>
          ),
          yes: 'Send now',
          go: send,
        })
      : send()
  return (
    <div className={styles.form}>
      <TokenSelect held={held} chosen={chosen} onChoose={choose} disabled={task.busy} />
      <TokenAmountField text={amount} onText={setAmount} token={token} disabled={task.busy} />
      <Field
        label="To"
        placeholder="their address"
        mono
        value={to}
        error={isMistyped ? MISTYPED : null}
        disabled={task.busy}
        onChange={setTo}
      />
      <Button kind="main" wide disabled={task.busy || isMistyped || isMoreThanHeld(amount, token)} onClick={press}>
        Send{meant ? ` ${meant}` : ''}
      </Button>
      {asking}
    </div>
  )
}
