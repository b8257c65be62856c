// What the start-up show looks at while it plays: the reader, the network, the open wallet's key and its numbers.
import { now } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'

export interface Check {
  key: 'HOST' | 'NET' | 'KEY' | 'NUMBERS'
  text: string
  /** null while it is under way. */
  ok: boolean | null
}

/** Looks at everything, one after the other, and tells each result; never fails. */
export async function runChecks(tell: (check: Check) => void): Promise<void> {
  tell({ key: 'HOST', text: `reaching ${hosts.reader.replace(/^\w+:\/\//, '')}…`, ok: null })
  const asked = now()
  try {
    const network = await readerAnswer('/api/network', { cache: 'no-store' })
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

  const numbers = await readerAnswer(`/api/owned/${address}`).then(ownedNumbers, () => null)
  if (numbers === null) return
  const text = numbers.map((number) => `#${number}`).join(' ')
  tell({ key: 'NUMBERS', text: text || 'none yet: mint one in the Registry', ok: text !== '' })
}

const readerAnswer = async (path: string, init?: RequestInit): Promise<unknown> =>
  (await request(hosts.reader + path, init)).json()

function networkText(body: unknown): string {
  const members = pick(body, 'members')
  const posts = pick(body, 'posts')
  return [
    typeof members === 'number' && `${members} people with a number`,
    typeof posts === 'number' && `${posts.toLocaleString()} records on chain`,
  ]
    .filter(Boolean)
    .join(' · ')
}

function ownedNumbers(body: unknown): number[] {
  const owned = pick(body, 'owned')
  return (Array.isArray(owned) ? owned : [])
    .map((entry) => (typeof entry === 'object' ? pick(entry, 'number') : entry))
    .filter((number) => typeof number === 'number' && Number.isFinite(number))
    .sort((a, b) => a - b)
}

const MARKS = new Map([
  [true, '[ OK ]'],
  [false, '[FAIL]'],
  [null, '[ .. ]'],
])

/** { key: 'NET', text: '12 people with a number', ok: true } → "NET..... 12 people with a number [ OK ]". */
export const checkLine = ({ key, text, ok }: Check): string => `${key.padEnd(8, '.')} ${text} ${MARKS.get(ok)}`
