// The tab "Receive" of each kind of asset.
import type { ChainCoin } from '#chains/catalogue/coins.ts'
import { mneeFeesText, readMneeFees } from '#chains/catalogue/mnee-reader.ts'
import { hosts } from '#common/hosts.ts'
import { record, words } from '#common/shape.ts'
import { readOwnNumbers } from '#people/numbers.ts'
import { askReader } from '#reader/answer.ts'
import type { CoinsHub } from '#ui/coins/coins-hub.ts'
import { QrAddressCard } from '#ui/coins/qr-address-card.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './asset-dialog.module.css'

/**
 * Either note can be missing. The filter drops it, so no stray space is left over.
 */
export const ChainReceive = ({ coin, address }: { coin: ChainCoin; address: string }) => (
  <QrAddressCard
    address={address}
    what={coin.name}
    note={[coin.receiveNote, coin.alsoReceives].filter(Boolean).join(' ')}
  />
)

/**
 * The three readings are independent: the address appears as soon as it is known, and a slow or
 * failed name or paymail just leaves its paragraph out.
 */
export function BsvReceive() {
  const target = useRead('address', () => window.quenrix.wallet.receiveAddress())
  const { data: name } = useRead('name', readOwnName)
  const { data: paymails } = useRead('paymail', () => window.quenrix.paymail.mine(hosts.reader))
  // Undefined while reading, or an answer that isn't a list, gives no paymail. Of several, the
  // first is shown.
  const [paymail] = Array.isArray(paymails) ? paymails : []
  return (
    <>
      <ReadView read={target} loading="Getting your address…" empty="This wallet has no address.">
        {({ address }) => <QrAddressCard address={address} what="BSV" />}
      </ReadView>
      <div className={styles.foot}>
        {name && (
          <p>
            Or tell people your name: <b>{name}</b>
          </p>
        )}
        {paymail && (
          <>
            <p>
              Any BSV wallet can pay your paymail: <b>{paymail}</b>
            </p>
            <CopyButton text={paymail}>Copy paymail</CopyButton>
          </>
        )}
      </div>
    </>
  )
}

/** Returns the handle or number by which others can pay this identity: "$ann" or "#12". null if neither was found. */
async function readOwnName(): Promise<string | null> {
  // If this call fails, the whole function fails, since both lookups below need the address.
  const { address } = await window.quenrix.wallet.identityAddress()
  // Both lookups run at once, and each catches its own error. One service that is down therefore
  // doesn't hide what the other found: a failed list of numbers becomes empty, and `number` is
  // then undefined.
  const [named, [number]] = await Promise.all([
    askReader(`/api/names/for/${address}`, record({ name: words })).catch(() => null),
    readOwnNumbers(address).catch(() => []),
  ])
  // A name wins over a number when the identity has both.
  if (named) return `$${named.name}`
  // Compared with undefined, not tested for truth, so that a number 0 would still give "#0".
  return number === undefined ? null : `#${number}`
}

/** Shows the address of the active identity, where tokens and MNEE are received. */
export function IdentityReceive({ hub, what }: { hub: CoinsHub; what: 'MNEE' | 'tokens' }) {
  const { active } = hub
  const isMnee = what === 'MNEE'
  // The fees matter for MNEE alone, so for tokens the key is null. Until they are read, the list
  // is empty and the sentence about fees is left out, rather than showing a wrong cost.
  const { data: fees = [] } = useRead(isMnee ? 'fees' : null, readMneeFees)
  // The address is undefined while there is no active identity, and the card has to cope with
  // that. The label is shown so that a user with several identities sees which one receives.
  return (
    <QrAddressCard
      address={active?.identityAddress}
      what={what}
      note={
        <>
          {isMnee ? 'MNEE comes to your Quenrix address' : 'Tokens on BSV come to your Quenrix address'}
          {active?.label && (
            <>
              {' '}
              (<b>{active.label}</b>)
            </>
          )}
          .{isMnee && fees.length > 0 && ` Sending MNEE costs a fee on top: ${mneeFeesText(fees)}.`}
        </>
      }
    />
  )
}
