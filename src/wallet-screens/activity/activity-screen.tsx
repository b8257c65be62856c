import type { WalletState } from '#common/types/wallet.ts'
import { ActivityList } from './activity-list.tsx'
import { holdingsKey } from './pages.ts'

/** The history of all wallets. */
export default function ActivityScreen({ wallet }: { wallet: WalletState }) {
  return <ActivityList limit={40} refreshKey={holdingsKey(wallet)} />
}
