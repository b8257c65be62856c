import { associatedTokenAccount, TOKEN_PROGRAM } from '#chains/solana/usdc.ts'
import { USDC_SOL } from '#chains/usdc-addresses.ts'
import { fromBase64 } from '#common/bytes.ts'
import { pick } from '#common/json.ts'
import { ChainRefusal } from '../../chains/refusal.ts'
import type { SolanaLedger } from '../../chains/solana.ts'
import type { Service } from '../../service.ts'
import { type Methods, rpcRoutes } from './json-rpc.ts'

const value = (value: unknown) => ({ context: { slot: 1 }, value })
const amountOf = (units: bigint) => ({
  amount: units.toString(),
  decimals: 6,
  uiAmountString: `${Number(units) / 1e6}`,
})

const methods = (ledger: SolanaLedger): Methods => ({
  getBalance: ([address]) => value(Number(ledger.lamports(String(address)))),
  getLatestBlockhash: () => value({ blockhash: ledger.blockhash(), lastValidBlockHeight: 150 }),
  sendTransaction: ([base64]) => ledger.accept(fromBase64(String(base64))),
  getSignatureStatuses: ([signatures]) =>
    value(
      Array.isArray(signatures) &&
        signatures.map((id) => (ledger.knows(id) ? { slot: 1, err: null, confirmationStatus: 'processed' } : null)),
    ),
  getTokenAccountBalance: ([account]) => {
    const held = ledger.tokenAccount(String(account))
    if (!held) throw new ChainRefusal('Invalid param: could not find account', -32602)
    return value(amountOf(held.units))
  },
  getTokenAccountsByOwner: ([owner, filter]) => {
    const asked = pick(filter, 'mint') === USDC_SOL || pick(filter, 'programId') === TOKEN_PROGRAM
    const pubkey = associatedTokenAccount(String(owner))
    const held = asked && ledger.tokenAccount(pubkey)
    if (!held) return value([])
    const info = { mint: USDC_SOL, owner, tokenAmount: amountOf(held.units) }
    return value([{ pubkey, account: { data: { program: 'spl-token', parsed: { type: 'account', info } } } }])
  },
})

export const solana: Service = {
  names: ['solana', 'solana-2'],
  hosts: (at) => ({ solana: [at('solana'), at('solana-2')] }),
  routes: ({ chains }) => rpcRoutes(methods(chains.solana)),
}
