/*
 * Checks how sites and boards are announced on chain: a text gives a fixed address, one output
 * marks that address, and a second carries the record. For sites it also covers the owner's key,
 * which signs a version, and the check of that signature against the public key. The inputs are
 * fixed, so derived keys and addresses can be compared with literal values.
 */
import { expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { addressOfP2pkh } from '../scripts/p2pkh.ts'
import { pushText, scriptBytes, scriptPushes } from '../scripts/walk.ts'
import {
  isSiteVersion,
  signSiteHead,
  siteHeadAddress,
  siteHeadOutputs,
  siteOwnerKey,
  verifySiteHead,
} from './site-heads.ts'
import { voidBoardAddress, voidPostOutputs } from './void-board.ts'

const identity = new Uint8Array(32).fill(9)
const version = { siteId: 'ab'.repeat(16), entry: `${'1'.repeat(64)}_0`, n: 2, manifest: `${'2'.repeat(64)}_1` }

test('the signature of a site’s version only fits its owner, and that version exactly as it was signed', () => {
  const key = siteOwnerKey(identity, version.siteId)
  const owner = toHex(publicKeyOf(key))
  const signature = signSiteHead(key, version)
  expect(verifySiteHead(owner, version, signature)).toBe(true)
  expect(verifySiteHead(owner, { ...version, n: 3 }, signature)).toBe(false)
  // The entry is a well-formed outpoint too, so this version passes the format check and fails on
  // the signature itself.
  expect(verifySiteHead(owner, { ...version, manifest: version.entry }, signature)).toBe(false)
  // The same identity has another key for each site id, so one site's key can't vouch for another
  // site.
  expect(verifySiteHead(toHex(publicKeyOf(siteOwnerKey(identity, 'cd'.repeat(16)))), version, signature)).toBe(false)
  expect(verifySiteHead('nobody', version, signature)).toBe(false)
  // Site ids must be lower-case hex; signing refuses others before it makes a hash.
  expect(() => signSiteHead(key, { ...version, siteId: 'AB'.repeat(16) })).toThrow('a version record names a site')
})

// The text '2' is refused because `Number.isSafeInteger` doesn't convert its argument.
test.each([
  [1, false],
  [2, true],
  [2.5, false],
  [1_000_000_000, true],
  [1_000_000_001, false],
  ['2', false],
])('%s is a valid number for a version: %s', (n, valid) => expect(isSiteVersion(n)).toBe(valid))

// Published sites and boards are found at these addresses: a change here loses them.
test('published sites and boards keep their addresses', () => {
  expect(siteHeadAddress('secret')).toBe('13Jv771MdqpzjqGB9TH25z2Z1rKA49otmG')
  expect(voidBoardAddress('music')).toBe('1HR5Qpcz4oyq9knXGkzTY6bVosd8Rkeo5G')
  expect(toHex(siteOwnerKey(identity, version.siteId))).toBe(
    'c9a5dbfdf3ffd1ba3402b84f8fc9958f2406fa350b037fce4faeefc7ebdee9cd',
  )
})

// The line of 4,000 characters is the longest that is accepted; the post has 24, one more than the
// 23 refused below.
test.each([
  [
    'a version',
    siteHeadOutputs('secret', 'v'.repeat(4000)),
    siteHeadAddress('secret'),
    ['site-head', 'v'.repeat(4000)],
  ],
  ['a post', voidPostOutputs('music', 'Ab-_'.repeat(6)), voidBoardAddress('music'), ['void-post', 'Ab-_'.repeat(6)]],
])('%s is written as a mark at its address and a record', (_, outputs, address, record) => {
  // The order matters here: the mark comes first, then the record, which holds no satoshis.
  const [mark, note] = outputs.map(({ lockingScript, satoshis }) => ({ script: scriptBytes(lockingScript), satoshis }))
  expect([mark?.satoshis, addressOfP2pkh(mark?.script ?? new Uint8Array())]).toEqual([1, address])
  const script = note?.script ?? new Uint8Array()
  expect(note?.satoshis).toBe(0)
  expect(
    scriptPushes(script)
      .slice(2)
      .map((item) => pushText(script, item)),
  ).toEqual(['Quenrix', ...record])
})

test('versions that are empty or too long are refused, and so are posts that are not small sealed messages', () => {
  for (const line of ['', 'v'.repeat(4001)]) expect(() => siteHeadOutputs('secret', line)).toThrow('is a short line')
  // The last two have 31 characters, between the refused lengths of 23 and 1,601, but end in `+`
  // or `=`, whereas `-` and `_` are accepted above.
  for (const sealed of ['a'.repeat(23), 'a'.repeat(1601), `${'a'.repeat(30)}+`, `${'a'.repeat(30)}=`])
    expect(() => voidPostOutputs('music', sealed)).toThrow('A post is a small sealed message.')
})
