// Keeps a sealed copy of the list of the user's sites at the network. So a lost phone does not take the only key of a sealed site with it,
// and the user's other devices can publish new versions of its sites.
import { toHex, utf8 } from '#common/bytes.ts'
import { later } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson, pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { selfBoxRead, selfBoxWrite } from '../../chat/self-box.ts'

/** Sites, and what is left of those that were taken off the list: `{ site, gone }`. */
export type StoredSites = Awaited<ReturnType<typeof window.quenrix.wallet.sitesList>>
type ChangeList = (change: (list: StoredSites) => StoredSites) => Promise<void>

interface Uncopied {
  site: string
  /** The site, sealed. */
  box: string
}

/**
 * Sites that are not in the copy yet, since the network accepts only one copy a minute. They reach the network with the notes of payments
 * under way, before the site is paid for, so that a lost phone does not take the only key of a paid site with it.
 */
const uncopied = storedList(
  'quenrix.sites.uncopied.v1',
  (entry): entry is Uncopied => typeof pick(entry, 'site') === 'string' && typeof pick(entry, 'box') === 'string',
)

/** Notes a changed site until the network's copy has the change. Call this before anything is paid for the site. */
export async function noteUncopied(site: StoredSites[number] & { site: string }): Promise<void> {
  const box = await window.quenrix.wallet.varnokKept('seal', JSON.stringify(site))
  uncopied.drop((entry) => entry.site === site.site)
  uncopied.add({ site: site.site, box })
}

/** The uncopied sites that the identity in front can open. */
async function openUncopied(): Promise<{ boxes: Set<string>; list: StoredSites }> {
  const boxes = new Set<string>()
  const list: StoredSites = []
  for (const { box } of uncopied.all()) {
    const site = parseJson(await window.quenrix.wallet.varnokKept('open', box).catch(() => ''))
    if (typeof site !== 'object' || site === null) continue
    boxes.add(box)
    list.push(site as StoredSites[number])
  }
  return { boxes, list }
}

const COPY_AFTER_MS = 3_000
/** The network accepts only one copy a minute. */
const COPY_AGAIN_MS = 75_000
/** How many of the latest copies to read: two devices may have written at once, each without the other's last site. */
const COPIES_READ = 5

/** The id of the copy. Each identity has its own. */
const copyId = async (): Promise<string> =>
  toHex(sha256(utf8(`quenrix sites\n${await window.quenrix.wallet.varnokKept('salt')}`))).slice(0, 40)

async function copiesAt(id: string): Promise<StoredSites[]> {
  const boxes = (await selfBoxRead(id)).sort((a, b) => b.t - a.t).slice(0, COPIES_READ)
  const opened = boxes.map(async ({ box }) =>
    parseJson(await window.quenrix.wallet.varnokKept('open', box).catch(() => '')),
  )
  return (await Promise.all(opened)).filter((list): list is StoredSites => Array.isArray(list))
}

/** The entry with the higher rank counts: a site that was taken off the list stays off it, otherwise the newer version counts. */
const rank = ({ gone, entry, n }: StoredSites[number]): number => (gone ? Infinity : entry ? Number(n) : 0)

/** Joins both lists. Returns `here` itself if `there` has nothing newer. */
function joinSites(here: StoredSites, there: StoredSites): StoredSites {
  let next = here
  for (const other of there) {
    const place = next.findIndex(({ site }) => site === other.site)
    const own = next[place]
    if (!own) next = [...next, other]
    else if (rank(other) > rank(own)) next = next.with(place, other)
  }
  return next
}

/** Identities whose copies this run of the app has read. */
const read = new Set<string>()

/** Takes over what the user's other devices know, unless the app has done so since its start and has nothing to copy itself. */
export const joinSiteCopiesOnce = async (changeList: ChangeList): Promise<true> =>
  (uncopied.all().length === 0 && read.has(await copyId())) || joinSiteCopies(changeList)

/** Takes over what the user's other devices know, and tells them what this one knows. */
export async function joinSiteCopies(changeList: ChangeList): Promise<true> {
  const id = await copyId()
  const [newest = [], ...older] = await copiesAt(id)
  const noted = await openUncopied()
  let list: StoredSites = []
  await changeList((here) => {
    list = [newest, ...older, noted.list].reduce(joinSites, here)
    return list
  })
  read.add(id)
  try {
    if (joinSites(newest, list) !== newest) await writeCopy(id, list)
    uncopied.drop(({ box }) => noted.boxes.has(box))
  } catch {
    copySitesSoon(changeList, COPY_AGAIN_MS)
  }
  return true
}

async function writeCopy(id: string, list: StoredSites): Promise<void> {
  const box = await window.quenrix.wallet.varnokKept('seal', JSON.stringify(list))
  // Another identity may have come to the front in the meantime, and its copy has another id.
  if ((await copyId()) !== id) throw new Failure('declined', 'You switched to another wallet.')
  await selfBoxWrite(id, box)
}

let callOff = () => {}
/** Makes the planned copy; null if none is planned. */
let due: (() => Promise<unknown>) | null = null

/** Plans a copy of the list, a few seconds from now. Call this after each change of the list. */
export function copySitesSoon(changeList: ChangeList, wait = COPY_AFTER_MS): void {
  callOff()
  due = () => {
    callOff()
    due = null
    return joinSiteCopies(changeList).catch(() => copySitesSoon(changeList, COPY_AGAIN_MS))
  }
  callOff = later(wait, () => void due?.())
}

/** Makes the planned copy at once, in case this phone never opens the wallet again. */
export const copySitesNow = async (): Promise<unknown> => due?.()
