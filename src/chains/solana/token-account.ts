// The accounts that hold an owner's tokens: one for each token, with its own address.
import { base58 } from '@scure/base'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { call } from '../send/json-rpc.ts'
import { USDC_SOL } from '../usdc-addresses.ts'
import { addressBytes, programAddress } from './address.ts'
import { confirmed, solana } from './rpc.ts'

export const TOKEN_PROGRAM = 'TokenkegQfeZyiNwAJbNbGKPFXCWuBvf9Ss623VQ5DA'
export const ATA_PROGRAM = 'ATokenGPvbdGVxr1b2hvZbsiqW5xWH25efTNsLJA8knL'

/** The address of the account that keeps an owner's coins of one token. */
export const associatedTokenAccount = (owner: string, mint = USDC_SOL): string =>
  base58.encode(
    programAddress(
      [addressBytes(owner, 'owner'), addressBytes(TOKEN_PROGRAM, 'program'), addressBytes(mint, 'mint')],
      addressBytes(ATA_PROGRAM, 'program'),
    ),
  )

/** An owner's USDC, in millionths; null if the owner has no account for USDC. */
export async function usdcOf(owner: string): Promise<bigint | null> {
  try {
    const answer = await call(solana, 'getTokenAccountBalance', [associatedTokenAccount(owner), confirmed])
    const units = pick(answer, 'value', 'amount')
    if (typeof units === 'string' && /^\d+$/.test(units)) return BigInt(units)
  } catch (error) {
    // An endpoint may also refuse the question itself, which says nothing about the account.
    if (codeOf(error) !== 'refused' || !/could not find account/i.test(messageOf(error))) throw error
    return null
  }
  throw new Failure('busy', 'Solana did not say how much USDC is there. Try again in a minute.')
}
