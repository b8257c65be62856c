/*
 * Shows what the house holds and spends, and offers the top-up, the collection and the day's
 * budget. The outer component owns the read, repeated every minute, and passes its answer down
 * with a function that asks for a fresh one. Below it, one shared piece of work serves all the
 * cards, so a payment, a collection and a budget change can't be started side by side. Each of
 * them ends by asking for a new read: after a delay for money that has moved, at once for the
 * budget.
 */
import { type MouseEvent, useState } from 'react'
import { agreeToNetwork } from '#chain/payments/known-payees.ts'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { later, now } from '#common/clock.ts'
import { cleanErrorText, Failure } from '#common/errors.ts'
import { counted } from '#common/texts/numbers.ts'
import { shortAddress } from '#common/texts/short-text.ts'
import { SATS } from '#common/texts/typed-amount.ts'
import { alreadyPaid, type PaidOnce, payOnce } from '#people/paying/pay-once.ts'
import { Button } from '#ui/controls/button.tsx'
import { useSecondPress } from '#ui/controls/second-press.ts'
import { Told } from '#ui/frame/told.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { useTellWhoLeft, useToldWork } from '#ui/use-work.ts'
import { wholeOf } from '../amounts.ts'
import { askHouse, Budget, Collected, type HouseAnswer, order } from '../answers.ts'
import { DayChart } from '../charts/day-chart.tsx'
import { bsvText, groupedCount, megabytes } from '../formats.ts'
import { collectedText, topUpFailure, worthOf, writingFor } from '../house.ts'
import { EARNED_COLOR } from '../numbers.ts'
import { Hero, Panel, Tile, Tiles } from '../parts.tsx'
import styles from './pages.module.css'

const EVERY_MS = 60_000
/** How long the reader takes to list a payment. */
const LISTED_AFTER_MS = 6000
/**
 * How long after a finished collection the numbers are read again, so that they can show its
 * result.
 */
const SWEPT_AFTER_MS = 4000

type Task = 'read' | 'pay' | 'collect' | 'budget'

/**
 * Shows the house, the wallet that pays for putting people's records on chain: what it holds, and what keeps it filled.
 */
export function HousePage() {
  // Counts the reads asked for beyond the timed ones. It is the read's `version`, so a higher
  // count brings a new read, and from the first such request on `askHouse` gets true, for the
  // timed reads too.
  const [fresh, setFresh] = useState(0)
  const house = useRead('house', () => askHouse(fresh > 0), { every: EVERY_MS, version: fresh })
  // Adds to the latest count and not to the one seen at render, so a delayed call from an older
  // render still moves it on.
  const again = () => setFresh((last) => last + 1)
  return (
    <ReadView read={house} loading="Reading the house’s numbers…" empty={null}>
      {(answer) =>
        answer.configured ? (
          <House house={answer} reading={house.reading} again={again} />
        ) : (
          <p className="quiet">This network’s reader keeps no house.</p>
        )
      }
    </ReadView>
  )
}

interface HouseProps {
  house: HouseAnswer
  reading: boolean
  /**
   * Only asks for a new read. It returns before the new numbers are there.
   */
  again: () => void
}

