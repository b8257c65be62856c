// Opens one of our web sites with the user already logged in. The reader stores the encrypted account for the site. The
// key is in the site's address after the "#", which browsers don't send to any server.
import { joinBytes, toBase64Url, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { randomBytes } from '#common/random.ts'
import type { WebAccount, WebAccountPorts } from '#common/types/web-account.ts'
import { accountKey } from './account.ts'
import { accountSigned, postToNetwork } from './calls.ts'
import { keptText } from './links.ts'
import { checkHome, siteHome } from './sites.ts'

interface HandoffBox {
  /** A hash of the id with which the site asks for the account. */
  h: string
  box: string
  /** A hash of the encrypted account. */
  x: string
  /** The part of the site's address after the "#": the id and the key. */
  frag: string
}

async function makeHandoffBox(username: string, entropy: string): Promise<HandoffBox> {
  accountKey(entropy) // Throws if this is not an account.
  const id = toBase64Url(randomBytes(18))
  const key = randomBytes(32)
  const iv = randomBytes(12)
  const seal = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt'])
  const text = utf8(keptText({ username, entropy }))
  const sealed = new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, seal, text))
  const box = toBase64Url(joinBytes(iv, sealed))
  return { h: toHex(sha256(utf8(id))), box, x: toHex(sha256(utf8(box))), frag: `in=${id}.${toBase64Url(key)}` }
}

/** Returns an address that opens one of our sites, logged in with this account. The address works only once. */
export async function webAccountHandoffUrl(
  address: string,
  { username, entropy }: WebAccount,
  ports: WebAccountPorts,
): Promise<string> {
  const home = checkHome(address)
  const { h, box, x, frag } = await makeHandoffBox(username, entropy)
  const signature = await accountSigned(ports, entropy, { p: 'varnok-web-handoff', h, x })
  await postToNetwork(ports, 'handoff', { h, box, ...signature })
  return `${home}#${frag}`
}

export const webAccountHandoffTo = async (site: string, account: WebAccount, ports: WebAccountPorts): Promise<string> =>
  webAccountHandoffUrl(siteHome(site), account, ports)
