import { useSyncExternalStore } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { useLand, useStore } from '../use-land.ts'
import styles from './deeds.module.css'
import { queuedParcels } from './queue.ts'

/** Asks the user to accept a price that they have not seen yet. */
export function PriceQuestion() {
  const { founding } = useLand()
  const { question } = useStore(founding)
  if (!question) return null
  const { ids, sats } = question
  const [only, ...others] = ids
  const found = () => {
    founding.dismiss()
    void (only && others.length === 0 ? founding.foundOne(only, sats) : founding.foundMany(ids, sats))
  }
  return (
    <Ask
      question={`Found ${others.length === 0 ? `plot ${only}` : counted(ids.length, 'plot')}?`}
      facts={{ 'You pay': sats > 0 ? `${groupDigits(sats)} sats` : 'nothing', Beside: "the network's fee" }}
      yes="Found"
      onYes={found}
      onClose={() => founding.dismiss()}
    />
  )
}

/** Offers plots that an earlier version had queued for buying. */
export function QueueNotice() {
  const { founding } = useLand()
  const queue = useSyncExternalStore(queuedParcels.subscribe, queuedParcels.all)
  if (queue.length === 0) return null
  const ids = queue.map(({ parcel }) => parcel)
  return (
    <div className={styles.progress}>
      <p>{counted(ids.length, 'plot')} waiting to be bought from before. They go all at once now.</p>
      <Buttons>
        <Button onClick={() => queuedParcels.drop(() => true)}>Clear</Button>
        <Button kind="main" onClick={() => void founding.ask(ids)}>
          Buy them
        </Button>
      </Buttons>
    </div>
  )
}
