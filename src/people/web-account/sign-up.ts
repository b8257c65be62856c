// Creates a web account. Its secret is encrypted and stored on this device first. If something fails, the account can
// still be finished later.
import { toHex } from '#common/bytes.ts'
import { now, pause } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import { readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'
import type { WebAccount, WebAccountPorts } from '#common/types/web-account.ts'
import { checkNewName } from './account.ts'
import { nameOfAccount } from './bring-in.ts'
import { accountSigned, postToNetwork } from './calls.ts'
import { grantPass, keptText, openKeptWebAccount } from './links.ts'
import { passwordProblem, sealAccount } from './password.ts'
import { sealOf, showAsMe } from './show-as-me.ts'

const KEEPING_TRIES_MS = [0, 1_000, 3_000]
/** If the network does not know an account after this time, the account was never made. */
const KNOWN_AFTER_MS = 86_400_000

/**
 * Thrown if an account was created, but could not be stored for this wallet. Show the user the account's recovery
 * words, since it may have no password.
 */
export class AccountNotKept extends Failure {
  readonly account: WebAccount

  constructor(account: WebAccount, cause: unknown) {
    const why = messageOf(cause)
    super(
      'busy',
      `${account.username} is made, but your wallet could not save it yet. Write down its 12 words. ${why}`,
      {
        cause,
      },
    )
    this.account = account
  }
}

interface Unfinished {
  username: string
  kept: string
  /** When the sign-up began, in milliseconds. */
  at: number
}

const storageKey = (identity: string) => `quenrix.webMade:${identity}`

function unfinished(identity: string): Unfinished[] {
  const stored = readStoredJson(storageKey(identity))
  const isWhole = (entry: unknown): entry is Unfinished =>
    ['username', 'kept'].every((name) => typeof pick(entry, name) === 'string') && typeof pick(entry, 'at') === 'number'
  return Array.isArray(stored) ? stored.filter(isWhole) : []
}

const remember = (identity: string, entry: Unfinished) =>
  writeStoredJson(storageKey(identity), [...unfinished(identity), entry])

function forget(identity: string, kept: string): void {
  const left = unfinished(identity).filter((entry) => entry.kept !== kept)
  if (left.length > 0) writeStoredJson(storageKey(identity), left)
  else writeStored(storageKey(identity), null)
}

/** Whether the network knows the account; null if it does not say. */
async function exists({ username, entropy }: WebAccount, ports: WebAccountPorts): Promise<boolean | null> {
  try {
    const known = await nameOfAccount(entropy, ports)
    // An answer without a name may not come from the network: it could be a page that announces repairs.
    return known === null ? null : known === username
  } catch (error) {
    return codeOf(error) === 'refused' ? false : null
  }
}

async function keepAccount(identity: string, account: WebAccount, ports: WebAccountPorts): Promise<void> {
  let failure: unknown
  for (const wait of KEEPING_TRIES_MS) {
    if (wait) await pause(wait)
    try {
      await showAsMe(identity, account, ports)
      return
    } catch (error) {
      failure = error
    }
  }
  throw new AccountNotKept(account, failure)
}

/**
 * Creates an account and links it to the identity. Without a password, only this wallet or the recovery words can open
 * it.
 */
export async function makeWebAccount(
  identity: string,
  name: string,
  password: string | undefined,
  ports: WebAccountPorts,
): Promise<WebAccount> {
  const username = checkNewName(name)
  const problem = password ? passwordProblem(password, password) : null
  if (problem) throw new Failure('invalid', problem)
  const seal = sealOf(ports)
  const account = { username, entropy: toHex(randomBytes(16)) }
  const { salt, iters, auth, blob } = await sealAccount(password || toHex(randomBytes(24)), account.entropy)
  const { box: kept } = await seal(keptText(account))
  if (!remember(identity, { username, kept, at: now() }))
    throw new Failure(
      'invalid',
      'This device has no room left to keep the account safe, so it was not made. Free some space first.',
    )

  const pass = await grantPass(identity, ports).catch(() => undefined)
  const signature = await accountSigned(ports, account.entropy, { p: 'varnok-web-signup', u: username })
  try {
    await postToNetwork(ports, 'signup', { username, salt, iters, auth, blob, ...signature, ...(pass && { pass }) })
  } catch (error) {
    // The account may have been created all the same, if only the answer was lost.
    const made = await exists(account, ports)
    // Only forget the account's secret if the network clearly refused. Otherwise, the account may still appear.
    if (made === false && codeOf(error) === 'refused') forget(identity, kept)
    if (!made) throw error
  }
  await keepAccount(identity, account, ports)
  forget(identity, kept)
  return account
}

/**
 * Finishes accounts that were interrupted while they were created. Never throws: if it fails, it is tried again later.
 */
export async function finishMadeAccounts(identity: string, ports: WebAccountPorts): Promise<void> {
  for (const entry of unfinished(identity)) {
    const account = await openKeptWebAccount(entry, ports)
    if (!account) continue
    const made = await exists(account, ports)
    const linked = made === true && (await showAsMe(identity, account, ports).catch(() => null)) !== null
    const isNone = made === false && now() - entry.at > KNOWN_AFTER_MS
    if (linked || isNone) forget(identity, entry.kept)
  }
}
