// What the user has on this device beside the wallet: letters, invitations, small apps and their data, how the home is arranged.
// A wallet file that leaves the device takes it along, sealed like the rest.
import { announce } from '#common/events.ts'
import { parseJson } from '#common/json.ts'
import { bookOf, readAs, text } from '#common/shape.ts'
import { allStored, PIECE_META_KEY, readStored, writeStored } from '#common/storage.ts'
import type { WalletContents } from '#common/types/wallet.ts'
import { putOnShelves, takenFromShelves } from './shelves.ts'

/** The wallet's own payments, which only this device can end, and what is read anew. */
const STAYS = [
  PIECE_META_KEY,
  'quenrix.wallet.leaving',
  'quenrix.wallet.device',
  'quenrix.wallet.notes-of.',
  'quenrix.runNote',
  'quenrix.signedInAt',
  'quenrix.gfx',
  'quenrix.price',
  'quenrix.chainPrices',
  'bsvsdk_',
  'boot.',
]
const isTakenAlong = (key: string): boolean => !STAYS.some((part) => key.startsWith(part))

/** Lists that two devices may both have begun: their entries go together. */
const JOINED = ['vykmail.', 'quenrix.tods', 'quenrix.browser.bookmarks']

export const withBelongings = async (contents: WalletContents): Promise<WalletContents> => ({
  ...contents,
  belongings: { ...contents.belongings, ...allStored(isTakenAlong) },
  shelves: { ...contents.shelves, ...(await takenFromShelves()) },
})

/**
 * Puts down what came with a wallet file. What this device has itself is newer. What finds no room stays in the contents until
 * the next opening.
 */
export async function unpacked({ belongings, shelves, ...contents }: WalletContents): Promise<WalletContents> {
  if (!belongings && !shelves) return contents
  const brought = [...(readAs(bookOf(text), belongings) ?? [])].filter(([key]) => isTakenAlong(key))
  const left = brought.filter(([key, value]) => !putDown(key, value))
  const onFloor = await putOnShelves(Object.fromEntries(readAs(bookOf(text), shelves) ?? []))
  announce('quenrix-mail')
  announce('quenrix:tods-changed')
  return {
    ...contents,
    ...(left.length > 0 && { belongings: Object.fromEntries(left) }),
    ...(Object.keys(onFloor).length > 0 && { shelves: onFloor }),
  }
}

/** Answers whether the device keeps it. */
function putDown(key: string, brought: string): boolean {
  const here = readStored(key)
  if (here === null) return writeStored(key, brought)
  if (!JOINED.some((part) => key.startsWith(part))) return true
  const [own, other] = [parseJson(here), parseJson(brought)]
  if (!Array.isArray(own) || !Array.isArray(other)) return true
  const known = new Set(own.map((entry) => JSON.stringify(entry)))
  const more = other.filter((entry) => !known.has(JSON.stringify(entry)))
  return more.length === 0 || writeStored(key, JSON.stringify([...own, ...more]))
}
