import type { ReactNode } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Icon } from '#ui/icon.tsx'
import { AddressText } from '#ui/money/address-text.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { Spinner } from '#ui/spinner.tsx'
import styles from './qr-address-card.module.css'
import { QrCode } from './qr-code.tsx'

interface QrAddressCardProps {
  /** Missing while the address is being fetched. */
  address: string | null | undefined
  /** What the address is for, such as "BSV" or "Posting pocket". */
  what: string
  note?: ReactNode
  /** The web page of an explorer that shows this address. */
  explorer?: string | null
  extra?: ReactNode
}

/** One receiving address: to scan, to read, to copy. */
export function QrAddressCard({ address, what, note, explorer, extra }: QrAddressCardProps) {
  if (!address) return <Spinner label="Getting your address…" />
  return (
    <div className={styles.card}>
      <QrPaper address={address} what={what} />
      <CopyButton text={address} icon={<Icon name="copy" size={16} />}>
        Copy address
      </CopyButton>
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

interface QrPaperProps {
  address: string
  what: string
  /** A title for the address: "Your Quenrix address". */
  caption?: ReactNode
}

/** An address as a QR code on white, large enough to be scanned across a counter. */
export const QrPaper = ({ address, what, caption }: QrPaperProps) => (
  <figure className={styles.paper}>
    <QrCode text={address} label={`${what} address as a QR code`} />
    <figcaption>
      {caption && <b>{caption}</b>}
      <AddressText address={address} />
    </figcaption>
  </figure>
)
