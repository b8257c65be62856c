// When users start over or take another wallet file, their letters, small apps and other things on this device are put
// aside. Otherwise, these would become part of the next wallet. Users who open the old wallet here again get them back.
import { toHex, utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson } from '#common/json.ts'
import { bookOf, listOf, readAs, record, text } from '#common/shape.ts'
import { keepOnDisk, storedOnDisk } from '#common/storage/on-disk.ts'
import { readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { dataFiles } from '#phone/phone.ts'
import { belongingsHere, clearBelongings, putDown } from './belongings.ts'

/** Hashes of the identities that were last open here. */
const OWNERS = 'quenrix.wallet.owners'
const NAME = /^belongings\.old-.+\.json$/
/** A file that is about to replace one of those. */
const REST = 'belongings.rest.json'

const Left = record({ owners: listOf(text), belongings: bookOf(text), shelves: bookOf(text) })

const ownersOf = (engine: MasterWallet): string[] =>
  engine.identities().map(({ identityAddress }) => toHex(sha256(utf8(identityAddress))).slice(0, 32))

/**
 * Puts aside what lies on the device besides the old wallet. If that fails, as on a full device, it stays where it is.
 */
export const leaveBehind = (): Promise<void> => putAside().catch(() => {})

async function putAside(): Promise<void> {
  // First bring back what the browser has lost of these things. Otherwise, they would come back later, among those of
  // the next wallet.
  await keepOnDisk()
  const owners = readAs(listOf(text), readStoredJson(OWNERS)) ?? []
  // If no owner is noted, nobody could ever get these things back.
  if (owners.length === 0) return
  const left = await belongingsHere()
  await dataFiles.write(
    `belongings.old-${new Date(now()).toISOString().replace(/[:.]/g, '-')}.json`,
    JSON.stringify({ owners, ...left }),
  )
  await clearBelongings(left)
  writeStored(OWNERS, null)
  await storedOnDisk()
}

/** Notes who owns this device now, and gives them back what was put aside here. What cannot be read now stays aside. */
export const restoreBelongings = (engine: MasterWallet): Promise<void> => giveBack(engine).catch(() => {})

async function giveBack(engine: MasterWallet): Promise<void> {
  const owners = ownersOf(engine)
  writeStoredJson(OWNERS, owners)
  for (const name of (await dataFiles.list()).filter((one) => NAME.test(one))) {
    const text = (await dataFiles.read(name)) ?? ''
    const left = readAs(Left, parseJson(text))
    if (!left?.owners.some((owner) => owners.includes(owner))) continue
    const rest = await putDown(left)
    if ([rest.belongings, rest.shelves].every((book) => Object.keys(book).length === 0)) await dataFiles.remove(name)
    else await keepRest(name, text, JSON.stringify({ owners: left.owners, ...rest }))
  }
}

/**
 * Keeps only what found no room, for the next opening. Everything else must not come back a second time: letters may be
 * deleted by then, and noted payments over.
 */
async function keepRest(name: string, before: string, rest: string): Promise<void> {
  if (rest === before) return
  await dataFiles.write(REST, rest)
  await dataFiles.rename(REST, name)
}
