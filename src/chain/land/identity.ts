import { fromHex } from '#common/bytes.ts'
import { addressOf } from '../keys/address.ts'
import type { RecordSigner } from '../scripts/signed-record.ts'

/** The address under which the reader lists an identity's land. */
export const identityAddressOf = async (signer: RecordSigner): Promise<string> =>
  addressOf(fromHex(await signer.identityPublicKey()))
