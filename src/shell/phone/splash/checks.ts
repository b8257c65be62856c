// What the start-up show checks while it plays: the reader, the network, the open wallet's key and its numbers.
import { now } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { count, maybe, type Read, record } from '#common/shape.ts'
import { readOwnNumbers } from '#people/numbers.ts'
import { askReader } from '#reader/answer.ts'

export interface Check {
  key: 'HOST' | 'NET' | 'KEY' | 'NUMBERS'
  text: string
  /** Whether the check succeeded; null while it is running. */
  ok: boolean | null
}

/** Runs the checks one after another and reports each result; never fails. */
export async function runChecks(tell: (check: Check) => void): Promise<void> {
  tell({ key: 'HOST', text: `reaching ${hosts.reader.replace(/^\w+:\/\//, '')}…`, ok: null })
  const asked = now()
  try {
    const network = await askReader('/api/network', Network, { cache: 'no-store' })
    tell({ key: 'HOST', text: `answered in ${now() - asked} ms`, ok: true })
    const text = networkText(network)
    if (text) tell({ key: 'NET', text, ok: true })
  } catch {
    tell({ key: 'HOST', text: 'no answer. keys still work; the network does not', ok: false })
  }

  const address = await window.quenrix.wallet.identityAddress().then(
    (identity) => identity.address,
    () => null,
  )
  if (address === null) return tell({ key: 'KEY', text: 'no wallet open', ok: false })
  tell({ key: 'KEY', text: `${address.slice(0, 10)}… open`, ok: true })

  const numbers = await readOwnNumbers(address).catch(() => null)
  if (numbers === null) return
  const text = numbers.map((number) => `#${number}`).join(' ')
  tell({ key: 'NUMBERS', text: text || 'none yet: mint one in the Registry', ok: text !== '' })
}

const Network = record({ members: maybe(count), posts: maybe(count) })

const networkText = ({ members, posts }: Read<typeof Network>): string =>
  [
    members !== undefined && `${members} people with a number`,
    posts !== undefined && `${posts.toLocaleString()} records on chain`,
  ]
    .filter(Boolean)
    .join(' · ')

const MARKS = new Map([
  [true, '[ OK ]'],
  [false, '[FAIL]'],
  [null, '[ .. ]'],
])

/** Returns a result as a line of text: "NET..... 12 people with a number [ OK ]". */
export const checkLine = ({ key, text, ok }: Check): string => `${key.padEnd(8, '.')} ${text} ${MARKS.get(ok)}`
