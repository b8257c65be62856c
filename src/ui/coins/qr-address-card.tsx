import type { ReactNode } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { Spinner } from '#ui/spinner.tsx'
import styles from './qr-address-card.module.css'
import { QrCode } from './qr-code.tsx'

interface QrAddressCardProps {
  /** None while it is being fetched. */
  address: string | null | undefined
  /** The coin or asset it receives. */
  what: string
  note?: ReactNode
  /** The address of an explorer's page. */
  explorer?: string | null | undefined
  extra?: ReactNode
}

/** One receiving address: to scan, to read, to copy. */
export function QrAddressCard({ address, what, note, explorer, extra }: QrAddressCardProps) {
  if (!address) return <Spinner label="Getting your address…" />
  return (
    <div className={styles.card}>
      <QrCode text={address} label={`${what} address as a QR code`} />
      <code className={styles.address} style={{ maxWidth: `${evenLines(address)}ch` }}>
        {address}
      </code>
      <CopyButton text={address}>Copy address</CopyButton>
      {extra}
      {(note || explorer) && (
        <div className={styles.foot}>
          {note}
          {note && explorer && ' '}
          {explorer && (
            <Button kind="quiet" onClick={() => openExternalUrl(explorer)}>
              See it on an explorer
            </Button>
          )}
        </div>
      )}
    </div>
  )
}

/** The width at which a long address breaks into lines of one length. */
const evenLines = ({ length }: string): number => Math.ceil(length / Math.ceil(length / 35)) + 0.5
