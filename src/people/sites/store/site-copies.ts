// Keeps an encrypted copy of the user's list of sites at the network. This copy saves the keys of encrypted sites if
// the phone is lost, and lets the user's other devices publish new versions.
import { toHex, utf8 } from '#common/bytes.ts'
import { later } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson } from '#common/json.ts'
import { selfBoxRead, selfBoxWrite } from '../../chat/self-box.ts'

/** The list of sites. A removed site stays in the list as `{ site, gone }`. */
export type StoredSites = Awaited<ReturnType<typeof window.quenrix.wallet.sitesList>>
type ChangeList = (change: (list: StoredSites) => StoredSites) => Promise<void>

const COPY_AFTER_MS = 3_000
/** How long to wait before the next try, since the network accepts only one copy a minute. */
const COPY_AGAIN_MS = 75_000
/**
 * How many of the latest copies to read. If two devices write a copy at the same time, each copy lacks the changes of
 * the other device.
 */
const COPIES_READ = 5

/** The id under which the active identity's copy is stored. */
const copyId = async (): Promise<string> =>
  toHex(sha256(utf8(`quenrix sites\n${await window.quenrix.wallet.varnokKept('salt')}`))).slice(0, 40)

async function copiesAt(id: string): Promise<StoredSites[]> {
  const boxes = (await selfBoxRead(id)).sort((a, b) => b.t - a.t).slice(0, COPIES_READ)
  const opened = boxes.map(async ({ box }) =>
    parseJson(await window.quenrix.wallet.varnokKept('open', box).catch(() => '')),
  )
  return (await Promise.all(opened)).filter((list): list is StoredSites => Array.isArray(list))
}

/**
 * Of two entries for the same site, the one with the higher rank counts. Removed sites stay removed; otherwise, the
 * newer version wins.
 */
const rank = ({ gone, entry, n }: StoredSites[number]): number => (gone ? Infinity : entry ? Number(n) : 0)

/** Merges two lists of sites. Returns `here` itself if `there` has nothing newer. */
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

/** The ids of the copies that were read since the app was started. */
const read = new Set<string>()

/** Like `joinSiteCopies`, but does nothing if the network's copy was already read since the app was started. */
export const joinSiteCopiesOnce = async (changeList: ChangeList): Promise<true> =>
  read.has(await copyId()) || joinSiteCopies(changeList)

/** Merges the list with those of the user's other devices, and updates the network's copy. */
export async function joinSiteCopies(changeList: ChangeList): Promise<true> {
  const id = await copyId()
  const [newest = [], ...older] = await copiesAt(id)
  let list: StoredSites = []
  await changeList((here) => {
    list = [newest, ...older].reduce(joinSites, here)
    return list
  })
  read.add(id)
  if (joinSites(newest, list) !== newest)
    await writeCopy(id, list).catch(() => copySitesSoon(changeList, COPY_AGAIN_MS))
  return true
}

async function writeCopy(id: string, list: StoredSites): Promise<void> {
  const box = await window.quenrix.wallet.varnokKept('seal', JSON.stringify(list))
  // If another identity has become active, this copy would be stored under the wrong id.
  if ((await copyId()) !== id) throw new Failure('declined', 'You switched to another wallet.')
  await selfBoxWrite(id, box)
}

let callOff = () => {}
/** Does the planned update of the network's copy right now; null if none is planned. */
let due: (() => Promise<unknown>) | null = null

/** Updates the network's copy in a few seconds. Call this whenever the list has changed. */
export function copySitesSoon(changeList: ChangeList, wait = COPY_AFTER_MS): void {
  callOff()
  due = () => {
    callOff()
    due = null
    return joinSiteCopies(changeList).catch(() => copySitesSoon(changeList, COPY_AGAIN_MS))
  }
  callOff = later(wait, () => void due?.())
}

/** If an update of the network's copy is planned, does it now, since the phone might get lost. */
export const copySitesNow = async (): Promise<unknown> => due?.()
