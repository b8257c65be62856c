import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { usePriceText } from '#ui/money/price.tsx'
import { useSecondLook } from '#ui/money/second-look.tsx'
import { isUnderWay } from '../deeds/founding.ts'
import { useLand, useStore } from '../use-land.ts'
import styles from './card.module.css'
import { offerAll, offerOne } from './offer.ts'
import type { Parcels } from './parcels.ts'

/** Buttons that buy the first unclaimed plot of the open district, or all that the user may still found today. */
export function BuyButtons({ parcels }: { parcels: Parcels | undefined }) {
  const { founding, own } = useLand()
  const { step, run } = useStore(founding)
  const { isFounder } = useStore(own)
  const one = offerOne(parcels)
  const all = offerAll(parcels, isFounder)
  const [first] = one.ids
  const isOff = run?.running === true || isUnderWay(step) || parcels?.quote?.mayFound === false
  const { look, asking } = useSecondLook()
  const priceText = usePriceText()
  const buyAll = () => {
    if (!all) return
    const { ids, sats } = all
    if (sats === null) return void founding.ask(ids)
    look({
      satoshis: sats,
      question: `Buy ${groupDigits(ids.length)} plots?`,
      facts: { 'You pay': `${priceText(sats)}, and the deeds' fees` },
      yes: `Buy for ${priceText(sats)}`,
      go: () => founding.foundMany(ids, sats),
    })
  }
  return (
    <div className={styles.buttons}>
      <Button
        wide
        kind="main"
        disabled={isOff || !first}
        title={one.sats ? `You pay ${priceText(one.sats)}` : undefined}
        onClick={() => first && void founding.foundOne(first, one.sats)}
      >
        {one.label}
      </Button>
      {all && !step && (
        <Button wide disabled={isOff || all.ids.length === 0} onClick={buyAll}>
          {all.label}
        </Button>
      )}
      {asking}
    </div>
  )
}