function House({ house, reading, again }: HouseProps) {
  // Called once for all the cards, which is why they share one `busy` state and one line of news
  // at the foot of the page.
  const { tell, news, busy, run } = useToldWork()
  const [task, setTask] = useState<Task | null>(null)
  /** Does one task at a time, across all the cards. */
  const work = (name: Task, does: () => Promise<void>) =>
    run(async () => {
      setTask(name)
      // The task is cleared on failure too, and `finally` passes the error on to `run`. Without
      // this, the name of a finished task would stay behind.
      await does().finally(() => setTask(null))
    })
  // `holds` can be empty, and the page then says "Not known" and leaves out the unit. `may` can be
  // missing, which hides the Collect button and the budget field just as a refusal does.
  const { holds, today, daysLeft, waiting, may } = house
  // Today is not among `house.days`, so it is added at the end from today's spending. Its date is
  // the UTC one, in line with a budget that turns at midnight UTC: at 20:30 on December 24, five
  // hours behind UTC, the day added is already December 25. With no earlier days the list has one
  // entry and the chart is left out.
  const shown = [...house.days, { day: new Date(now()).toISOString().slice(0, 10), sats: today.spent }]
  // What the top-up and budget cards have in common. The task counts only while work is running,
  // so the cards can take null to mean that nothing is.
  const shared = { house, task: busy ? task : null, work }
  return (
    <>
      {house.low && (
        <Notice tone="warn" title="The house is low.">
          {house.lowWhy}
        </Notice>
      )}
      <Hero label="The house holds" value={holds ? groupedCount(holds.sats) : 'Not known'} unit={holds ? 'sats' : ''}>
        <span>
          {holds
            ? [
                worthOf(holds),
                `about ${holds.mb === undefined ? writingFor(holds.sats, house) : megabytes(holds.mb)} of writing`,
              ]
                .filter(Boolean)
                .join(' · ')
            : 'The chain did not answer just now. Read again in a moment.'}
        </span>
        <Button busy={reading} disabled={busy} onClick={again}>
          Read again
        </Button>
      </Hero>
      <Tiles>
        <Tile
          label="Spent today"
          value={groupedCount(today.spent)}
          sub={`of ${groupedCount(today.budget)} sats a day`}
        />
        <Tile
          label="At the week’s rate"
          value={daysLeft === null ? 'No rate yet' : counted(daysLeft, 'day')}
          sub={daysLeft === null ? 'nothing spent to count by' : `left, at ${groupedCount(house.aDay)} sats a day`}
        />
      </Tiles>
      <TopUp {...shared} onPaid={() => later(LISTED_AFTER_MS, again)} />
      <Panel title="Waiting to be collected">
        <dl className={styles.waiting}>
          <Waiting
            name="Gifts"
            value={waiting.gifts ? `${groupedCount(waiting.gifts.sats)} sats` : 'Not known'}
            detail={
              waiting.gifts
                ? [
                    worthOf(waiting.gifts),
                    `${counted(waiting.gifts.coins, 'gift')} at the gift address ${shortAddress(house.giftAddress)}`,
                  ]
                : ['the chain did not answer']
            }
          />
          <Waiting
            name="Ombrick paid in sats"
            value={counted(waiting.payments.names, 'cache')}
            detail={['each paid to an address of its own; Collect looks at each']}
          />
        </dl>
        {may?.collect ? (
          <>
            <Button
              busy={shared.task === 'collect'}
              disabled={busy}
              onClick={() =>
                work('collect', async () => {
                  // If the order fails, nothing below it runs: no result is told and no extra read
                  // is planned.
                  tell(collectedText(await order('/admin/house/collect', Collected)))
                  later(SWEPT_AFTER_MS, again)
                })
              }
            >
              Collect
            </Button>
            <p className="quiet">
              {house.collectsGifts
                ? 'Moves what is waiting into the coins the house pays from. Both are the house’s own.'
                : 'Brings in Ombrick’s payments. The gifts stay at the gift address for now.'}
            </p>
          </>
        ) : (
          <p className="quiet">#0 or #1 collects.</p>
        )}
      </Panel>
      <DayBudget
        {...shared}
        onSet={(sats) => {
          tell({ tone: 'good', text: `The house writes up to ${groupedCount(sats)} sats a day from now.` })
          // Once the typed text is cleared, the budget field shows the number last read. Without
          // this read it would go back to the old budget until the next timed one.
          again()
        }}
      />
      {shown.length > 1 && (
        <Panel title="Spent" line="sats a day, the last week and today">
          <DayChart
            days={shown.map(({ day }) => day)}
            lines={[{ id: 'spent', name: 'Spent', color: EARNED_COLOR, values: shown.map(({ sats }) => sats) }]}
            height={170}
            unit="sats"
            label="What the house spent a day, the last seven days and today"
          />
        </Panel>
      )}
      <Told {...news} />
    </>
  )
}

/**
 * One entry in the list of what is waiting. Empty details are dropped, so that a missing worth
 * leaves no stray dot.
 */
const Waiting = ({ name, value, detail }: { name: string; value: string; detail: readonly string[] }) => (
  <div>
    <dt>{name}</dt>
    <dd>{value}</dd>
    <dd className="quiet">{detail.filter(Boolean).join(' · ')}</dd>
  </div>
)

interface CardProps {
  house: HouseAnswer
  /**
   * The task that is running, whichever card started it, or null. A card disables its button for
   * any task but shows it as busy only for its own.
   */
  task: Task | null
  /**
   * Returns nothing to wait for, so whatever must follow the work belongs inside `does`.
   */
  work: (name: Task, does: () => Promise<void>) => void
}

