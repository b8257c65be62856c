// Who can be paid on Solana.
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { call } from '../send/json-rpc.ts'
import { payingItself } from '../send/sender.ts'
import { USDC_SOL } from '../usdc-addresses.ts'
import { addressBytes, onCurve, solanaAddressBytes } from './address.ts'
import { confirmed, lamportsIn, solana } from './rpc.ts'
import { TOKEN_PROGRAM, usdcOf } from './token-account.ts'

/** Solana's own, and its successor. */
const TOKEN_PROGRAMS: readonly unknown[] = [TOKEN_PROGRAM, 'TokenzQdBNbLqP5VEhdkAS6EPFLC1PHnBqCXEpPxuEb']

/** The receiver's bytes; refuses anything but somebody else's Solana address, and the token's, which people paste for it. */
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

/** Lamports at a receiver's address. A token's own address, which people paste for theirs, keeps whatever is sent there. */
export async function heldByReceiver(address: string): Promise<bigint> {
  const question = { ...confirmed, encoding: 'base64', dataSlice: { offset: 0, length: 0 } }
  const account = pick(await call(solana, 'getAccountInfo', [address, question]), 'value')
  if (account === null) {
    // Without its last letter an address mostly still is one: half of those belong to no key. Nor does the vault that a program
    // keeps for several people, but that is rare, and only new until its first coins.
    if (!onCurve(addressBytes(address, 'receiver')))
      throw new Failure(
        'invalid',
        'No key opens that address, and nothing is there: most likely a letter of it is wrong or missing. Copy it again. If it is the new vault of a shared wallet, first put a little SOL there from the app that made it.',
      )
    return 0n
  }
  if (TOKEN_PROGRAMS.includes(pick(account, 'owner')))
    throw new Failure(
      'invalid',
      "That is the address of a token, not of a wallet: anything sent there is lost. Ask for their wallet's address.",
    )
  return lamportsIn(pick(account, 'lamports'))
}

/** Whether nothing was ever there. Many who hold USDC hold no SOL. */
export const isUnusedSolana = async (address: string): Promise<boolean> =>
  (await heldByReceiver(address)) === 0n && (await usdcOf(address)) === null
