/*
 * Turns four text fields into a new token and, if asked, a first payment for its indexing. The
 * component parses the text and `launch` makes the two wallet calls in order, since the payment
 * needs the id that the first call returns. Success closes the form through the panel's `run`.
 */
import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { amountOf, SATS, tokens, unitsOf } from '#common/texts/typed-amount.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { useWorthText } from '#ui/money/price.tsx'
import type { Say } from '#ui/use-task.ts'
import { amountMeant, onlyDigits, type ToolFormProps } from './form.ts'
import styles from './tools.module.css'

/**
 * Kept as text because it is the starting value of an editable field, here and in the form that
 * pays for indexing later.
 */
export const INDEXING_SATS = '100000'

interface Launch {
  symbol: string
  /** The number of tokens, in the smallest unit. */
  supply: bigint
  /**
   * The decimal places that `supply` is already scaled by: 1.5 tokens with `dec` 2 is a supply of
   * 150.
   */
  dec: number
  /** The satoshis to pay for the token's indexing; 0 to pay later. */
  sats: number
}

/** Creates a token and pays for its indexing. Does not throw if only that payment fails, since the token exists. */
async function launch({ symbol, supply, dec, sats }: Launch, say: Say): Promise<string> {
  const { wallet } = window.quenrix
  const { id } = await wallet.launchToken({ sym: symbol, amt: String(supply), dec })
  if (sats <= 0) return `Launched ${symbol}. Its id is ${id}. Pay for its indexing so other wallets follow it.`
  say(`Launched ${symbol}; paying for its indexing…`)
  try {
    await wallet.fundToken({ id, sats })
  } catch (error) {
    // Returned and not thrown, so that the form closes. A throw would leave it open and filled in,
    // and pressing Launch again would create a second token.
    return `Launched ${symbol} (id ${id}), but paying for its indexing did not go through: ${messageOf(error)} Use Pay for indexing to try again.`
  }
  return `Launched ${symbol} and paid ${groupDigits(sats)} sats for its indexing. Its id is ${id}.`
}

export function LaunchForm({ task, run }: ToolFormProps) {
  const [symbol, setSymbol] = useState('')
  const [supply, setSupply] = useState('')
  const [decimals, setDecimals] = useState('0')
  const [sats, setSats] = useState(INDEXING_SATS)
  const worth = useWorthText()
  const sym = symbol.trim()
  // An emptied field counts as 0, and the field holds at most two digits.
  const dec = Number(decimals)
  const unit = tokens(sym || 'tokens', dec)
  // Depends on the decimal places too, so changing them reads the same supply text again. null
  // leaves the amount off the button.
  const meant = amountMeant(supply, unit)
  const disabled = task.busy
  return (
    <div className={styles.form}>
      <Field
        label="Symbol"
        placeholder="VYK"
        maxLength={32}
        autoComplete="off"
        spellCheck={false}
        value={symbol}
        disabled={disabled}
        onChange={setSymbol}
      />
      <AmountField
        label="Supply"
        placeholder="21000000"
        unit={unit}
        value={supply}
        disabled={disabled}
        onChange={setSupply}
      />
      <Field
        label="Decimal places"
        inputMode="numeric"
        autoComplete="off"
        maxLength={2}
        value={decimals}
        disabled={disabled}
        onChange={(value) => setDecimals(onlyDigits(value).slice(0, 2))}
      />
      <AmountField
        label="Pay for indexing (sats)"
        unit={SATS}
        value={sats}
        disabled={disabled}
        onChange={setSats}
        means={(paid) => worth(Number(paid))}
      />
      <p className="quiet">
        The whole supply is made at once and lands in this wallet. It is a BSV-21 token, so other BSV wallets and 1Sat
        Market see it too, once its indexing is paid: the 1Sat indexer follows a token only while its fund has sats. Top
        it up any time.
      </p>
      <Button
        kind="main"
        wide
        disabled={disabled}
        onClick={() =>
          run('launching…', async (say) => {
            // An empty field means 0, which makes `launch` skip the payment; `least` lets a typed
            // 0 do the same. Both amounts are parsed before `launch` is called, so a refused one
            // leaves no token behind.
            const paid = sats.trim() === '' ? 0 : amountOf(sats, SATS, { least: 0n })
            return launch({ symbol: sym, supply: unitsOf(supply, unit), dec, sats: paid }, say)
          })
        }
      >
        Launch{sym && meant ? ` ${meant}` : ''}
      </Button>
    </div>
  )
}
