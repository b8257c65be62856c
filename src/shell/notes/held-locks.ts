// Explains which of the wallet's money is in locks with several keys.
import { multisigOf } from '#chain/tx/locks.ts'
import { toHex } from '#common/bytes.ts'
import { formatBsv } from '#common/texts/money.ts'
import type { HeldLock } from '#common/types/wallet.ts'

/** One entry for each lock, with all the addresses at which it was found. */
export function distinctLocks(held: readonly HeldLock[]): { lock: HeldLock; places: HeldLock[] }[] {
  const locks = new Map<string, { lock: HeldLock; places: HeldLock[] }>()
  for (const entry of held) {
    const known = locks.get(entry.script)
    if (!known) locks.set(entry.script, { lock: entry, places: [entry] })
    else if (!known.places.some(({ address }) => address === entry.address)) known.places.push(entry)
  }
  return [...locks.values()]
}

/**
 * Whether every key of the lock belongs to one of the network's arbiters. `arbiters`: their keys in lower-case hex;
 * null if unknown.
 */
export function isArbitersPot({ script, n }: HeldLock, arbiters: ReadonlySet<string> | null): boolean {
  const keys = multisigOf(script)?.keys ?? []
  return arbiters !== null && keys.length === n && keys.every((key) => arbiters.has(toHex(key)))
}

export function heldLockText({ sats, coins, m, n, mine }: HeldLock, places: string, isPot: boolean): string {
  const ours = mine === 1 ? 'one' : mine === 2 && n === 2 ? 'both' : String(mine)
  const lock = isPot
    ? `is a pot of the arbiters' (${coins} payment${coins === 1 ? '' : 's'} into it): a lock that ${m} of them open together, and this wallet holds ${ours} of their keys.`
    : `sits in a lock that needs ${m} of its ${n} keys, and this wallet holds ${ours}.`
  const outlook =
    mine >= m
      ? "It isn't missing. It's kept out of your balance, so nothing you send spends it."
      : isPot
        ? "It isn't missing, and no one wallet can spend it."
        : "It isn't missing, and it can't be spent from here alone."
  return `ℹ ${formatBsv(sats)} BSV the chain counts at ${places} ${lock} ${outlook}`
}
