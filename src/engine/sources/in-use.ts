import type { MasterWallet } from '../master-wallet.ts'

/** Addresses at which something lies, as far as the wallet knows: coins, pieces, tokens, or what the chain last reported. */
export function addressesInUse(wallet: MasterWallet): Set<string> {
  const lists = [wallet.utxos, wallet.ordinals, wallet.tokens, wallet.unknown, wallet.sigils]
  const used = new Set([...lists.flatMap((list) => list.map(({ address }) => address)), ...wallet.held.keys()])
  for (const balances of [wallet.coinScans, wallet.reported])
    for (const [address, { confirmed, unconfirmed }] of balances) if (confirmed + unconfirmed > 0) used.add(address)
  return used
}
