/*
 * Checks the parts of the terminal that only turn text or numbers into other values: reading a
 * payment, finding an app, completing a line and drawing bars. None of them needs a wallet or a
 * reader.
 */
import { expect, test } from 'vitest'
import type { AppEntry } from '#apps/app.ts'
import { appMeant, barsOf, completions, readPayment } from './commands.ts'

const app = (id: string, name: string): AppEntry => ({ id, name, glyph: '', note: '', group: 'app' })
/**
 * The id `map` and the name Velmora differ, so "MAP" can only match by id and "vel" only by name.
 * It is also why "open m" offers just the market.
 */
const APPS = [app('market', 'Market'), app('map', 'Velmora'), app('tod:tea-timer', 'Tea timer')]

test.each([
  ['0.1 $ann', { sats: 10_000_000, to: '$ann' }],
  ['5000 sats to #12', { sats: 5000, to: '#12' }],
  ['1 BSV 1Abc', { sats: 100_000_000, to: '1Abc' }],
  ['ann 0.1', null],
  ['0 ann', null],
  ['0.1', null],
])('reads the command "pay %s"', (given, payment) => expect(readPayment(given)).toEqual(payment))

test.each([
  ['MAP', 'map'],
  ['vel', 'map'],
  ['tea-timer', 'tod:tea-timer'],
  ['', undefined],
  ['nothing', undefined],
])('reads the command "open %s"', (given, id) => expect(appMeant(APPS, given)?.id).toBe(id))

test.each([
  ['open te', ['open tea-timer']],
  ['OPEN m', ['open market']],
  ['ba', ['balance']],
  ['pa', ['pay ']],
  ['pay 1', []],
])('"%s" can be completed to %j', (typed, lines) => expect(completions(typed, APPS)).toEqual(lines))

// The step is (8 - 1) / 7 = 1, so 4.5 lies 3.5 steps up, which rounds to index 4.
test('prices are drawn as bars, from the lowest to the highest', () => expect(barsOf([1, 8, 4.5, 1])).toBe('▁█▅▁'))
