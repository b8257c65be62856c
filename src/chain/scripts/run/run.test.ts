/*
 * Checks how scripts are recognised and how RUN tokens are traced back. The tracing tests use a
 * small chain in memory: `publish` wraps a payload in a transaction and stores its hex in `raws`,
 * and `reader` makes a `RunReader` that fetches from there. A txid depends on the content, so a
 * transaction has to be published before another can spend from it. The tests share `raws`, but
 * each new reader starts without remembered answers.
 */
import { LockingScript, Transaction, UnlockingScript } from '@bsv/sdk'
import { describe, expect, test, vi } from 'vitest'
import { toHex, utf8 } from '#common/bytes.ts'
import { inscriptionScriptHex } from '../inscriptions/write.ts'
import { OP } from '../opcodes.ts'
import { p2pkhScript } from '../p2pkh.ts'
import { writeScript } from '../write.ts'
import { runAmount } from './amount.ts'
import { identifyProtocol } from './identify.ts'
import { findRunMarker } from './marker.ts'
import { RunReader } from './run-reader.ts'

const OWNER = '1BgGZ9tcN4rm9KBzDn7KprQz87SZ26SAMH'
const plain = toHex(p2pkhScript(OWNER))
/**
 * A string payload is written unchanged, which allows text that is no JSON. The single byte 5
 * matters: `parseRunMarker` takes an item of length 1 as the version, and would otherwise read
 * that item as the app.
 */
const marker = (payload: object | string, ...before: number[]) =>
  toHex(
    writeScript(
      ...before,
      OP.RETURN,
      'run',
      Uint8Array.of(5),
      'shop',
      typeof payload === 'string' ? payload : JSON.stringify(payload),
    ),
  )

// Some rows carry the marks of two protocols and so fix which one wins: RUN goes before STAS and
// before the plain lock.
test.each([
  ['a RUN marker that also says stas', marker({ app: 'stas game' }, OP.FALSE), 'run', false, 'stas game'],
  ['RUN data behind a plain lock', plain + marker('{no json}'), 'run', true, '{no json}'],
  ['a STAS token', toHex(writeScript(OP.RETURN, '{"symbol": "GOLD", "x":"STAS"}')), 'stas', false, 'GOLD'],
  ['a plain lock', plain.toUpperCase(), 'p2pkh', true, null],
  ['an inscription', inscriptionScriptHex(OWNER, 'image/png', utf8('x')), 'ordinal', true, 'image/png'],
  ['readable data', toHex(writeScript(OP.RETURN, 'ab', 'hello', 'world')), 'unknown', false, 'hello world'],
  ['a book', toHex(writeScript(OP.RETURN, 'x'.repeat(50_000))), 'unknown', false, 'x'.repeat(120)],
  ['nothing', '', 'unknown', false, null],
])('the protocol of a script is recognised: %s', (_, script, protocol, selfSpendable, detail) => {
  expect(identifyProtocol(script)).toMatchObject({ protocol, selfSpendable, detail })
})

test('the RUN marker of a transaction is found, with or without OP_FALSE in front', () => {
  // The marker is output 1 and `out` has two entries, so the jigs are outputs 1 + 1 + 0 = 2 and 1
  // + 1 + 1 = 3.
  const payload = { out: ['a', 'b'], exec: [{ op: 'NEW' }, { op: 'CALL' }] }
  for (const before of [[], [OP.FALSE]])
    expect(findRunMarker([plain, marker(payload, ...before)])).toEqual({
      markerVout: 1,
      app: 'shop',
      version: 5,
      payload,
      jigVouts: [2, 3],
      summary: 'NEW, CALL',
    })
  expect(findRunMarker([plain, marker('no payload')])).toBeNull()
})

