// Opens an account that the user already has, with its password or its words.
import { Failure } from '#common/errors.ts'
import type { WebAccount, WebAccountPorts } from '#common/types/web-account.ts'
import { accountName, entropyFromWords } from './account.ts'
import { accountSigned, getFromNetwork, postToNetwork } from './calls.ts'
import { openSealedEntropy, passwordKeys } from './password.ts'

/** The account that a name and a password open. The password itself is never sent. */
export async function logInWebAccount(typed: string, password: string, ports: WebAccountPorts): Promise<WebAccount> {
  const username = accountName(typed)
  if (!username || !password) throw new Failure('invalid', "Type the account's name and its password.")
  const { salt, iters } = await getFromNetwork(ports, `salt/${encodeURIComponent(username)}`)
  const { seal, auth } = await passwordKeys(password, String(salt), Number(iters) || undefined)
  const { blob } = await postToNetwork(ports, 'login', { username, auth })
  try {
    return { username, entropy: await openSealedEntropy(seal, String(blob)) }
  } catch {
    throw new Failure('wrong-password', 'That password did not open the account.')
  }
}

/** The name of the account with these bytes (hex), as the network knows it; null if it says none. */
export async function nameOfAccount(entropy: string, ports: WebAccountPorts): Promise<string | null> {
  const p = 'varnok-web-me'
  const { username } = await postToNetwork(ports, 'me', { p, ...(await accountSigned(ports, entropy, { p })) })
  return typeof username === 'string' && username ? username : null
}

/** The account that twelve words open. */
export async function accountFromWords(words: string, ports: WebAccountPorts): Promise<WebAccount> {
  const entropy = entropyFromWords(words)
  const username = await nameOfAccount(entropy, ports)
  if (!username) throw new Failure('not-found', 'No account is kept for those words.')
  return { username, entropy }
}
