import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { call, type RpcNetwork, submit } from '../send/json-rpc.ts'
import { solanaAddressBytes } from './address.ts'
import type { SignedSolana } from './message.ts'

export const solana: RpcNetwork = {
  name: 'Solana',
  endpoints: () => hosts.solana,
  busy: [403, 429, -32005],
}

const confirmed = { commitment: 'confirmed' }

/** Lamports at an address. */
export async function solBalance(address: string): Promise<bigint> {
  const value = pick(await call(solana, 'getBalance', [address, confirmed]), 'value')
  if (typeof value !== 'number' || !Number.isInteger(value) || value < 0)
    throw new Failure('busy', 'Solana did not say what that address holds. Try again in a minute.')
  return BigInt(value)
}

/** A recent blockhash: a transaction is valid for about a minute after it. */
export async function blockhash(): Promise<string> {
  const hash = pick(await call(solana, 'getLatestBlockhash', [confirmed]), 'value', 'blockhash')
  if (typeof hash !== 'string' || !solanaAddressBytes(hash))
    throw new Failure('busy', 'Solana did not give a blockhash. Try again in a minute.')
  return hash
}

export async function postSolana({ base64, signature }: SignedSolana): Promise<string> {
  const options = { encoding: 'base64', preflightCommitment: 'confirmed', maxRetries: 5 }
  await submit(solana, 'sendTransaction', [base64, options])
  return signature
}

/** The signature when the chain has the transaction and it did not fail there. */
export async function findSolana({ signature }: SignedSolana): Promise<string | null> {
  const answer = await call(solana, 'getSignatureStatuses', [[signature], { searchTransactionHistory: true }])
  const status = pick(answer, 'value', 0)
  return status && !pick(status, 'err') ? signature : null
}
