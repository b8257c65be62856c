// What the ledger says of somebody's money, whatever their wallet says.
import { toHex } from '#common/bytes.ts'
import type { Output } from '../../../network/ledger/records.ts'
import type { Town } from './town.testing.ts'

/** The length of an address's lock, in hex digits. */
const LOCK_LENGTH = 50

const sumOf = (outputs: readonly Output[]): number => outputs.reduce((sum, { satoshis }) => sum + satoshis, 0)

/**
 * Returns functions that read from the ledger what the open wallet holds and has spent. The locks of every address that
 * the wallet ever had count as its own, even after a restart.
 */
export function purseOf({ network: { main }, me }: Town) {
  const own = new Set<string>()

  async function readAddresses(): Promise<void> {
    const { requireWallet } = await import('../session.ts')
    for (const address of requireWallet().allAddresses()) own.add(toHex(main.lockOf(address)))
  }

  /**
   * Whether an output belongs to the wallet: money or tokens at one of its addresses, or the satoshi of the record that
   * says where its mail goes.
   */
  function isOwn({ script }: Output): boolean {
    const lock = toHex(script)
    return own.has(lock.slice(-LOCK_LENGTH)) || lock.includes(me.pub)
  }

  return {
    async held(): Promise<number> {
      await readAddresses()
      const outputs = [...main.transactions()].flatMap((tx) => tx.outputs)
      return sumOf(outputs.filter((output) => !output.spentBy && own.has(toHex(output.script))))
    },

    /**
     * How many satoshis the wallet has paid to others, not counting the ledger's first `from` transactions. Leaves
     * out money that was theirs before, as in a pool.
     */
    async spentSince(from: number): Promise<number> {
      await readAddresses()
      const payments = [...main.transactions()].slice(from).filter(({ spends }) => spends.some(isOwn))
      const others = (outputs: readonly Output[]) => outputs.filter((output) => !isOwn(output))
      return (
        sumOf(payments.flatMap(({ outputs }) => others(outputs))) -
        sumOf(payments.flatMap(({ spends }) => others(spends)))
      )
    },
  }
}
