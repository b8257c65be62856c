// Makes a new account. Its only secret is stored on this device, sealed, before the network hears of its name. So if something fails on the
// way, the account can still be finished later, and its name is not lost.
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
/** If the network still does not know an account after this time, it was never made. */
const KNOWN_AFTER_MS = 86_400_000

/**
 * The account is made, but the wallet could not save it at the network yet. Show the user its words, since without a password nothing else
 * opens it on another device.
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
  /** Milliseconds; older entries have none. */
  at?: number
}

const storageKey = (identity: string) => `quenrix.webMade:${identity}`

function unfinished(identity: string): Unfinished[] {
  const stored = readStoredJson(storageKey(identity))
  const isWhole = (entry: unknown): entry is Unfinished =>
    typeof pick(entry, 'username') === 'string' && typeof pick(entry, 'kept') === 'string'
  return Array.isArray(stored) ? stored.filter(isWhole) : []
}

const remember = (identity: string, entry: Unfinished) =>
  writeStoredJson(storageKey(identity), [...unfinished(identity), entry])

function forget(identity: string, kept: string): void {
  const left = unfinished(identity).filter((entry) => entry.kept !== kept)
  if (left.length > 0) writeStoredJson(storageKey(identity), left)
  else writeStored(storageKey(identity), null)
}

/** Whether the network has the account; null if the network does not say. */
async function exists({ username, entropy }: WebAccount, ports: WebAccountPorts): Promise<boolean | null> {
  try {
    return (await nameOfAccount(entropy, ports)) === username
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

/** Makes an account and links it to the identity. Without a password, only the wallet or the account's words can open it. */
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
    // The answer may have been lost, or belong to a second try. Ask whether the account exists before you call it a failure.
    const made = await exists(account, ports)
    // If the sign-up was not refused, the network may just not know of the account yet, so its secret is kept.
    if (made === false && codeOf(error) === 'refused') forget(identity, kept)
    if (!made) throw error
  }
  await keepAccount(identity, account, ports)
  forget(identity, kept)
  return account
}

/** Finishes accounts whose sign-up was interrupted. Never throws: what can't be finished now waits for the next time. */
export async function finishMadeAccounts(identity: string, ports: WebAccountPorts): Promise<void> {
  for (const entry of unfinished(identity)) {
    const account = await openKeptWebAccount(entry, ports)
    if (!account) continue
    const made = await exists(account, ports)
    const linked = made === true && (await showAsMe(identity, account, ports).catch(() => null)) !== null
    const isNone = made === false && now() - (entry.at ?? 0) > KNOWN_AFTER_MS
    if (linked || isNone) forget(identity, entry.kept)
  }
}
