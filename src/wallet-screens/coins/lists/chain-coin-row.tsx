/*
 * Renders one row for each main coin of the other chains, with its balance, its worth and the
 * number of its known tokens. The wallet's Solana address decides whether there are rows at all.
 * Without one, a wallet made from a single key gets a note, and any other case, such as accounts
 * that are still being read, shows nothing.
 */
import { CHAIN_COINS, type ChainCoin } from '#chains/catalogue/coins.ts'
import { formatUsdAmount } from '#common/texts/money.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { formatChainAmount, tokenCount, tokenListKeyOf } from '#ui/coins/coins-hub.ts'
import type { ChainHoldings } from '#ui/coins/use-chain-balances.ts'
import { HoldingRow } from '../../home/holding-row.tsx'
import { knownTokens, worthOf } from './chain-tokens.ts'
import styles from './lists.module.css'

interface ChainCoinRowProps {
  data: ChainHoldings
  onOpen: (chain: ChainId) => void
}

/**
 * Coins with `inside` are held within another chain, such as its USDC. `chainTokenRows` lists them
 * among that chain's tokens, so they get no row here.
 */
const OWN_COINS = CHAIN_COINS.filter(({ inside }) => !inside)
/**
 * Several coins can share a logo. The map keeps one coin for each logo, so that no picture is
 * drawn twice.
 */
const LOGOS = [...new Map(CHAIN_COINS.map((coin) => [coin.logo, coin])).values()]

/** The coins of the other chains among what the wallet holds. */
export function ChainCoinRow({ data, onOpen }: ChainCoinRowProps) {
  const { accounts } = data
  if (accounts?.sol) return OWN_COINS.map((coin) => <CoinRow key={coin.id} coin={coin} data={data} onOpen={onOpen} />)
  if (!/single key/i.test(accounts?.why ?? '')) return null
  return (
    <li className={styles.elsewhere}>
      <span>
        {LOGOS.map(({ id, logo, letter }) => (
          <CoinMark key={id} src={logo} letter={letter} size={15} />
        ))}
      </span>
      Solana, Ethereum, Hyperliquid, Bells, Saito and USDC are on wallets made from a recovery phrase. This one is a
      single key.
    </li>
  )
}

function CoinRow({ coin, data, onOpen }: ChainCoinRowProps & { coin: ChainCoin }) {
  const { id, logo, letter, name, sym, on } = coin
  const { balances } = data
  const tokens = knownTokens(data, tokenListKeyOf(id))
  // The worth is null if the balance or its price is unknown, and the row then shows the symbol in
  // place of dollars. A balance of 0 is worth 0 even without a price. A balance that failed to be
  // read is shown as a dash, unlike one that has not arrived yet.
  const worth = worthOf(data, id)
  return (
    <HoldingRow
      title={`${name}: receive, send, swap${tokens > 0 ? ', and its tokens' : ''}`}
      src={logo}
      letter={letter}
      name={name}
      line={`${sym}${on === name ? '' : ` on ${on}`}${tokens > 0 ? ` · ${tokenCount(tokens)}` : ''}`}
      amount={balances && balances[id] === null ? '—' : formatChainAmount(balances?.[id])}
      worth={worth === null ? sym : formatUsdAmount(worth)}
      onPress={() => onOpen(id)}
    />
  )
}
