// Lets a web account post and chat as the user's identity. It needs a signed pass for that, which is valid for 30 days.

import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import type { WebAccount, WebAccountLink, WebAccountPorts } from '#common/types/web-account.ts'
import { accountKey } from './account.ts'
import { accountSigned, postToNetwork, signedAccountPost } from './calls.ts'
import { keptText, openKeptWebAccount } from './links.ts'

const DAY = 86_400
const PASS_DAYS = 30
const RENEW_BEFORE_DAYS = 10

const hashOf = (text: string): string => toHex(sha256(utf8(text)))

/**
 * Returns the function that encrypts an account for this wallet. Throws if there is none, so call this before you
 * change anything.
 */
export function sealOf(ports: WebAccountPorts): NonNullable<WebAccountPorts['seal']> {
  if (!ports.seal) throw new Failure('invalid', 'This wallet cannot seal the account for you yet. Update Quenrix.')
  return ports.seal
}

/**
 * Signs a pass for an account, and stores the encrypted account at the network. Returns the Unix time when the pass
 * ends.
 */
export async function showAsMe(
  identity: string,
  account: WebAccount,
  ports: WebAccountPorts,
): Promise<{ until: number }> {
  const seal = sealOf(ports)
  const t = ports.now()
  const pass = await ports.sign({
    p: 'morvik-pass',
    session: toHex(publicKeyOf(accountKey(account.entropy))),
    site: 'web',
    scope: 'social',
    t,
    expires: t + PASS_DAYS * DAY,
  })
  if (!pass?.sig || !pass.pub) throw new Failure('locked', 'Unlock your wallet first.')
  if (pass.pass)
    throw new Failure('invalid', 'Put your own Quenrix identity in front first: a HandCash identity cannot do this.')

  // The user may have switched to another identity. The account must not get a pass for that one.
  if (addressOf(fromHex(pass.pub)) !== identity)
    throw new Failure('declined', 'You switched to another wallet, so nothing was changed.')

  const signature = await accountSigned(ports, account.entropy, { p: 'varnok-web-social', x: hashOf(pass.sig) })
  const { until } = await postToNetwork(ports, 'social', { pass, ...signature })
  const { box } = await seal(keptText(account))
  const kept = { u: account.username, x: hashOf(box) }
  await signedAccountPost(ports, 'kept', identity, kept, { ...kept, box })
  return { until: Number(until) || pass.expires }
}

/** Renews a pass that ends within ten days. Returns whether it did. Does not renew passes that have already ended. */
export async function renewShowAsMe(identity: string, link: WebAccountLink, ports: WebAccountPorts): Promise<boolean> {
  const left = link.as - ports.now()
  if (left <= 0 || left > RENEW_BEFORE_DAYS * DAY) return false
  const account = await openKeptWebAccount(link, ports)
  if (!account) return false
  await showAsMe(identity, account, ports)
  return true
}

/** Ends an account's pass, so that it shows its own name again. The account stays linked. */
export async function endShowAsMe(identity: string, username: string, ports: WebAccountPorts): Promise<void> {
  await signedAccountPost(ports, 'social/end', identity, { u: username })
}
