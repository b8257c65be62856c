import { useCoinsHub } from '#ui/coins/coins-hub.ts'
import { HomeTokenList } from '../../home/home-token-list.tsx'
import { ChainCoinRow } from './chain-coin-row.tsx'

/** The home's list of what the wallet holds, as the coins hub knows it. */
export default function HomeTokens({ onManage }: { onManage: () => void }) {
  const hub = useCoinsHub()
  if (!hub) return null
  const { state, rate, mnee, rows, rowsError, chains, open, reload } = hub
  const total = state.lastRefresh ? hub.total : null
  return (
    <HomeTokenList
      {...{ total, rate, mnee, rows, rowsError, onManage }}
      chains={<ChainCoinRow data={chains} onOpen={(chain) => open({ kind: 'chain', chain })} />}
      onOpen={open}
      onReadAgain={reload}
    />
  )
}
