/*
 * Renders the panel's three inputs: money to spend, coins to sell or list, and the price of one
 * coin. None of them keeps state: the text comes from the form, and typing or pressing a preset
 * hands new text to the form's setters. The form turns these texts into the amounts that the
 * quotes use.
 */
import { formatPriceSats } from '#common/texts/money.ts'
import { formatCompact } from '#common/texts/numbers.ts'
import { amountIn } from '#common/texts/typed-amount.ts'
import { MONEY_UNITS } from '#common/texts/typed-money.ts'
import { AmountField } from '#ui/money/amount-field.tsx'
import type { CoinMarketPage } from './market-page.ts'
import { wholeCoins } from './quote.ts'
import styles from './trade.module.css'
import { coinUnit, partText, priceHint, priceUnit } from './typed.ts'
import type { TradeForm } from './use-trade-form.ts'

/**
 * These go into the field as typed text, so each list is in its own unit. The form starts with 5
 * dollars once a rate is known, so that button then starts out pressed.
 */
const SPEND_PRESETS = { usd: ['1', '5', '20', '100'], bsv: ['0.01', '0.05', '0.2', '1'] } as const
/**
 * Whole percents only, because `partText` turns them into a BigInt, which throws on a fraction.
 */
const PARTS = [
  [25, '25%'],
  [50, '50%'],
  [75, '75%'],
  [100, 'Max'],
] as const

interface FieldProps {
  m: CoinMarketPage
  form: TradeForm
  disabled: boolean
}

export function SpendField({ form, disabled }: Omit<FieldProps, 'm'>) {
  const { spendText, unit, setSpend } = form
  // Presets are compared as amounts, not as texts, so the pressed button doesn't depend on how the
  // number was written.
  const spend = amountIn(spendText, MONEY_UNITS[unit])
  return (
    <div className={styles.amount}>
      <AmountField
        label="You pay"
        aria-label="How much to spend"
        unit={MONEY_UNITS[unit]}
        placeholder="0"
        value={spendText}
        disabled={disabled}
        onChange={setSpend}
      />
      <div className={styles.presets}>
        {SPEND_PRESETS[unit].map((amount) => (
          <button
            key={amount}
            type="button"
            disabled={disabled}
            aria-pressed={spend === amountIn(amount, MONEY_UNITS[unit])}
            onClick={() => setSpend(amount)}
          >
            {unit === 'usd' ? `$${amount}` : amount}
          </button>
        ))}
      </div>
    </div>
  )
}

/**
 * `held` is in the token's smallest unit, and parts of it round down: half of 7 units fills in 3.
 * Max fills in the exact holding, while the label shows a compact number.
 */
export function CoinsField({ m, form, held, disabled }: FieldProps & { held: bigint }) {
  const { mode, coinsText, setCoins } = form
  const unit = coinUnit(m)
  return (
    <div className={styles.amount}>
      <AmountField
        label={`${mode === 'limit' ? 'You list' : 'You sell'} · you hold ${formatCompact(wholeCoins(held, m))}`}
        aria-label="How many coins"
        unit={unit}
        placeholder="0"
        value={coinsText}
        disabled={disabled}
        onChange={setCoins}
      />
      <div className={styles.presets}>
        {PARTS.map(([percent, name]) => (
          <button
            key={name}
            type="button"
            disabled={disabled || held < 1n}
            onClick={() => setCoins(partText(held, percent, unit))}
          >
            {name}
          </button>
        ))}
      </div>
    </div>
  )
}

/**
 * The current price is only a placeholder. Until the user types a price, `form.asking` stays 0.
 */
export function PriceField({ m, form, rate, disabled }: FieldProps & { rate: number }) {
  return (
    <AmountField
      label={`Your price, one coin${m.price ? ` · now ${formatPriceSats(m.price, rate)}` : ''}`}
      aria-label="Your price for one coin"
      unit={priceUnit(rate)}
      placeholder={priceHint(m.price, rate)}
      value={form.priceText}
      disabled={disabled}
      onChange={(value) => form.setPrice(value)}
    />
  )
}
