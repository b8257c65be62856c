// Keeps an encrypted backup of the user's chat settings at the reader. If the reader loses the settings, they are
// restored from the backup.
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

/** How long to wait after a change. More changes in this time go into the same backup. */
const WRITE_DELAY_MS = 90_000
const DIGEST_KEY = 'quenrix.varnokSelf.'

/** The settings of one server or room. Their fields are not checked here. */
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
    // If the reader did not answer, don't go on: the backup would lose the list of blocked people.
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

/** The identities whose settings don't need to be restored any more. */
const settled = new Set<string>()
/** The identities whose settings may have been restored only in part. */
const unfinished = new Set<string>()
const underWay = new Map<string, Promise<boolean>>()

/**
 * Restores the active identity's settings if the reader has lost them. Returns whether it did. Does this once for each
 * identity, unless it fails or `force` is set.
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
        // Skip settings that the reader refuses. If it does not answer, everything is tried again later.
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

/**
 * Stores a new backup, after restoring lost settings. Returns false if nothing has changed since this device's last
 * backup, or if the wallet can't make one.
 */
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

/** Makes a backup in 90 seconds. Each call starts the 90 seconds again. */
export function backUpSoon(): void {
  cancelBackup()
  // Back up in the background. If it fails, the next change tries again.
  cancelBackup = later(WRITE_DELAY_MS, () => void writeVarnokSelf().catch(() => {}))
}
