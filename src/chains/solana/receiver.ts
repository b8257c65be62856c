// Who can be paid on Solana.
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { call } from '../send/json-rpc.ts'
import { payingItself } from '../send/sender.ts'
import { USDC_SOL } from '../usdc-addresses.ts'
import { addressBytes, onCurve, solanaAddressBytes } from './address.ts'
import { confirmed, lamportsIn, solana } from './rpc.ts'
import { TOKEN_PROGRAM, usdcOf } from './token-account.ts'

/** Solana's own token program, and its successor. */
const TOKEN_PROGRAMS: readonly unknown[] = [TOKEN_PROGRAM, 'TokenzQdBNbLqP5VEhdkAS6EPFLC1PHnBqCXEpPxuEb']

/**
 * The receiver's bytes. Refuses a text that is not a Solana address, the payer's own address, and the address of the
 * USDC token itself, which people paste by mistake.
 */
export function solanaReceiver(to: string, own: string): Uint8Array {
  const address = solanaAddressBytes(to)
  if (!address) throw new Failure('invalid', 'That is not a Solana address.')
  if (to === own) throw payingItself('Solana')
  if (to === USDC_SOL)
    throw new Failure(
      'invalid',
      "That is USDC's own address: anything sent there is lost. Ask for their wallet's address.",
    )
  return address
}

/**
 * Lamports at a receiver's address. Refuses the addresses of tokens and of token accounts, which people paste by
 * mistake.
 */
export async function heldByReceiver(address: string): Promise<bigint> {
  const question = { ...confirmed, encoding: 'base64', dataSlice: { offset: 0, length: 0 } }
  const account = pick(await call(solana, 'getAccountInfo', [address, question]), 'value')
  if (account === null) return 0n
  if (TOKEN_PROGRAMS.includes(pick(account, 'owner')))
    throw new Failure(
      'invalid',
      "That is the address of a token, not of a wallet: anything sent there is lost. Ask for their wallet's address.",
    )
  return lamportsIn(pick(account, 'lamports'))
}

/** Whether the address holds no SOL and has no account for USDC. Checks both, because many people only hold USDC. */
export const isUnusedSolana = async (address: string): Promise<boolean> =>
  (await heldByReceiver(address)) === 0n && (await usdcOf(address)) === null

/**
 * Whether no key opens the address. It may still be right: a vault that a program keeps for several people has no key
 * either.
 */
export const isKeylessSolana = (address: string): boolean => !onCurve(addressBytes(address, 'receiver'))
