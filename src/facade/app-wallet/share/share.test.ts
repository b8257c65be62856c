/*
 * Checks the arithmetic and the texts of shares and notes without a network or a wallet. Each case
 * lays its changes over one default site and payment, and sends the raw config through
 * `parseRadiusConfig` into `radiusShare`, so a rule of either step can decide the result. By
 * default 1% of 123,456 gives 1,234 satoshis to split.
 */
import { expect, test } from 'vitest'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { appPaymentNote } from './app-note.ts'
import { parseRadiusConfig, siteHost } from './config.ts'
import { radiusShare } from './share.ts'

/**
 * These must pass the address checks: a payee whose address fails them is treated as one without
 * an address.
 */
const ANN = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
const BOB = '1CounterpartyXXXXXXXXXXXXXXXUWLpVr'
const SHOP = '1FeexV6bAHb8ybZjqQMjJrcCrHGW9sb6uF'
const MINE = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'
const payee = (to: string, bps: number, address?: string) => ({ to, bps, address })
const SPLIT = [payee('Ann', 7_000, ANN), payee('Bob', 3_000, BOB)]

interface Case {
  build?: object
  config?: object
  originator?: string
  satoshis?: number
  to?: string
}

function shareOf({ build, config, originator = 'shop.example', satoshis = 123_456, to = SHOP }: Case) {
  const builds = [{ site: 'shop.example', share_bps: 100, split: SPLIT, live: true, ...build }]
  // The second output is data, so its 50,000 satoshis must not raise the share.
  const outputs = [
    { lockingScript: toHex(p2pkhScript(to ?? '')), satoshis },
    { lockingScript: '006a01ff', satoshis: 50_000 },
  ]
  const payment = { originator, outputs, mine: new Set([MINE ?? '']), now: 5_000 }
  return radiusShare(parseRadiusConfig({ builds, ...config }, 0), payment)
}

// In the first case 70% of 1,234 is 863.8 and 30% is 370.2. Both round down, and Ann gets the
// satoshi left over. Bob's 5% would be 61, under the default minimum of 100, so it joins Ann's
// part. A payment of 9,999 gives a share of 99, also too small.
test.each<[what: string, wish: Case, paid: Record<string, number> | null]>([
  ['what rounding leaves goes to the larger part', {}, { Ann: 864, Bob: 370 }],
  [
    'a part too small for an output joins the largest',
    { build: { split: [payee('Ann', 9_500, ANN), payee('Bob', 500, BOB)] } },
    { 'Ann and Bob': 1_234 },
  ],
  [
    'the part of a payee without an address is not paid',
    { build: { split: [payee('Ann', 5_000, ANN), payee('Bob', 5_000)] } },
    { Ann: 617 },
  ],
  [
    'the part of a payee without an address goes to the fallback, if there is one',
    { build: { split: [payee('Ann', 5_000, ANN), payee('Bob', 5_000)], fallback: SHOP } },
    { Ann: 617, "the app's fallback": 617 },
  ],
  ['a share below the minimum is not paid', { satoshis: 9_999 }, null],
  ['money that goes back to the user pays no share', { to: MINE }, null],
  ['at most a tenth is paid', { build: { share_bps: 2_500 }, config: { cap_bps: 2_000 } }, { Ann: 8_642, Bob: 3_703 }],
  ['www. is the same site', { originator: 'www.shop.example:8443' }, { Ann: 864, Bob: 370 }],
  ['another site pays no share', { originator: 'other.example' }, null],
  ['somebody with an exempt address pays no share', { config: { exempt: [MINE] } }, null],
  ['if one payee is invalid, no share is paid', { build: { split: [...SPLIT, payee('Eve', 0, SHOP)] } }, null],
])('%s', (_, wish, paid) => {
  const share = shareOf(wish)
  expect(share && Object.fromEntries(share.shares.map(({ label, sats }) => [label, sats]))).toEqual(paid)
  // The record output carries 0 satoshis, so the sum is what the payees get. Without a share, both
  // sides are undefined.
  expect(share?.outputs.reduce((sum, { satoshis }) => sum + satoshis, 0)).toBe(share?.sats)
})

test('the share of a test run is shown, but not paid', () => {
  expect(shareOf({})?.text).toBe(
    'It includes Ziraru: 1% on top (1,234 satoshis) for Ann and Bob, which shop.example adds to every payment there.',
  )
  // Only `true` makes a share live, so 1 means a test run. 125 hundredths of a percent need two
  // decimals.
  expect(shareOf({ build: { live: 1, share_bps: 125 } })).toMatchObject({
    outputs: [],
    text: 'shop.example has Ziraru at 1.25% on top (1,543 satoshis for Ann and Bob). It is a test run, so nothing is added.',
  })
})

test.each([
  [' HTTPS://Shop.Example:8443/a?b ', 'shop.example'],
  ['shop.example:80', 'shop.example'],
  ['shop.example/a', 'shop.example'],
  ['unknown application', ''],
])('the site of %o is %o', (text, host) => expect(siteHost(text)).toBe(host))

test('a public note names the site, and no more of the description than fits', () => {
  // "Tea" and one space take 4 of the 140 characters, which leaves 136 for the x's.
  expect(appPaymentNote('shop.example:8443', `Tea\n\u202e${'x'.repeat(200)}`)?.text).toBe(
    `via Quenrix at shop.example: Tea ${'x'.repeat(136)}`,
  )
  expect(appPaymentNote('unknown application', 'Tea')).toBeNull()
})
