// Asks the maker's site for the newest version.
import { deadline, now, pause } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { isNewerVersion } from './newer-version.ts'

const TRIES = 3
const TRY_MS = 8000
const WAIT_MS = 1500

/** The systems that the site may have a download for. */
export type UpdatePlatform = 'android' | 'linux' | 'windows' | 'windows_arm' | 'mac'

export interface Update {
  version: string
  /** Where to get the package; null if the site names none for this platform, or one on another site. */
  download: string | null
}

/** Returns the newest version; null if it is not newer than `running`, undefined if the version could not be read. */
export async function findUpdate(
  running: string,
  platform: UpdatePlatform,
  signal: AbortSignal,
): Promise<Update | null | undefined> {
  for (let failures = 1; failures <= TRIES; failures++) {
    const file = await readVersionFile(signal)
    const version = pick(file, 'version')
    if (typeof version === 'string' && version) {
      return isNewerVersion(version, running) ? { version, download: downloadOf(file, platform) } : null
    }
    await pause(WAIT_MS * failures, signal)
  }
  return undefined
}

async function readVersionFile(signal: AbortSignal): Promise<unknown> {
  try {
    const url = `${hosts.productSite}version.json?${now()}`
    const answer = await request(url, { cache: 'no-store', signal: AbortSignal.any([signal, deadline(TRY_MS)]) })
    return answer.ok ? await answer.json() : null
  } catch {
    signal.throwIfAborted()
    return null
  }
}

function downloadOf(file: unknown, platform: UpdatePlatform): string | null {
  const path =
    platform === 'mac' ? '#download' : (pick(file, platform) ?? (platform === 'windows_arm' && pick(file, 'windows')))
  if (typeof path !== 'string' || !path) return null
  const { href } = new URL(`${hosts.productSite}${path.replace(/^#/, '')}`)
  // Only accept an address on the maker's website. A path with ".." in it could lead to another site on the same
  // server.
  return href.startsWith(hosts.productSite) ? href : null
}
