// Signed records of the chat. Requests also carry fields that are not signed, and some fields are signed only in
// certain kinds of records.
import { isSigned } from '#chain/scripts/signed-record.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { type Call, Refused, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { signedInCaller } from '../sessions.ts'
import { knownSigner } from '../signed.ts'

type Fields = Record<string, unknown>

export interface ChatCall {
  caller: string
  pub: string
  /** The signed fields. */
  record: Fields
  /** The whole body of the request, with the fields that are not signed. */
  body: Fields
}

/** The record of a call, signed by the session's owner. */
export async function signedCall(world: World, call: Call, kind: string): Promise<ChatCall> {
  const caller = signedInCaller(world, call)
  const body = await recordIn(call)
  const { file: _, flag: _flag, imgData: _img, base64: _base64, sealed: _sealed, ord: _ord, ...fields } = body
  const { private: _private, name: _name, ...fewer } = fields
  const given = [fields, fewer].find((one) => isSigned(one as SignedRecord)) ?? fields
  const { address, pub, record } = knownSigner(world, given)
  if (record.p !== kind || address !== caller) throw new Refused(400, { error: 'That was not signed for this by you.' })
  return { caller, pub, record, body }
}
