/*
 * Feeds the home screen's list from the coins hub and turns unknown values into null, so that they
 * are not taken for zero. It reads nothing itself: presses go back to the hub, which opens the
 * dialog or reloads. Beneath the coins it explains why a wallet has none on other chains, or whose
 * coins are shown.
 */
import { CHAIN_COINS } from '#chains/catalogue/coins.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { useCoinsHub } from '#ui/coins/coins-hub.ts'
import { useOnline } from '#ui/page/use-online.ts'
import { chainHoldings } from '../../home/holding.ts'
import { HomeTokenList } from '../../home/home-token-list.tsx'
import styles from './lists.module.css'

/** The list of money and tokens on the home screen. */
export default function HomeTokens({ onManage }: { onManage: () => void }) {
  const hub = useCoinsHub()
  const online = useOnline()
  // Outside a provider there is no hub and nothing to list. This return must stay below both
  // hooks, because React needs them to run in the same order in each render.
  if (!hub) return null
  const { state, rate, mnee, mneeError, rows, rowsError, chains, hasOtherChains, active, open, reload } = hub
  // The hub has the chain coins of one wallet. If another shown wallet can have its own, `isHeld`
  // goes from false to null below, since an empty balance here says nothing about that wallet.
  const coins = chainHoldings(chains)
  return (
    <HomeTokenList
      rate={rate}
      mnee={mnee}
      mneeError={mneeError}
      rows={rows}
      onManage={onManage}
      // Without a network, don't show this error above the last known tokens. The app already says that the phone is
      // offline.
      rowsError={online || !rows ? rowsError : null}
      total={state.lastRefresh ? hub.total : null}
      chains={hasOtherChains ? coins.map((coin) => ({ ...coin, isHeld: coin.isHeld || null })) : coins}
      noChains={
        <>
          {/single key/i.test(chains.accounts?.why ?? '') && <Elsewhere />}
          {hasOtherChains && active && coins.length > 0 && (
            <p className="quiet">
              Solana, Ethereum and the other chains: only what <b>{active.label}</b> holds. Choose another wallet above
              to see its own.
            </p>
          )}
        </>
      }
      onOpen={open}
      onReadAgain={reload}
    />
  )
}

const LOGOS = [...new Map(CHAIN_COINS.map((coin) => [coin.logo, coin])).values()]

const Elsewhere = () => (
  <div className={styles.elsewhere}>
    <span>
      {LOGOS.map(({ id, logo, letter }) => (
        <CoinMark key={id} src={logo} letter={letter} size={15} />
      ))}
    </span>
    Solana, Ethereum, Hyperliquid, Bells, Saito and USDC are on wallets made from a recovery phrase. This one is a
    single key.
  </div>
)
