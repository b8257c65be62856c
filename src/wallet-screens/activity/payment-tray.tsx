import { useId } from 'react'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { dateFormat } from '#common/texts/date-format.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Tray } from '#ui/dialogs/tray.tsx'
import { Icon } from '#ui/icon.tsx'
import { Facts } from '#ui/lists/facts.tsx'
import { Sign } from '#ui/lists/sign.tsx'
import { AddressText } from '#ui/money/address-text.tsx'
import { Amount } from '#ui/money/amount.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { Face } from '#ui/people/face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { nameAndMark } from '../send/recipient.ts'
import styles from './activity.module.css'
import { activityAmount, activitySign, activityWords, partnerOf } from './line-texts.ts'

interface PaymentTrayProps {
  line: ActivityEntry
  usdPerBsv: number | undefined
  onClose: () => void
}

const day = dateFormat({ month: 'long', day: 'numeric', hour: 'numeric', minute: '2-digit' })

/**
 * A row for what the heading leaves out: the amount in BSV or, for less than a cent, "under $0.01". Without a price
 * there is no row, because the heading shows the BSV.
 */
function otherAmount(amount: ReturnType<typeof activityAmount>): Record<string, string> {
  if (!amount?.usd) return {}
  return amount.usd.startsWith('under') ? { Worth: amount.usd } : { BSV: amount.bsv }
}

/**
 * Records that go with a payment to somebody. The first address that other records pay often only gets the network's
 * share.
 */
const PAYS_SOMEBODY = /^(Tipped|Wrote a (note|radius) record)/

/** The details of one line of the history: its amount, address and transaction id. */
export function PaymentTray({ line, usdPerBsv, onClose }: PaymentTrayProps) {
  const id = useId()
  const { txid, time, delta, kind, group, what, counterparty, who, detail } = line
  const partner = partnerOf(line)
  const person = usePerson(partner)
  const name = person?.name ?? (who?.name || undefined)
  const { title } = activityWords(line, name)
  const amount = activityAmount(line, usdPerBsv)
  const isToPerson = name !== undefined && title === name
  return (
    <Tray labelledBy={id} onClose={onClose}>
      <IconButton label="Close" className={styles.close} onClick={onClose}>
        <Icon name="close" size={20} />
      </IconButton>
      <header className={styles.payment}>
        {isToPerson ? (
          <Face
            pic={person?.pic ?? null}
            name={name}
            who={partner}
            ring={person?.ring}
            size={64}
            quiet={kind !== 'sent'}
          />
        ) : (
          <Sign name={activitySign(line)} />
        )}
        {amount && <Amount sats={Math.abs(delta)} usd={usdPerBsv} way={delta > 0 ? 'in' : 'out'} alone />}
        <h2 id={id}>
          {isToPerson ? `${kind === 'sent' ? 'Sent to' : 'Received from'} ${name}` : title.replace(/^to /, 'Sent to ')}
        </h2>
        {detail && !isToPerson && !title.startsWith('to ') && <p>{detail}</p>}
        <p className={time ? undefined : styles.pending}>{time ? day.format(time * 1000) : 'Pending'}</p>
        {!time && <p>It has reached the network, and is usually final within an hour.</p>}
      </header>
      <Facts
        rows={{
          ...otherAmount(amount),
          ...(person && isToPerson && { Who: nameAndMark(person) }),
          ...(counterparty &&
            kind === 'sent' &&
            (group !== 'record' || PAYS_SOMEBODY.test(what ?? '')) && {
              Address: (
                <span className={styles.address}>
                  <AddressText address={counterparty} />
                </span>
              ),
            }),
          Transaction: <code>{txid.slice(0, 10)}…</code>,
        }}
      />
      <div className={styles.ways}>
        <Button wide onClick={() => openExternalUrl(explorerTxUrl(txid))}>
          See it on chain
        </Button>
        <CopyButton kind="quiet" text={txid}>
          Copy transaction id
        </CopyButton>
      </div>
    </Tray>
  )
}
