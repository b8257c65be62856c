// Stores the values that small apps save. They are encrypted, and each identity has its own.
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { writeStored } from '#common/storage/storage.ts'
import { addAtOnce, changeSealed, readSealed, sealOldLists } from '../sealed-list.ts'

const VALUES = 'quenrix.tod.values.'
const VALUES_MAX = 200_000

/** Returns the newest value for each name. Deleted values (null) are left out. */
function valuesIn(entries: readonly unknown[]): [name: string, value: string][] {
  const newest = new Map(entries.map((entry) => [String(pick(entry, 0)), pick(entry, 1)]))
  return [...newest].flatMap(([name, value]) => (typeof value === 'string' ? [[name, value]] : []))
}

export const todValues = async (tod: string): Promise<Record<string, string>> =>
  Object.fromEntries(valuesIn((await readSealed(VALUES + tod)).entries))

/**
 * How many characters wait to be encrypted. If there are more than `VALUES_MAX`, nothing else is saved, so that no app
 * can fill the device.
 */
let waiting = 0

/** Saves a value for a small app; null deletes it. Throws if there is no room. */
export async function keepTodValue(tod: string, name: string, value: string | null): Promise<void> {
  const { length } = value ?? ''
  if (length > VALUES_MAX || waiting > VALUES_MAX || !addAtOnce(VALUES + tod, [name, value])) throw noRoom()
  waiting += length
  await sealValue(tod, name, value).finally(() => {
    waiting -= length
  })
}

async function sealValue(tod: string, name: string, value: string | null): Promise<void> {
  let fits = true
  const isKept = await changeSealed(VALUES + tod, (entries) => {
    const added = entries.findLastIndex((entry) => pick(entry, 0) === name && pick(entry, 1) === value)
    // Later entries have their own turn, and may not fit. So they must not replace any earlier value yet.
    const later = entries.slice(added + 1)
    const next = valuesIn(entries.slice(0, added + 1))
    fits = JSON.stringify(next).length <= VALUES_MAX
    return fits ? [...next, ...later] : entries.toSpliced(added, 1)
  })
  if (!fits || !isKept) throw noRoom()
}

const noRoom = () => new Failure('refused', 'There is no room left for what this small app wants to save.')

export const forgetTodValues = (tod: string): boolean => writeStored(VALUES + tod, null)

/** Encrypts the values that are still stored without encryption, for example because the app was closed too soon. */
export const sealTodValues = (): Promise<void> => sealOldLists(VALUES)
