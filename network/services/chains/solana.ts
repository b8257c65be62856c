/*
 * Answers Solana JSON-RPC calls out of a SolanaLedger. One function builds the table of methods
 * for a ledger, and rpcRoutes turns that table and the list of blocked names into routes. Both
 * services build their routes this way, and the second wraps the POST route to turn away requests
 * that carry an Origin header.
 */
import { TOKEN_PROGRAM } from '#chains/solana/token-account.ts'
import { USDC_SOL } from '#chains/usdc-addresses.ts'
import { fromBase64 } from '#common/bytes.ts'
import { ChainRefusal } from '../../chains/refusal.ts'
import type { SolanaLedger } from '../../chains/solana.ts'
import { Refused, type Service } from '../../service.ts'
import { type Methods, rpcRoutes } from './json-rpc.ts'

const SYSTEM_PROGRAM = '1'.repeat(32)

/**
 * The slot stays 1 unless a method passes its own, as getSignatureStatuses does with the ledger's
 * height.
 */
const value = (value: unknown, slot = 1) => ({ context: { slot }, value })
/**
 * 1_500_000n becomes amount '1500000' and uiAmountString '1.5'.
 */
const amountOf = (units: bigint) => ({
  amount: units.toString(),
  decimals: 6,
  uiAmountString: `${Number(units) / 1e6}`,
})

const methods = (ledger: SolanaLedger): Methods => ({
  getBalance: ([address]) => value(Number(ledger.lamports(String(address)))),
  // An address without lamports still has an account if it is the USDC mint or a known token
  // account. Otherwise the value is null.
  getAccountInfo: ([address]) => {
    const lamports = Number(ledger.lamports(String(address)))
    const isToken = address === USDC_SOL || ledger.tokenAccount(String(address)) !== undefined
    const owner = isToken ? TOKEN_PROGRAM : SYSTEM_PROGRAM
    return value(lamports || isToken ? { lamports, owner, data: ['', 'base64'], executable: false } : null)
  },
  // The blockhash stays valid for 150 more blocks: at height 1000 the last valid height is 1150.
  getLatestBlockhash: () => value({ blockhash: ledger.blockhash(), lastValidBlockHeight: ledger.height + 150 }),
  getEpochInfo: () => ({ absoluteSlot: ledger.height, blockHeight: ledger.height }),
  sendTransaction: ([base64]) => ledger.accept(fromBase64(String(base64))),
  // An unknown signature gives null in its own place, so the answers line up with the ids that
  // were asked about.
  getSignatureStatuses: ([signatures]) =>
    value(
      Array.isArray(signatures) &&
        signatures.map((id) => (ledger.knows(id) ? { slot: 1, err: null, confirmationStatus: 'confirmed' } : null)),
      ledger.height,
    ),
  getTokenAccountBalance: ([account]) => {
    const held = ledger.tokenAccount(String(account))
    if (!held) throw new ChainRefusal('Invalid param: could not find account', -32602)
    return value(amountOf(held.units))
  },
})

/** Public hosts refuse lists of accounts, because they cost too much to make. */
const BLOCKED = ['getTokenAccountsByOwner', 'getProgramAccounts']

export const solana: Service = {
  names: ['solana'],
  hosts: (at) => ({ solana: [at('solana'), at('solana-2')] }),
  routes: ({ chains }) => rpcRoutes(methods(chains.solana), BLOCKED),
}

/** The second public host serves programs, but not web pages. */
export const solanaForPrograms: Service = {
  names: ['solana-2'],
  // Adds no host, because the service above already lists solana-2 as its second address.
  hosts: () => ({}),
  routes: ({ chains }) => {
    const routes = rpcRoutes(methods(chains.solana), BLOCKED)
    return {
      'POST ': (call) => {
        // Browsers put an Origin header on the POST requests of web pages, so its presence alone
        // decides the refusal, before any method runs.
        if (call.request.headers.has('origin'))
          throw new Refused(403, { jsonrpc: '2.0', error: { code: 403, message: 'Access forbidden' }, id: null })
        return routes['POST ']?.(call)
      },
    }
  },
}
