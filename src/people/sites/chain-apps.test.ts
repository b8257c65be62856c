/*
 * Checks when a known site gives way to a listed one, with a fake that answers all requests. An
 * app's name is one character, and repeated 64 times it is the txid of its sites: `_0` is the
 * known site, `_1` the listed one. The fake can therefore tell from the URL what is being asked.
 * The tested module remembers certain answers between tests, so each case has its own app.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { hosts, setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { onchainAppAddress } from './chain-apps.ts'

const KEY = `02${'ab'.repeat(32)}`
const STRANGER = `03${'ab'.repeat(32)}`

interface App {
  /** The public key of the publisher, who may replace the known site. */
  publisher?: string
  /** The HTTP status with which the indexer and the explorer answer for the known site. */
  indexer: number
  explorer: number
  /** The public key of the owner of the site in the reader's list. */
  owner?: string
}

/**
 * Only c meets every condition: both services answer 404, a publisher is set, and the listed
 * site's owner has the same key. The others each miss at least one.
 */
const APPS: Record<string, App> = {
  a: { publisher: KEY, indexer: 200, explorer: 404, owner: KEY },
  b: { publisher: KEY, indexer: 404, explorer: 200, owner: KEY },
  c: { publisher: KEY, indexer: 404, explorer: 404, owner: KEY },
  d: { publisher: KEY, indexer: 404, explorer: 404, owner: STRANGER },
  e: { indexer: 404, explorer: 404, owner: KEY },
  f: { publisher: KEY, indexer: 404, explorer: 404 },
  1: { publisher: KEY, indexer: 503, explorer: 404, owner: KEY },
  2: { publisher: KEY, indexer: 404, explorer: 503, owner: KEY },
}
const known = (name: string) => `${name.repeat(64)}_0`
const listed = (name: string) => `${name.repeat(64)}_1`

const asked: string[] = []
let stop: () => void
beforeAll(() => {
  // Without a publisher the entry ends after the outpoint, as for e, which makes the known site
  // irreplaceable.
  const pins = Object.entries(APPS).map(
    ([name, { publisher }]) => `${name}=${known(name)}${publisher ? `:${publisher}` : ''}`,
  )
  setHosts({ chainApps: pins })
  const sites = Object.entries(APPS).flatMap(([name, { owner }]) => (owner ? [{ name, address: listed(name) }] : []))
  stop = useRequest(async (url) => {
    asked.push(url)
    if (url.endsWith('/api/onchain/sites'))
      return Response.json({ sites: [...sites, { name: 'x', address: 'nowhere' }] })
    // The explorer is asked for the bare txid, so a URL without `_0` or `_1` at its end gets the
    // explorer's status.
    const [, letter = '', vout] = /(\w)\1{63}(_\d)?$/.exec(url) ?? []
    const app = APPS[letter]
    if (vout === '_1') return Response.json({ owner: app?.owner })
    return new Response('{}', { status: vout ? app?.indexer : app?.explorer })
  })
})
afterAll(() => {
  stop()
  setHosts({ chainApps: [] })
})

test.each([
  ['stays while the indexer has it', 'a', known],
  ['stays while the explorer knows it', 'b', known],
  ['is replaced by a new one of its publisher', 'c', listed],
  ['stays when a stranger offers another', 'd', known],
  ['stays when nobody may replace it', 'e', known],
  ['stays when there is no other', 'f', known],
])('a known site %s', async (_, name, expected) => {
  expect(await onchainAppAddress(name)).toBe(expected(name))
})

test.each([
  ['indexer', '1'],
  ['explorer', '2'],
])('a known site that is gone is replaced once the %s answers again', async (_, name) => {
  expect(await onchainAppAddress(name)).toBe(known(name))
  // A 503 is no certain answer and was not remembered, so the next call asks both services again
  // and now finds the site gone.
  APPS[name] = { ...APPS[name], indexer: 404, explorer: 404 }
  expect(await onchainAppAddress(name)).toBe(listed(name))
})

test('a name that nobody lists is looked for again the next time', async () => {
  // Finding no x here also drops the site list that earlier tests left behind, so both calls below
  // must fetch it. The entry for x is skipped because "nowhere" is no outpoint.
  await onchainAppAddress('x')
  asked.length = 0
  expect([await onchainAppAddress('x'), await onchainAppAddress('x')]).toEqual([null, null])
  expect(asked).toEqual(Array(2).fill(`${hosts.reader}/api/onchain/sites`))
})
