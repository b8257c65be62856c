/*
 * Draws one held token as a list item: its picture and name, its total and worth, and a nested
 * line for each address that holds some of it. The amounts arrive as texts in the token's smallest
 * unit and are added as BigInt before they are formatted. The component keeps no state: it reports
 * clicks through onUse and onTrade, and the parent tells it through switching which wallet is
 * being activated.
 */
import { borrowedLine } from '#chains/catalogue/borrowed-name.ts'
import { timeOrDay } from '#common/texts/ages.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { Identity } from '#common/types/facade-wallet.ts'
import { picUrl, quietPicture } from '#people/pictures/references.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Button } from '#ui/controls/button.tsx'
import styles from './held.module.css'
import { formatHoldingValue, formatTokenChange } from './texts.ts'

interface TokenRowProps {
  token: HeldToken
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  ids: readonly Identity[]
  /**
   * Gets an address, not a sourceId, and is also asked about addresses that match none of ids.
   */
  labelOf: (address: string) => string
  /** The wallet whose identity is just becoming the active one; null if there is none. */
  switching: string | null
  /**
   * Gets the sourceId of the identity to activate, the same value that switching is compared with.
   */
  onUse: (sourceId: string) => void
  /** Opens the app to trade the token. Only set for tokens that were launched on Quenrix's network. */
  onTrade?: () => void
}

/**
 * Adds before formatting, so that sums beyond the exact range of a number keep their last digits.
 * With dec 2, '1000' and '50' make 1050 units, which is 10.5 tokens. BigInt throws on text that is
 * not a whole number, so both arguments must be present.
 */
const sumText = (a: string, b: string, dec: number) => formatTokenAmount(BigInt(a) + BigInt(b), dec)

/** A token in the list, with its total and the amount in each wallet. */
export function TokenRow({ token, rate, ids, labelOf, switching, onUse, onTrade }: TokenRowProps) {
  // A token without by shows no wallet lines, and one without a numeric valueSats shows no worth.
  // If change24h is missing, the span gets the class for a rise, but its text is empty, so nothing
  // is seen.
  const { sym, name, icon, dec, confirmed, pending, by = [], valueSats, change24h, from } = token
  // When this gives a line, it replaces the token's own name, and the picture gives way to a "?",
  // so that the token does not pass for the coin whose name it uses.
  const borrowed = borrowedLine(token)
  return (
    <li className={styles.token}>
      <CoinMark src={borrowed ? null : quietPicture(picUrl(icon))} letter={borrowed ? '?' : sym} size={36} />
      <div className={styles.name}>
        <b>${sym}</b> {(borrowed ?? name) && <small>{borrowed ?? name}</small>}
      </div>
      <div className={styles.worth}>
        <b>{sumText(confirmed, pending, dec)}</b>
        {typeof valueSats === 'number' && (
          <small>
            {formatHoldingValue(valueSats, rate)}{' '}
            <span className={(change24h ?? 0) >= 0 ? 'mf-up' : 'mf-dn'}>{formatTokenChange(change24h)}</span>
          </small>
        )}
      </div>
      <ul className={styles.places}>
        {by.map((place) => {
          // May find nothing. The amount is still listed then, but without the highlight and
          // without a button, since there is no sourceId to switch to.
          const identity = ids.find(({ identityAddress }) => identityAddress === place.addr)
          // The text '0' is truthy, so it has to be ruled out by itself, or the line would say
          // that 0 are listed.
          const listed = place.listed && place.listed !== '0' ? ` (${formatTokenAmount(place.listed, dec)} listed)` : ''
          // During a switch, the buttons of all inactive wallets are disabled, but just the one
          // being activated looks busy. This keeps a second switch from being started here before
          // the first has ended.
          return (
            <li key={place.addr} className={identity?.active ? styles.active : undefined}>
              <span>
                {labelOf(place.addr)}: <b>{sumText(place.confirmed, place.pending ?? '0', dec)}</b>
                {listed}
              </span>
              {identity && !identity.active && (
                <Button
                  kind="quiet"
                  busy={switching === identity.sourceId}
                  disabled={switching !== null}
                  onClick={() => onUse(identity.sourceId)}
                >
                  use this wallet
                </Button>
              )}
            </li>
          )
        })}
      </ul>
      {pending !== '0' && (
        <p className={styles.pending}>
          {formatTokenAmount(pending, dec)} still waiting for the token index to confirm them.
        </p>
      )}
      {from !== undefined && (
        <p className={styles.pending}>
          The token index is not counting all of it right now. This is from {timeOrDay(from / 1_000)}.
        </p>
      )}
      {onTrade && (
        <Button className={styles.trade} onClick={onTrade}>
          Trade
        </Button>
      )}
    </li>
  )
}
