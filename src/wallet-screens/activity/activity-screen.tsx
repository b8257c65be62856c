import type { SourceBalance } from '#common/types/wallet.ts'
import { ActivityList } from './activity-list.tsx'
import { balancesKey } from './pages.ts'

/** The history of all wallets. */
export default function ActivityScreen({ balances }: { balances: readonly SourceBalance[] }) {
  return <ActivityList limit={40} refreshKey={balancesKey(balances)} />
}
