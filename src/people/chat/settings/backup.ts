// The reader keeps the user's chat settings, and next to them a copy that only the wallet can open. If the reader loses the settings, they
// are restored from that copy.
import { toHex, utf8 } from '#common/bytes.ts'
import { later } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson, pick } from '#common/json.ts'
import { bookOf, listOf, oneOf, type Read, readAs, record, type Shape, text } from '#common/shape.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { jsonPost } from '#reader/answer.ts'
import { askChat } from '../ask.ts'
import { isChannelRoom, isTag } from '../forms.ts'
import { selfBoxRead, selfBoxWrite } from '../self-box.ts'
import { ownAddress, stillOwn } from '../whose.ts'

/** How long to wait after a change, so that a burst of changes is backed up once. */
const WRITE_DELAY_MS = 90_000
const DIGEST_KEY = 'quenrix.varnokSelf.'

/** A server's or a room's settings, whatever fields they have. */
const AnyPrefs: Shape<object> = (value) => (typeof value === 'object' && value !== null ? value : {})

const Settings = record({
  v: oneOf(1),
  servers: bookOf(AnyPrefs),
  rooms: bookOf(AnyPrefs),
  joined: listOf(text),
  blocked: listOf(text),
})
type Settings = Read<typeof Settings>

async function readSettings(): Promise<object> {
  const [prefs, { joined }] = await Promise.all([askChat('/api/varnok/prefs'), askChat('/api/varnok/joined')])
  const { blocked } = await askChat('/api/chat/blocks').catch((error: unknown) => {
    // Without an answer there may be blocked people, and a backup without them would replace one that has them.
    if (codeOf(error) !== 'refused') throw error
    return { blocked: [] }
  })
  const people = Array.isArray(blocked) ? blocked.map((entry) => String(pick(entry, 'blocked') ?? '')) : []
  return {
    v: 1,
    servers: prefs.servers ?? {},
    rooms: prefs.rooms ?? {},
    joined: Array.isArray(joined) ? joined : [],
    blocked: people.filter(Boolean).sort(),
  }
}

/** Identities whose settings need no restoring: the reader had them or has them back, or there is no copy. */
const settled = new Set<string>()
/** Identities whose settings were perhaps restored only in part: the reader has some of them, but others may be missing. */
const unfinished = new Set<string>()
const underWay = new Map<string, Promise<boolean>>()

/**
 * Restores the settings of the identity in front if the reader has none. Returns whether they were restored. This is done once for each
 * identity, but a try that got no answer does not count.
 */
export async function restoreVarnokSelf(force = false): Promise<boolean> {
  const address = await ownAddress()
  const before = underWay.get(address)
  if (before) return before
  if (settled.has(address) && !force) return false
  const restoring = restore(address)
    .then((restored) => {
      settled.add(address)
      unfinished.delete(address)
      return restored
    })
    .finally(() => underWay.delete(address))
  underWay.set(address, restoring)
  return restoring
}

async function restore(address: string): Promise<boolean> {
  const { varnokSelfId, varnokSelfOpen } = window.quenrix.wallet
  if (!varnokSelfId || !varnokSelfOpen) return false
  const { servers, rooms, joined } = readAs(Settings, await readSettings()) ?? {}
  if (!unfinished.has(address) && (servers?.size || rooms?.size || joined?.length)) return false
  const boxes = (await selfBoxRead(await varnokSelfId())).sort((a, b) => b.t - a.t)
  for (const { box } of boxes) {
    const settings = readAs(Settings, parseJson(await varnokSelfOpen(box).catch(() => '')))
    if (!settings) continue
    unfinished.add(address)
    for (const [path, body] of writesOf(settings)) {
      await stillOwn(address)
      await askChat(path, jsonPost(body)).catch((error: unknown) => {
        // Settings that the reader no longer accepts are left out; without an answer, everything is tried again later.
        if (codeOf(error) !== 'refused') throw error
      })
    }
    return true
  }
  return false
}

function writesOf({ servers, rooms, joined, blocked }: Settings): [path: string, body: object][] {
  const tags = joined.filter(isTag)
  return [
    ...tags.map((slug): [string, object] => ['/api/varnok/joined', { slug, join: true }]),
    ...(tags.length > 0 ? [['/api/varnok/order', { order: tags }] satisfies [string, object]] : []),
    ...[...servers].flatMap(([slug, prefs]): [string, object][] =>
      isTag(slug) ? [['/api/varnok/prefs', { ...prefs, slug }]] : [],
    ),
    ...[...rooms].flatMap(([room, prefs]): [string, object][] =>
      isChannelRoom(room) ? [['/api/varnok/prefs', { ...prefs, room }]] : [],
    ),
    ...blocked.map((other): [string, object] => ['/api/chat/block', { other }]),
  ]
}

/** Stores a new backup, once it is clear that none has to be restored. Returns false if nothing changed since this device's last one. */
export async function writeVarnokSelf(): Promise<boolean> {
  const { varnokSelf } = window.quenrix.wallet
  if (!varnokSelf) return false
  const address = await ownAddress()
  await restoreVarnokSelf()
  const settings = JSON.stringify(await readSettings())
  const digest = toHex(sha256(utf8(settings)))
  if (readStored(DIGEST_KEY + address) === digest) return false
  const { id, box } = await varnokSelf(settings)
  await stillOwn(address)
  await selfBoxWrite(id, box)
  writeStored(DIGEST_KEY + address, digest)
  return true
}

let cancelBackup = () => {}

/** Backs the settings up 90 seconds after the last change. */
export function backUpSoon(): void {
  cancelBackup()
  // Back up in the background. If it fails, the next change tries again.
  cancelBackup = later(WRITE_DELAY_MS, () => void writeVarnokSelf().catch(() => {}))
}
