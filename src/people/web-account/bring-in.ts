// Opens a web account that already exists, with its password or its recovery words.
import { Failure } from '#common/errors.ts'
import type { WebAccount, WebAccountPorts } from '#common/types/web-account.ts'
import { accountName, entropyFromWords } from './account.ts'
import { accountSigned, getFromNetwork, postToNetwork } from './calls.ts'
import { openSealedEntropy, passwordKeys } from './password.ts'

/** Opens an account with its name and password. The password is not sent to the network. */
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

/**
 * Asks the network for the name of an account; null if the answer has none. `entropy` is the account's random bytes in
 * hex.
 */
export async function nameOfAccount(entropy: string, ports: WebAccountPorts): Promise<string | null> {
  const p = 'varnok-web-me'
  const { username } = await postToNetwork(ports, 'me', { p, ...(await accountSigned(ports, entropy, { p })) })
  return typeof username === 'string' && username ? username : null
}

/** Opens an account with its recovery words. */
export async function accountFromWords(words: string, ports: WebAccountPorts): Promise<WebAccount> {
  const entropy = entropyFromWords(words)
  const username = await nameOfAccount(entropy, ports)
  if (!username) throw new Failure('not-found', 'No account is kept for those words.')
  return { username, entropy }
}