// One unit with 10 decimals would be 0.0000000001, beyond the eight decimals that are shown, so it
// becomes 0.
test.each([
  [1_234_567, 2, '12,345.67'],
  [5, 0, '5'],
  [1, 10, '0'],
  [123, 10, '0.00000001'],
  [null, 2, null],
])('%d with %d decimals is %s', (amount, decimals, text) => expect(runAmount(amount, decimals)).toBe(text))

describe('a token is followed back through the chain', () => {
  const raws = new Map<string, string>()

  /**
   * Puts a transaction on the chain. `spent` lists the locations of its inputs, and `payload` is what its first output
   * says.
   */
  function publish(spent: string[], payload: object): (n: number) => string {
    const tx = new Transaction()
    for (const location of spent) {
      const [sourceTXID, vout] = location.split('_o')
      tx.addInput({
        sourceTXID,
        sourceOutputIndex: Number(vout),
        unlockingScript: new UnlockingScript([]),
        sequence: 0,
      })
    }
    // The jig outputs exist only as entries in the payload's `out`. That is enough, because
    // `readRunTx` counts those entries and doesn't compare them with the real outputs.
    tx.addOutput({ satoshis: 0, lockingScript: LockingScript.fromHex(marker(payload, OP.FALSE)) })
    const txid = tx.id('hex')
    raws.set(txid, tx.toHex())
    return (n) => `${txid}_o${n}`
  }
  // Inputs are numbered first: 0 is the input in `mint`, where `in` is 1, but the first `ref` in
  // `sword`, where `in` is 0.
  const jig = (n: number) => ({ $jig: n })
  const call = (target: number, method: string, ...args: unknown[]) => ({
    op: 'CALL',
    data: [jig(target), method, args],
  })
  const outs = (n: number) => Array.from({ length: n }, () => 'hash')

  // The spent txid is never published. No read fails, because the search for the class ends at
  // DEPLOY.
  const deploy = publish([`${'11'.repeat(32)}_o0`], {
    in: 0,
    ref: [],
    out: outs(1),
    del: [],
    cre: ['o'],
    exec: [
      {
        op: 'DEPLOY',
        data: ['class Gold extends Token { }', { symbol: ' GOLD ', decimals: 2, metadata: { emoji: '🪙' } }],
      },
    ],
  })
  const gold = deploy(1)
  const code = { origin: gold, name: 'Gold', symbol: 'GOLD', decimals: 2, emoji: '🪙', fungible: true, parent: 'Token' }
  // The class comes from the input and goes on as output 1. The minted token is output 2.
  const mint = publish([gold], { in: 1, ref: [], out: outs(2), del: [], cre: ['o'], exec: [call(0, 'mint', 500)] })
  const minted = mint(2)
  // Two payments out of one token: 200 and 50 leave 250.
  const send = publish([minted], {
    in: 1,
    ref: [mint(1)],
    out: outs(3),
    del: [],
    cre: ['a', 'b'],
    exec: [call(0, 'send', 'a', 200), call(0, 'send', 'b', 50)],
  })
  const reader = () => {
    const rawTx = vi.fn(async (txid: string) => raws.get(txid) ?? Promise.reject(new Error('unknown')))
    return { rawTx, runs: new RunReader(rawTx) }
  }

  // Output 1 goes on from the input, so it holds 500 - 200 - 50 = 250. The other two were made by
  // the `send` calls, whose second argument is the amount.
  test.each([
    ['what was minted', minted, 500],
    ['what is left after two payments', send(1), 250],
    ['the first payment', send(2), 200],
    ['the second payment', send(3), 50],
  ])('its amount is known: %s', async (_, location, amount) => {
    expect(await reader().runs.jig(location)).toMatchObject({ location, app: 'shop', code, amount, label: null })
  })

  test('several questions at the same time read each transaction once', async () => {
    const { rawTx, runs } = reader()
    await Promise.all([1, 2, 3].map((n) => runs.jig(send(n))))
    expect(rawTx.mock.calls.flat().sort()).toEqual([...new Set(rawTx.mock.calls.flat())].sort())
  })

  test('a transaction that could not be read is read the next time, and all that follows from it', async () => {
    const { rawTx, runs } = reader()
    const location = send(1)
    const whole = await runs.jig(location)
    expect(whole).toMatchObject({ code, amount: 250, isPartial: false })
    for (const lost of new Set(rawTx.mock.calls.flat())) {
      const fresh = reader()
      fresh.rawTx.mockImplementation((txid) =>
        txid === lost ? Promise.reject(new Error('busy')) : Promise.resolve(raws.get(txid) ?? ''),
      )
      expect(await fresh.runs.jig(location)).toMatchObject({ isPartial: true })
      // The failed read is remembered as null until the call ends, so other questions about this
      // transaction don't fetch it again.
      expect(fresh.rawTx.mock.calls.filter(([txid]) => txid === lost)).toHaveLength(1)
      fresh.rawTx.mockImplementation(async (txid) => raws.get(txid) ?? '')
      // The second call first drops all answers, including the nulls derived from the lost
      // transaction. Forgetting only the transaction would leave the class or amount unknown.
      expect(await fresh.runs.jig(location)).toEqual(whole)
    }
  })

  test('its amount is unknown after too large a payment, after a merge, or if a transaction is missing', async () => {
    const { runs } = reader()
    // Paying 501 out of 500 would leave -1, which is reported as unknown.
    const overdrawn = publish([minted], { in: 1, out: outs(2), cre: ['a'], exec: [call(0, 'send', 'a', 501)] })
    const merged = publish([minted, send(1)], { in: 2, out: outs(1), del: ['x'], exec: [call(0, 'combine', jig(1))] })
    expect(await runs.amountOf(overdrawn(1))).toBeNull()
    expect(await runs.jig(merged(1))).toMatchObject({ code, amount: null })
    expect(await runs.jig(`${'22'.repeat(32)}_o1`)).toMatchObject({ app: null, code: null, amount: null })
    expect(await runs.jig('nonsense')).toMatchObject({ code: null })
  })

  test('an item has the label it was made with, and an upgraded class its new name', async () => {
    const sword = publish([], {
      in: 0,
      ref: [gold],
      out: outs(1),
      cre: ['a'],
      exec: [{ op: 'NEW', data: [jig(0), [{ name: 'Sword' }]] }],
    })
    const upgrade = publish([gold], {
      in: 1,
      out: outs(1),
      exec: [{ op: 'UPGRADE', data: [jig(0), 'class Silver { }', {}] }],
    })
    const { runs } = reader()
    expect(await runs.jig(sword(1))).toMatchObject({ code, label: 'Sword' })
    expect(await runs.code(upgrade(1))).toMatchObject({ origin: gold, name: 'Silver', fungible: false })
  })

  // The default limit is 60 steps, and reading the transaction that made the item takes one of
  // them. After 59 payments one step is left for it; after 60 there is none.
  test.each([
    [59, gold],
    [60, null],
  ])('if an item was made %i payments ago, its class is %s', async (distance, found) => {
    let location = publish([], {
      in: 0,
      ref: [gold],
      out: outs(1),
      cre: ['a'],
      exec: [{ op: 'NEW', data: [jig(0), [distance]] }],
    })(1)
    for (let i = 0; i < distance; i++) location = publish([location], { in: 1, out: outs(1), exec: [] })(1)
    expect(await reader().runs.classOf(location)).toBe(found)
  })

  test('a transaction that refers to itself does not keep the search from ending', async () => {
    // The call's target leads back to this same transaction, so `classOf` repeats its question
    // with one step fewer each time. The step count is part of the key for remembered answers;
    // without it, the question would wait for its own unfinished answer forever.
    const circle = publish([], { in: 0, out: outs(1), cre: ['a'], exec: [call(0, 'twist')] })
    expect(await reader().runs.jig(circle(1))).toMatchObject({ code: null, amount: null })
  })
})
