import { formatBsv } from '#common/texts/money.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { TaskFoot } from '#ui/frame/task-page.tsx'
import { Amount } from '#ui/money/amount.tsx'
import { Outcome } from '#ui/money/outcome.tsx'
import { wantsSecondLook } from '#ui/money/second-look.tsx'
import { Notice } from '#ui/notice.tsx'
import { Face } from '#ui/people/face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import type { Arrival } from './use-arrivals.ts'

interface ArrivedProps {
  arrival: Arrival
  /** A text about a payment that the user has accepted: "1,200 sats are yours." */
  said: string | null
  onDone: () => void
}

/** Shows in large letters that money has arrived, so that the payer can read it, too. */
export function Arrived({ arrival: { satoshis, sender, name }, said, onDone }: ArrivedProps) {
  const person = usePerson(sender)
  const price = useBsvPrice()
  const from = person?.name ?? name
  /**
   * Whether the sum is worth a trick. A dishonest payer can see to it that a payment never gets into a block, for
   * example with too small a fee.
   */
  const isLarge = wantsSecondLook(satoshis, price?.usd)
  return (
    <>
      <Outcome
        sky
        done={!isLarge}
        picture={
          person ? (
            <Face pic={person.pic} name={person.name} who={person.address} ring={person.ring} size={128} quiet />
          ) : from ? (
            <Face pic={null} name={from} size={128} />
          ) : (
            <img src="./brand/bsv-icon.svg" alt="" width={128} height={128} />
          )
        }
        amount={<Amount sats={satoshis} usd={price?.usd} way="in" large alone />}
        title={from ? `from ${from}` : 'Received'}
        line={
          said ? (
            <>
              {formatBsv(satoshis)} BSV · <span>{said}</span>
            </>
          ) : (
            `${formatBsv(satoshis)} BSV · Just now`
          )
        }
      />
      <TaskFoot stays>
        {isLarge && (
          <Notice sign="clock" title="It may not be final yet.">
            Before you hand anything over, wait until this payment is no longer “Pending” in your activity.
          </Notice>
        )}
        <Button kind="main" wide onClick={onDone}>
          Done
        </Button>
      </TaskFoot>
    </>
  )
}
