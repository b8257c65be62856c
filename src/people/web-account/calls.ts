// Calls to the reader about web accounts, signed by the wallet's identity or by the account itself.
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { Failure } from '#common/errors.ts'
import type { WebAccountPorts } from '#common/types/web-account.ts'
import { readAnswer, refusalOf } from '#reader/answer.ts'
import { accountKey } from './account.ts'

type Answer = Record<string, unknown>

const PATH = '/api/varnok-web/'
const UNREACHED = 'The network could not be reached'

/** Returns the JSON of an answer. Throws a sentence for the user if it was not a success. */
async function answerTo(asking: Promise<Response>): Promise<Answer> {
  const answer = await asking.then(readAnswer).catch((cause: unknown) => {
    throw new Failure('outcome-unknown', `${UNREACHED}. Try again in a moment.`, { cause })
  })
  if (!answer.ok) throw refusalOf(answer, `${UNREACHED} (${answer.status}). Try again in a moment.`)
  return answer.body
}

export const postToNetwork = (ports: WebAccountPorts, path: string, body: object): Promise<Answer> =>
  answerTo(ports.post(PATH + path, body))

export function getFromNetwork(ports: WebAccountPorts, path: string): Promise<Answer> {
  if (!ports.get) throw new Failure('invalid', 'This wallet cannot ask the network for that.')
  return answerTo(ports.get(PATH + path))
}

/**
 * Posts an order that the wallet's identity signs. Besides kind, identity and time, the signature covers the fields in
 * `signed`; the fields in `body` are sent.
 */
export async function signedAccountPost(
  ports: WebAccountPorts,
  path: string,
  identity: string,
  signed: object = {},
  body: object = signed,
): Promise<Answer> {
  const p = `varnok-web-${path.replace('/', '-')}`
  const { t, pub, sig } = await ports.sign({ p, a: identity, ...signed, t: ports.now() })
  return postToNetwork(ports, path, { identity, ...body, t, pub, sig })
}

interface AccountSignature {
  t: number
  pub: string
  sig: string
}

/** Signs a record as the account. */
export async function accountSigned(
  ports: WebAccountPorts,
  entropy: string,
  fields: { p: string; [name: string]: unknown },
): Promise<AccountSignature> {
  const { t, pub, sig } = await signRecord(signerOf(accountKey(entropy)), { ...fields, t: ports.now() })
  return { t, pub, sig }
}
