import { formatPriceSats } from '#common/texts/money.ts'
import { formatCompact } from '#common/texts/numbers.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { Field } from '#ui/controls/field.tsx'
import type { CoinMarketPage } from './market-page.ts'
import { wholeCoins } from './quote.ts'
import styles from './trade.module.css'
import { partText, priceHint } from './typed.ts'
import type { TradeForm } from './use-trade-form.ts'

const SPEND_PRESETS = { USD: [1, 5, 20, 100], BSV: [0.01, 0.05, 0.2, 1] } as const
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
  return (
    <div className={styles.amount}>
      <Field
        label="You pay"
        aria-label="How much to spend"
        inputMode="decimal"
        autoComplete="off"
        placeholder="0"
        value={spendText}
        disabled={disabled}
        onChange={setSpend}
        after={unit}
      />
      <div className={styles.presets}>
        {SPEND_PRESETS[unit].map((amount) => (
          <button
            key={amount}
            type="button"
            disabled={disabled}
            aria-pressed={spendText !== '' && Number(spendText) === amount}
            onClick={() => setSpend(String(amount))}
          >
            {unit === 'USD' ? `$${amount}` : amount}
          </button>
        ))}
      </div>
    </div>
  )
}

export function CoinsField({ m, form, held, disabled }: FieldProps & { held: bigint }) {
  const { symbol, decimals = 0 } = m.coin
  const { mode, coinsText, coins, setCoins } = form
  return (
    <div className={styles.amount}>
      <Field
        label={`${mode === 'limit' ? 'You list' : 'You sell'} · you hold ${formatCompact(wholeCoins(held, m))}`}
        aria-label="How many coins"
        inputMode="decimal"
        autoComplete="off"
        placeholder="0"
        value={coinsText}
        disabled={disabled}
        onChange={setCoins}
        hint={coinsText.includes(',') && `This is ${formatTokenAmount(coins, decimals)} $${symbol}.`}
        after={`$${symbol}`}
      />
      <div className={styles.presets}>
        {PARTS.map(([percent, name]) => (
          <button
            key={name}
            type="button"
            disabled={disabled || held < 1n}
            onClick={() => setCoins(partText(held, percent, decimals))}
          >
            {name}
          </button>
        ))}
      </div>
    </div>
  )
}

export function PriceField({ m, form, rate, disabled }: FieldProps & { rate: number }) {
  return (
    <Field
      label={`Your price, one coin${m.price ? ` · now ${formatPriceSats(m.price, rate)}` : ''}`}
      aria-label="Your price for one coin"
      inputMode="decimal"
      autoComplete="off"
      placeholder={priceHint(m.price, rate)}
      value={form.priceText}
      disabled={disabled}
      onChange={(value) => form.setPrice(value)}
      after={form.unit}
    />
  )
}
