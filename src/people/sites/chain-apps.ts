// Finds the network's own apps on chain. Each has a known site, which only its publisher may replace.
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerAnswer } from '#reader/answer.ts'

interface PinnedApp {
  outpoint: string
  /** Compressed public key, hex. Without a key, the site is never replaced. */
  publisher: string | null
}

const OUTPOINT = /^[0-9a-f]{64}_\d+$/

/** "market=<outpoint>:<key>" in the build's settings. */
function pinnedApp(name: string): PinnedApp | null {
  const [, pin = ''] = hosts.chainApps.find((entry) => entry.startsWith(`${name}=`))?.split('=') ?? []
  const [outpoint = '', publisher = null] = pin.split(':')
  return OUTPOINT.test(outpoint) ? { outpoint, publisher } : null
}

/** The outpoint of an app's known site, even if it has been replaced since; null if the app has none. */
export const pinnedOutpoint = (name: string): string | null => pinnedApp(name)?.outpoint ?? null

const contentOf = (outpoint: string): Promise<Response> =>
  request(`${hosts.ordinals.replace(/\/api$/, '')}/content/${outpoint}`)

/** Known sites for which it is certain whether they are gone. */
const gone = new Map<string, boolean>()

/** Whether an answer means that a service lacks the site; undefined if the answer does not tell. */
const isMissing = ({ ok, status }: Response): boolean | undefined => (ok ? false : status === 404 || undefined)

async function askGone(outpoint: string): Promise<boolean | undefined> {
  const [txid] = outpoint.split('_')
  try {
    const isMissed = isMissing(await contentOf(outpoint))
    return isMissed && isMissing(await request(`${hosts.explorer}/v1/bsv/main/tx/hash/${txid}`))
  } catch {
    return undefined
  }
}

/** Whether neither the indexer nor the explorer knows the site. If one of them does not answer, the site counts as still there for now. */
async function isOutpointGone(outpoint: string): Promise<boolean> {
  const isGone = gone.get(outpoint) ?? (await askGone(outpoint))
  if (isGone !== undefined) gone.set(outpoint, isGone)
  return isGone ?? false
}

/** The public key that a site's manifest names as its owner, or null. */
async function manifestOwnerOf(outpoint: string): Promise<string | null> {
  try {
    const answer = await contentOf(outpoint)
    const owner = answer.ok ? pick(parseJson(await answer.text()), 'owner') : null
    return typeof owner === 'string' ? owner : null
  } catch {
    return null
  }
}

let listedSites: Promise<Map<string, string>> | null = null

async function askSites(): Promise<Map<string, string>> {
  const sites = new Map<string, string>()
  const answer = await readerAnswer('/api/onchain/sites').catch(() => null)
  if (!answer?.ok || !Array.isArray(answer.body.sites)) return sites
  for (const site of answer.body.sites) {
    const name = pick(site, 'name')
    const outpoint = pick(site, 'address')
    if (typeof name === 'string' && typeof outpoint === 'string' && OUTPOINT.test(outpoint)) sites.set(name, outpoint)
  }
  return sites
}

/** The outpoint of an app's site ("varnok", "market"), or null when there is none. Never fails. */
export async function onchainAppAddress(name: string): Promise<string | null> {
  const pinned = pinnedApp(name)
  if (pinned && !(await isOutpointGone(pinned.outpoint))) return pinned.outpoint
  listedSites ??= askSites()
  const listed = (await listedSites).get(name)
  if (!listed) {
    // The site may be published at any moment, so the next call asks again.
    listedSites = null
    return pinned?.outpoint ?? null
  }
  if (!pinned || listed === pinned.outpoint) return listed
  const isSuccessor = pinned.publisher !== null && (await manifestOwnerOf(listed)) === pinned.publisher
  return isSuccessor ? listed : pinned.outpoint
}
