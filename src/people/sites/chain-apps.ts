// Finds the sites of the network's own apps on chain. This build knows some of these sites. Only the publisher of such
// a site can replace it, and only once the site is gone.
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerAnswer } from '#reader/answer.ts'

interface PinnedApp {
  outpoint: string
  /** The publisher's public key in hex. If it is null, the site can never be replaced. */
  publisher: string | null
}

const OUTPOINT = /^[0-9a-f]{64}_\d+$/

/** Reads an app's known site from the settings of this build: "market=<outpoint>:<key>". */
function pinnedApp(name: string): PinnedApp | null {
  const [, pin = ''] = hosts.chainApps.find((entry) => entry.startsWith(`${name}=`))?.split('=') ?? []
  const [outpoint = '', publisher = null] = pin.split(':')
  return OUTPOINT.test(outpoint) ? { outpoint, publisher } : null
}

/** The outpoint of the site that this build knows for an app; null if it knows none. */
export const pinnedOutpoint = (name: string): string | null => pinnedApp(name)?.outpoint ?? null

const contentOf = (outpoint: string): Promise<Response> =>
  request(`${hosts.ordinals.replace(/\/api$/, '')}/content/${outpoint}`)

/** Whether a known site is gone, by outpoint. Only set if the answer is certain. */
const gone = new Map<string, boolean>()

/** Whether an answer says that a site is missing; undefined if that is unclear. */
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

/**
 * Whether a site is gone: neither the indexer nor the explorer knows it. If one of them does not answer, returns false.
 */
async function isOutpointGone(outpoint: string): Promise<boolean> {
  const isGone = gone.get(outpoint) ?? (await askGone(outpoint))
  if (isGone !== undefined) gone.set(outpoint, isGone)
  return isGone ?? false
}

/** The owner's public key in a site's manifest; null if there is none, or if the manifest can't be read. */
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

/**
 * Returns the outpoint of an app's site, for names such as "varnok" or "market". null if no site was found. Never
 * throws.
 */
export async function onchainAppAddress(name: string): Promise<string | null> {
  const pinned = pinnedApp(name)
  if (pinned && !(await isOutpointGone(pinned.outpoint))) return pinned.outpoint
  listedSites ??= askSites()
  const listed = (await listedSites).get(name)
  if (!listed) {
    // The site may be published soon. Ask again the next time.
    listedSites = null
    return pinned?.outpoint ?? null
  }
  if (!pinned || listed === pinned.outpoint) return listed
  const isSuccessor = pinned.publisher !== null && (await manifestOwnerOf(listed)) === pinned.publisher
  return isSuccessor ? listed : pinned.outpoint
}
