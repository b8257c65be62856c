import type { ReactNode } from 'react'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { announce } from '#common/events.ts'
import { timeAndDay } from '#common/texts/ages.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { SendResult } from '#common/types/payments.ts'
import type { PublicSource } from '#common/types/wallet.ts'
import type { KnownPerson } from '#people/known-person.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { TaskFoot } from '#ui/frame/task-page.tsx'
import { Icon } from '#ui/icon.tsx'
import { Details } from '#ui/lists/details.tsx'
import { AddressText } from '#ui/money/address-text.tsx'
import { Amount } from '#ui/money/amount.tsx'
import { Outcome } from '#ui/money/outcome.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { Face } from '#ui/people/face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { receiverName } from './recipient.ts'
import styles from './send.module.css'

/** The result of a payment to a person or a paymail. */
export interface Paid {
  to: string
  /** The identity key of the person who was paid, if known. */
  key?: string
  satoshis: number
  /** A sentence about the payment, for the user. */
  told: string
  /** What still has to happen, such as the receiver accepting the money. */
  more?: string
  /** The time of the payment, if it had already been made earlier and nothing was paid now. */
  before?: number
}

/** Tells the user that a payment they repeated had already gone out. */
export const wentOut = (at: number): string => `It already went out at ${timeAndDay(at / 1000)}.`
export const NOT_AGAIN = 'Nothing was paid now. Send it again to pay a second time.'

interface SentProps {
  usdPerBsv: number | undefined
  onAgain: () => void
}

/** The page that the user sees after paying a person or a paymail. */
export function PaidPage({ paid, ...rest }: SentProps & { paid: Paid }) {
  const who = usePerson(paid.key)
  return (
    <Sent
      {...rest}
      name={paid.to}
      who={who}
      satoshis={paid.satoshis}
      title={`Sent ${formatBsv(paid.satoshis)} BSV to ${receiverName(paid.to, who)}`}
      line={paid.more}
      before={paid.before}
    >
      <p>{paid.told}</p>
    </Sent>
  )
}

interface SentPageProps extends SentProps {
  result: SendResult
  to: string
  sources: readonly PublicSource[]
}

/** The page that the user sees after paying an address. */
export function SentPage({ result, to, sources, ...rest }: SentPageProps) {
  const labelOf = (sourceId: string) => sources.find(({ id }) => id === sourceId)?.label
  const { txid, satoshisSent, inputsUsed, fee, change, changeOutputs, changeSourceId } = result
  const drawnFrom = result.sourcesUsed.map((id) => labelOf(id) ?? 'a wallet').join(', ')
  return (
    <Sent
      {...rest}
      name=""
      satoshis={satoshisSent}
      before={result.before}
      title={`Sent ${formatBsv(satoshisSent)} BSV.`}
      line={
        <>
          to <AddressText address={to} />
        </>
      }
    >
      <p>
        Drawn from {drawnFrom} using {inputsUsed} {inputsUsed === 1 ? 'coin' : 'coins'}. Network fee {groupDigits(fee)}{' '}
        satoshis.
      </p>
      {change > 0 && (
        <p>
          {formatBsv(change)} BSV is on its way back as change{changeOutputs > 1 && ` in ${changeOutputs} coins`} to{' '}
          {labelOf(changeSourceId) ?? 'your Quenrix wallet'}. It is already in your balance and spendable now; it
          confirms with the next block.
        </p>
      )}
      <code className={styles.txid}>{txid}</code>
      <div className={styles.row}>
        <CopyButton text={txid}>Copy transaction id</CopyButton>
        <Button onClick={() => openExternalUrl(explorerTxUrl(txid))}>See it on Vetchmoor</Button>
      </div>
    </Sent>
  )
}

interface PageProps extends SentProps {
  name: string
  who?: KnownPerson | null
  satoshis: number
  title: string
  line: ReactNode
  before?: number
  /** The details of the payment, which the user can unfold. */
  children: ReactNode
}

function Sent({ usdPerBsv, who, name, satoshis, title, line, before, onAgain, children }: PageProps) {
  return (
    <>
      <div className={styles.sent}>
        <Outcome
          done
          focused
          picture={
            name ? (
              <Face pic={who?.pic ?? null} name={who?.name ?? name} who={who?.address} ring={who?.ring} size={96} />
            ) : (
              <span className={styles.mark}>
                <Icon name="send" size={36} />
              </span>
            )
          }
          amount={<Amount sats={satoshis} usd={usdPerBsv} alone />}
          title={before === undefined ? title : wentOut(before)}
          line={before === undefined ? line : NOT_AGAIN}
        />
      </div>
      <TaskFoot>
        <Details>{children}</Details>
        <Button kind="main" wide onClick={() => announce('quenrix:tab', 'assets')}>
          Done
        </Button>
        <Button kind="quiet" onClick={onAgain}>
          Send something else
        </Button>
      </TaskFoot>
    </>
  )
}
