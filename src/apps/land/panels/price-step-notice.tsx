/*
 * Looks once, when mounted, for a rise in the price of land and shows it in a tray. Nothing is
 * drawn while the answer is pending or if there is no new step. Both the tray's own closing and
 * the button run the same function, which marks the step as seen.
 */
import { useEffect, useId, useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Tray } from '#ui/dialogs/tray.tsx'
import { useLand, useStore } from '../use-land.ts'
import styles from './panels.module.css'
import { newPriceStep, type PriceStep, priceStepSeen, priceStepText, priceWords } from './price-step.ts'

/**
 * Tells the user that the price of land has risen, until they close the notice. Then it stays away until the next rise.
 */
export function PriceStepNotice() {
  const { isFounder } = useStore(useLand().own)
  const [step, setStep] = useState<PriceStep | null>(null)
  const id = useId()
  useEffect(() => {
    // Keeps an answer that arrives after unmounting from setting state. Such a step is not marked
    // as seen either, as only closing the notice does that.
    let isOpen = true
    void newPriceStep().then((found) => isOpen && setStep(found))
    return () => {
      isOpen = false
    }
  }, [])
  if (!step) return null
  const close = () => {
    priceStepSeen(step)
    setStep(null)
  }
  return (
    <Tray labelledBy={id} onClose={close}>
      <header className={styles.step}>
        <small id={id}>Land just went up</small>
        <h2>
          {priceWords(step.tier.usd)} <span>a plot</span>
        </h2>
        <p>{priceStepText(step, isFounder)}</p>
      </header>
      <Button wide kind="main" onClick={close}>
        Got it
      </Button>
    </Tray>
  )
}
