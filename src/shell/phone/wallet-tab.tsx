import type { WalletState } from '#common/types/wallet.ts'
import { QrAddressCard } from '#ui/coins/qr-address-card.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './open-shell.module.css'

/** The wallet's home: where money can be sent to. */
export function WalletTab({ wallet }: { wallet: WalletState }) {
  const target = useRead(wallet.settings.identitySourceId, (sourceId) => window.quenrix.wallet.receiveAddress(sourceId))
  return (
    <section className={styles.panel}>
      <h1>Receive BSV</h1>
      <ReadView read={target} loading="Getting your address…" empty="This wallet has no address.">
        {({ address }) => <QrAddressCard what="BSV" address={address} />}
      </ReadView>
    </section>
  )
}
