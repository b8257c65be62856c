import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

const KEY = 'quenrix.mapWord'

/** Returns a random word that stands for this device on the network's map. It changes every day. */
export function mapDayWord(): string {
  const day = new Date(now()).toISOString().slice(0, 10)
  const kept = readStoredJson(KEY)
  const word = pick(kept, 'w')
  if (pick(kept, 'day') === day && typeof word === 'string' && /^[0-9a-f]{32}$/.test(word)) return word
  const made = Array.from(randomBytes(16), (byte) => byte.toString(16).padStart(2, '0')).join('')
  writeStoredJson(KEY, { day, w: made })
  return made
}
