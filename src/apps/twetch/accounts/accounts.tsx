/*
 * Reads the user's wallets and shows an AccountCard for each, with the Twetch accounts in the open
 * and the rest folded away under Details. Two sources meet in a card: the wallet comes from the
 * read made here, its Sigils from the `state` that the parent passes in. A counter ties them
 * together. It goes up on the wallet-changed event and after a card reports new state, and it
 * serves as the version of the read.
 */
import { useEffect, useState } from 'react'
import { listen } from '#common/events.ts'
import { counted } from '#common/texts/numbers.ts'
import type { TwetchWallet } from '#common/types/facade-twetch.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { Empty } from '#ui/empty.tsx'
import { Details } from '#ui/lists/details.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { LinkBox } from '../link/link-box.tsx'
import styles from '../twetch.module.css'
import { AccountCard } from './account-card.tsx'

interface AccountsProps {
  state: WalletState
  onState: (state: WalletState) => void
}

/**
 * Either sign is enough: a wallet with `looksLikeTwetch` false still counts once it has a user id
 * such as 4242.
 */
const isAccount = ({ looksLikeTwetch, twetch }: TwetchWallet): boolean => looksLikeTwetch || Boolean(twetch?.userId)

/** Which recovery phrases of the user are Twetch accounts, and what can be done with each. */
export function Accounts({ state, onState }: AccountsProps) {
  const [changes, setChanges] = useState(0)
  const changed = () => setChanges((last) => last + 1)
  // Subscribes once, and what `listen` returns becomes the effect's cleanup. The updater form is
  // needed because this callback lives as long as the component and would otherwise keep adding to
  // the first count.
  useEffect(() => listen('quenrix:wallet-changed', () => setChanges((last) => last + 1)), [])
  const read = useRead('wallets', () => window.quenrix.wallet.twetchWallets(), { version: changes })

  const cardOf = (wallet: TwetchWallet) => (
    <AccountCard
      key={wallet.sourceId}
      wallet={wallet}
      sigils={state.sigils.filter(({ sourceId }) => sourceId === wallet.sourceId)}
      onState={(after) => {
        // Both calls are needed: the parent's state renews the Sigils on the cards, while
        // `changed` renews the wallet list, which is not taken from that state.
        onState(after)
        changed()
      }}
    />
  )
  return (
    <ReadView
      read={read}
      loading="Reading your wallets…"
      empty={
        <Empty
          title="No recovery phrases here"
          text="A Twetch account is a recovery phrase. Import yours (Settings → Add a wallet) and it shows here."
        />
      }
    >
      {(wallets) => {
        // The same predicate makes both lists, so a wallet lands in exactly one of them.
        const others = wallets.filter((wallet) => !isAccount(wallet))
        return (
          <>
            <LinkBox />
            {wallets.filter(isAccount).map(cardOf)}
            {others.length > 0 && (
              <Details name={`${counted(others.length, 'other wallet')} with no sign of Twetch`}>
                <div className={styles.stack}>{others.map(cardOf)}</div>
              </Details>
            )}
            <Details>
              <p className={styles.quiet}>
                A Twetch phrase signs as its account key (m/0/0), and Twetch sends its Zevizo to m/0/1. Quenrix watches
                both. Twetch is asked which account a phrase is only when you press Ask Twetch, one phrase at a time.
                Confirm signs Twetch's own sign-in with the account key, so Twetch says which account is yours. Nothing
                else is signed and nothing moves.
              </p>
            </Details>
          </>
        )
      }}
    </ReadView>
  )
}
