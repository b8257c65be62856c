// The list of the user's sites also lies sealed at the network, as each of their devices last knew it: a lost phone must not take
// the only key of a sealed site with it, and what one device puts up the others can give new versions.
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
 * Sites of which the copy knows nothing yet. It takes one change a minute, but these go to the network before the payment for them
 * does, with the other notes of what is under way: so no phone is lost with the only key of a site that is paid for.
 */
const uncopied = storedList(
  'quenrix.sites.uncopied.v1',
  (entry): entry is Uncopied => typeof pick(entry, 'site') === 'string' && typeof pick(entry, 'box') === 'string',
)

/** To be called with each change of a site, before anything is paid for it. */
export async function noteUncopied(site: StoredSites[number] & { site: string }): Promise<void> {
  const box = await window.quenrix.wallet.varnokKept('seal', JSON.stringify(site))
  uncopied.drop((entry) => entry.site === site.site)
  uncopied.add({ site: site.site, box })
}

/** Those that the identity in front can open. */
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
/** The network takes one a minute. */
const COPY_AGAIN_MS = 75_000
/** Two devices may have written at once, each without the other's last site. */
const COPIES_READ = 5

/** Each identity finds its own. */
const copyId = async (): Promise<string> =>
  toHex(sha256(utf8(`quenrix sites\n${await window.quenrix.wallet.varnokKept('salt')}`))).slice(0, 40)

async function copiesAt(id: string): Promise<StoredSites[]> {
  const boxes = (await selfBoxRead(id)).sort((a, b) => b.t - a.t).slice(0, COPIES_READ)
  const opened = boxes.map(async ({ box }) =>
    parseJson(await window.quenrix.wallet.varnokKept('open', box).catch(() => '')),
  )
  return (await Promise.all(opened)).filter((list): list is StoredSites => Array.isArray(list))
}

/** What is off the list stays off it; else the newer version counts. */
const rank = ({ gone, entry, n }: StoredSites[number]): number => (gone ? Infinity : entry ? Number(n) : 0)

/** Both lists in one; the same list when the other one has nothing newer. */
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

/** Takes up what the user's other devices know, when that was not done since the app began. */
export const joinSiteCopiesOnce = async (changeList: ChangeList): Promise<true> =>
  (uncopied.all().length === 0 && read.has(await copyId())) || joinSiteCopies(changeList)

/** Takes up what other devices know, and tells them what this one does. */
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
  // Another identity that came to the front meanwhile has a place of its own.
  if ((await copyId()) !== id) throw new Failure('declined', 'You switched to another wallet.')
  await selfBoxWrite(id, box)
}

let callOff = () => {}
/** The copy that is planned. */
let due: (() => Promise<unknown>) | null = null

/** After a change of the list. */
export function copySitesSoon(changeList: ChangeList, wait = COPY_AFTER_MS): void {
  callOff()
  due = () => {
    callOff()
    due = null
    return joinSiteCopies(changeList).catch(() => copySitesSoon(changeList, COPY_AGAIN_MS))
  }
  callOff = later(wait, () => void due?.())
}

/** Makes the copy that is planned, at once: this phone may never open the wallet again. */
export const copySitesNow = async (): Promise<unknown> => due?.()