/** Pays into the house with two presses; before the second, the button names the amount. */
function TopUp({ house, task, work, onPaid }: CardProps & { onPaid: () => void }) {
  const [text, setText] = useState('')
  // The amount is kept with the payment because the field is emptied after paying, and the line
  // below the button still has to name it.
  const [paid, setPaid] = useState<(PaidOnce & { sats: number }) | null>(null)
  const tellWhoLeft = useTellWhoLeft()
  // Text that can't be read as a whole number counts as 0, which `pay` turns down. "2,000" gives
  // 2000.
  const sats = wholeOf(text, 'sats') ?? 0
  // The key joins the address and the amount, so that a first press stands for that one payment.
  // If either changes before the second press, the key is a different one.
  const { isArmed, press } = useSecondPress(`${house.address} ${sats}`)
  const pay = (event: MouseEvent) => {
    // Decided at the click, before any work starts. With an amount of 0 `press` isn't called, so
    // an empty field can't arm the button.
    const isSecond = sats > 0 && press(event)
    work('pay', async () => {
      // Thrown outside the `try`, so this question reaches the user as it stands and isn't
      // reworded by `topUpFailure`.
      if (!(sats > 0)) throw new Failure('invalid', 'How many sats to put into the house?')
      // A first press ends here. It has armed the button, and no money has moved.
      if (!isSecond) return
      try {
        // Has to come before the payment. If the user refuses a new address, this throws, and
        // `payOnce` is never reached.
        await agreeToNetwork('top-up', { payTo: house.address }, sats)
        // The result may be a payment made earlier, marked by `isFromBefore`. The news and the
        // line below the button then say that it was already paid instead of announcing a new one.
        const kept = await payOnce({ to: house.address, satoshis: sats })
        setPaid({ ...kept, sats })
        // This `text` is the news, and it hides the field's `text` within the block.
        const text = kept.isFromBefore ? alreadyPaid('The house') : `Sent ${groupedCount(sats)} sats to the house.`
        tellWhoLeft({ tone: 'good', text })
        // Emptying the field brings the amount back to 0, so the button returns to its plain
        // label.
        setText('')
        onPaid()
      } catch (error) {
        // The user gets the reworded message, while the original error stays attached as the
        // cause.
        throw new Error(topUpFailure(cleanErrorText(error)), { cause: error })
      }
    })
  }
  const label = isArmed
    ? `Yes, send ${groupedCount(sats)} sats to the house`
    : `Top up for everyone${sats > 0 ? `: ${bsvText(sats)} BSV` : ''}`
  return (
    <Panel title="Top up for everyone">
      <AmountField label="Sats to put into the house" unit={SATS} value={text} onChange={setText} />
      <Button kind="main" wide busy={task === 'pay'} disabled={task !== null || !house.address} onClick={pay}>
        {task === 'pay' ? 'Sending…' : label}
      </Button>
      <p className="quiet">
        From the wallet you are on to the house’s own address, {shortAddress(house.address)}.
        {sats > 0 && ` That is about ${writingFor(sats, house)} of writing.`}
      </p>
      {paid && (
        <p role="status">
          {paid.isFromBefore ? alreadyPaid('They') : `Sent ${groupedCount(paid.sats)} sats:`}{' '}
          <a href={explorerTxUrl(paid.txid)} target="_blank" rel="noreferrer">
            {paid.txid.slice(0, 12)}…
          </a>{' '}
          It shows in what the house holds once the network lists it.
        </p>
      )}
    </Panel>
  )
}

/**
 * Everyone sees the budget and what is left of it. The field and the button appear only if the
 * answer allows this user to set it.
 */
function DayBudget({ house, task, work, onSet }: CardProps & { onSet: (sats: number) => void }) {
  const { budget, left } = house.today
  // Null means that nothing has been typed, so the field follows the budget of each new read.
  // Typed text takes precedence, even when it is empty, because `??` replaces only null and
  // undefined.
  const [typed, setTyped] = useState<string | null>(null)
  const text = typed ?? groupedCount(budget)
  // An empty field stands for a budget of 0, which can be sent. Text that isn't a whole number
  // gives null, which disables the button, as does the budget already in force.
  const sats = text.trim() === '' ? 0 : wholeOf(text, 'sats')
  return (
    <Panel title="The day’s budget">
      <p className="quiet">
        The most the house writes in a day, whoever asks: {groupedCount(budget)} sats, about {writingFor(budget, house)}
        . {groupedCount(left)} left today. The day turns at midnight UTC.
      </p>
      {house.may?.budget ? (
        <>
          <AmountField label="Sats a day" unit={SATS} value={text} onChange={setTyped} />
          <Button
            busy={task === 'budget'}
            disabled={task !== null || sats === null || sats === budget}
            onClick={() =>
              work('budget', async () => {
                // What is told afterwards is the budget in the reply, not the number that was
                // typed.
                const { dailyBudget } = await order('/admin/house/budget', Budget, { sats })
                setTyped(null)
                onSet(dailyBudget)
              })
            }
          >
            Set the budget
          </Button>
        </>
      ) : (
        <p className="quiet">#0 or #1 sets it.</p>
      )}
    </Panel>
  )
}
