// The Wi-Fi of a hotel answers every request with its login page, and a broken service answers with an empty record or
// list, all with the status 200. The app must not take that for a yes, nobody may pay twice, and what the wallet holds
// must stay.
import '../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { messageOf } from '#common/errors.ts'
import type { Quenrix } from '#common/types/facade.ts'
import { inscribe, makeToken } from '../../network/assets.ts'
import type { Network } from '../../network/open.ts'
import { firstApp } from '../../test/killable-app.ts'
import { KINDS } from './wishes/kinds.testing.ts'
import { purseOf } from './wishes/purse.testing.ts'
import { settle, type Town } from './wishes/town.testing.ts'

const ANSWERS = ['<!doctype html><title>Log in</title>', '{}', '[]']

let network: Network
let app: Quenrix
let town: Town
let purse: ReturnType<typeof purseOf>

/** This must be in place before anything else is loaded, because libraries keep the `fetch` that they find. */
const services = vi.hoisted(() => {
  const state = {
    /** What all services answer; null while they tell the truth. */
    nonsense: null as string | null,
    /** Whether the nonsense only begins once a payment was handed to one of the services. */
    isAfterPayment: false,
  }
  const isPayment = (url: string) => /\/(?:tx|txs|raw|relay|transfer)$/.test(new URL(url).pathname)
  const overTheNetwork = globalThis.fetch
  globalThis.fetch = async (asked, init) => {
    const url = asked instanceof Request ? asked.url : String(asked)
    if (state.nonsense === null || !url.startsWith('http')) return overTheNetwork(asked, init)
    if (!state.isAfterPayment) return new Response(state.nonsense)
    state.isAfterPayment = !isPayment(url)
    return overTheNetwork(asked, init)
  }
  return state
})

beforeAll(async () => {
  ;({ network, app } = await firstApp())
  const me = await app.wallet.identityAddress()
  town = { network, me }
  settle(town)
  purse = purseOf(town)
  for (let coins = 0; coins < 50; coins++) network.main.pay(me.address, 100_000_000)
  inscribe(network.main, me.address, { body: 'a piece' })
  makeToken(network.main, me.address, { sym: 'GOLD', amt: 100 })
  network.main.mine()
  await app.wallet.refresh()
  const { usePhone: putPhone } = await import('#phone/phone.ts')
  putPhone({ dialogs: { confirm: async () => true, ask: async () => null, tell: async () => {} } })
  // The app waits less while the services answer nonsense. When they tell the truth, they get all their time.
  const wait = globalThis.setTimeout
  const isDown = () => services.nonsense !== null && !services.isAfterPayment
  vi.stubGlobal('setTimeout', (task: () => void, ms = 0, ...rest: []) => wait(task, isDown() ? ms / 20 : ms, ...rest))
})
afterAll(async () => {
  vi.unstubAllGlobals()
  await app.vault.lock()
  await network.close()
})

test.each(['<!doctype html><title>Log in</title>', '{}'])(
  'the wallet keeps its money, pieces and tokens when all services answer %s',
  async (answer) => {
    const held = async () => {
      const { totalSatoshis, ordinals, tokens, refreshWarning } = await app.wallet.refresh(undefined, { pressed: true })
      return { totalSatoshis, pieces: ordinals.length, tokens: tokens.map(({ amount }) => amount), refreshWarning }
    }
    const before = await held()
    expect(before).toMatchObject({ pieces: 1, tokens: ['100'], refreshWarning: null })
    services.nonsense = answer
    const { refreshWarning, ...rest } = await held().finally(() => {
      services.nonsense = null
    })
    expect(rest).toEqual({ totalSatoshis: before.totalSatoshis, pieces: 1, tokens: ['100'] })
    expect(refreshWarning).toContain('Showing what was last seen')
  },
)

let wishes = 0
/**
 * Two kinds are left out, because they wait too long whatever the answer: ten minutes for a minted piece, and 40
 * seconds for MNEE.
 */
const names = Object.keys(KINDS).filter((name) => !['mints', 'sends MNEE'].includes(name))
test.each(names)('a user who %s is told no false success, and pays at most once', async (name) => {
  for (const answer of ANSWERS)
    for (const after of [false, true]) {
      const wish = await KINDS[name]?.(town, ++wishes)
      if (!wish) throw new Error(`Nobody ${name}.`)
      await wish.open?.()
      const had = await wish.came()
      const start = [...network.main.transactions()].length
      const where = `${answer} ${after ? 'after' : 'before'} the payment`
      services.isAfterPayment = after
      services.nonsense = answer
      const said = await wish.press().then(() => 'Done.', messageOf)
      services.nonsense = null
      const spent = async () => (wish.paid ? wish.paid() : purse.spentSince(start))
      const isPaid = /^(?:Done\.|It is paid)/.test(said)
      if (isPaid) expect(await spent(), where).toBeGreaterThan(0)
      else await wish.press().catch(() => {})
      await wish.open?.()
      await wish.later?.()
      expect(await spent(), where).toBeLessThanOrEqual(wish.cost())
      const came = (await wish.came()) - had
      expect(came, where).toBeLessThanOrEqual(1)
      if (isPaid) expect(came, where).toBe(1)
    }
})
