// Requests to the reader about web accounts. Most are signed, either by the user's identity or by the account.
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { Failure } from '#common/errors.ts'
import type { WebAccountPorts } from '#common/types/web-account.ts'
import { readAnswer, refusalOf } from '#reader/answer.ts'
import { accountKey } from './account.ts'

type Answer = Record<string, unknown>

const PATH = '/api/varnok-web/'
const UNREACHED = 'The network could not be reached'

/** Returns the JSON of an answer. If the request failed, throws an error that the user can read. */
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
 * Sends a request that the user's identity signs. The signature covers the identity, the time and the fields of
 * `signed`. The request contains the fields of `body`.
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

/** Signs a record with the key of a web account. */
export async function accountSigned(
  ports: WebAccountPorts,
  entropy: string,
  fields: { p: string; [name: string]: unknown },
): Promise<AccountSignature> {
  const { t, pub, sig } = await signRecord(signerOf(accountKey(entropy)), { ...fields, t: ports.now() })
  return { t, pub, sig }
}
