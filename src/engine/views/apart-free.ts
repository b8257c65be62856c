// Lists as the screens get them: without what belongs to wallets kept apart.
import type { MasterWallet } from '../master-wallet.ts'

/** The list without items of the wallets in `apartIds`. Returns the same object again until something changes. */
export function withoutApart<Item extends { sourceId: string }>(
  wallet: MasterWallet,
  name: string,
  list: Item[],
  apartIds: ReadonlySet<string>,
): Item[] {
  if (apartIds.size === 0) return list
  const apart = [...apartIds].join()
  const last = wallet.apartLists.get(name)
  if (last?.of === list && last.length === list.length && last.apart === apart) return last.list as Item[]

  const without = list.filter(({ sourceId }) => !apartIds.has(sourceId))
  const answer = without.length === list.length ? list : without
  wallet.apartLists.set(name, { of: list, length: list.length, apart, list: answer })
  return answer
}
