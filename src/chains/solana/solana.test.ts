/*
 * Checks how addresses are derived and read, and which failure `postSolana` ends with when no node
 * gives a usable answer. No request reaches the network, because the payment test replaces the
 * answer to each one.
 */
import { base58 } from '@scure/base'
import { expect, test, vi } from 'vitest'
import { utf8 } from '#common/bytes.ts'
import { useRequest } from '#common/request.ts'
import { addressBytes, derivedAddress, onCurve, solanaAddressBytes } from './address.ts'
import { postSolana } from './rpc.ts'

test.each([
  // The examples in Solana's own tests.
  [[utf8(''), Uint8Array.of(1)], '3gF2KMe9KiC6FNVBmfg9i267aMPvK37FewCip4eGBFcT'],
  [[utf8('☉')], '7ytmC1nT1xY4RfxCV2ZgyA7UakC93do5ZdyhdF3EtPj7'],
  [[utf8('Talking'), utf8('Squirrels')], 'HwRVBufQ4haG5XSgpspwKtNd3PC9GM9m1196uJW36vds'],
])('an address is derived for a program as in Solana’s own example %#', (seeds, address) => {
  const made = derivedAddress(seeds, addressBytes('BPFLoader1111111111111111111111111111111111', 'program'))
  expect(made && base58.encode(made)).toBe(address)
})

test('a Solana address is read, and other texts are refused', () => {
  const wallet = solanaAddressBytes('HAgk14JpMQLgt6rVgv7cBQFJWFto5Dqxi472uT3DKpqk')
  expect(wallet && onCurve(wallet)).toBe(true)
  // The last text has only allowed characters and an allowed length, but decodes to fewer than 32
  // bytes, so only the check after decoding catches it.
  for (const text of ['', '0x52908400098527886E0F7030069857D2E4169EE7', 'HAgk14JpMQLgt6rVgv7cBQFJWFto5Dqxi472uT3D'])
    expect(solanaAddressBytes(text)).toBeNull()
})

test.each([
  ['no node took was not made', 429, 'busy'],
  ['a node may have taken is unsure', 502, 'outcome-unknown'],
])('a payment of SOL that %s', async (_, status, code) => {
  // Each failed look counts as ten, so `postSolana` gives up after nine, with a pause after each.
  // Fake timers skip those waits.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }).setTimerTickMode('nextTimerAsync')
  const restore = useRequest(async () => new Response('', { status }))
  const signed = { base64: 'signed', signature: 'signature', lastBlock: 1 }
  await expect(postSolana(signed)).rejects.toMatchObject({ code })
  restore()
  vi.useRealTimers()
})
