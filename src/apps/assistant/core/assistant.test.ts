/*
 * Runs the assistant against a network opened inside the test process and a fake wallet, and
 * checks answers, payments, privacy and storage. Before each test a fresh asker, wallet and
 * assistant are made, while the network, its ledger and the desk object are shared and have to be
 * reset or compared before and after. A test usually sets up the desk's reply and debts, calls
 * `ask`, and then looks at three places: the last turn in the assistant's state, the calls that
 * the wallet received, and the texts that the desk heard.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { openNetwork } from '../../../../network/open.ts'
import type { Reply } from '../../../../network/services/reader/apps/assistant/brain.ts'
import { AssistantDesk } from '../../../../network/services/reader/apps/assistant/desk.ts'
import { HOUSE_ADDRESS } from '../../../../network/services/reader/house.ts'
import { type FacadeAnswers, type FakeFacade, fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { Assistant } from './assistant.ts'
import { restoreAnswer } from './details/stand-ins.ts'
import { nameOf, payingText, selectedConvo } from './state.ts'

/**
 * One network serves all tests, so its ledger keeps growing. Tests must compare counts on it with
 * an earlier count, not with zero.
 */
const network = await openNetwork()
setHosts(network.hosts)
afterAll(() => network.close())

const desk = network.apps.assistant
const known = person('somebody with a number')
// The number belongs to somebody other than the asker. A later test uses it to see that a number
// found through a private address is kept private too.
network.numbers.set(known.address, [51_234])
let asker = person('nobody')
let facade: FakeFacade
let assistant: Assistant
let close = () => {}
let people = 0

/**
 * A sealed text is the owner's address, a space and the plain text, so tests can search the
 * storage for readable words. Opening cuts off `address.length + 1` characters, which are the
 * address and the space. A box with another address in front gives a failure, as it would after a
 * switch of identity.
 */
const seals = ({ address }: { address: string }) => ({
  oramelSeal: (text: string) => `${address} ${text}`,
  oramelOpen: (box: string) =>
    box.startsWith(address) ? box.slice(address.length + 1) : new Failure('damaged', 'That is sealed for another.'),
})

// The storage is cleared before the assistant is made, or the new one could load what an earlier
// test saved.
beforeEach(async () => {
  localStorage.clear()
  // The fields of a new desk are copied onto the old object, because the network and `desk` must
  // go on sharing the same one. The infinite speed lets answers arrive without pauses; tests that
  // interrupt an answer set 50 words per second instead.
  Object.assign(desk, new AssistantDesk(), { wordsPerSecond: Number.POSITIVE_INFINITY })
  desk.heard.length = 0
  desk.searched.length = 0
  // A new address for every test keeps tabs and unreported payments apart, since both are kept by
  // address. The set of accepted reports in tab.ts lives as long as its module, but it is only
  // compared with an earlier size or searched for a txid.
  asker = person(`asker ${people++}`)
  // Puts a raw transaction on the ledger. `tellAgain` needs this when it sends a payment out once
  // more.
  const radioBroadcast = (raw: string) => network.main.accept(raw).txid
  facade = fakeFacade({ wallet: { ...walletOf(network, asker), ...seals(asker), radioBroadcast } })
  assistant = new Assistant()
  close = assistant.open()
  await vi.waitUntil(() => assistant.getState().isReady && assistant.getState().live)
})
// Faults belong to the shared network and would otherwise break the tests that follow.
afterEach(() => {
  network.fault('reader', null)
  network.fault('fallback-reader', null)
  close()
})

const lastTurn = () => selectedConvo(assistant.getState())?.said.at(-1)
/**
 * A question that fails does not reject here: the error is found in `err` of the returned turn.
 */
const ask = async (question: string) => {
  await assistant.ask(question)
  return lastTurn()
}
/** The satoshis that the wallet was asked to pay for answers, also if that failed. The oldest payment comes first. */
const payments = () =>
  facade
    .argsOf('wallet.payScripts')
    .map(([outputs]) => (outputs as { satoshis: number }[]).map(({ satoshis }) => satoshis))
/**
 * Counts outputs that pay the house, not transactions or satoshis. A bill with two entries for the
 * house would add 2. Scripts are compared as hex because two byte arrays with the same content are
 * not equal under `===`.
 */
const onLedger = () => {
  const lock = toHex(network.main.lockOf(HOUSE_ADDRESS))
  return [...network.main.transactions()].flatMap((tx) => tx.outputs.filter(({ script }) => toHex(script) === lock))
    .length
}
/** Signatures, keys and times can contain any few digits by chance, so they are left out. */
const CHANCE = ['sig', 'pub', 't', 'token']
/** Everything that the node received with the user's questions. */
const told = () =>
  desk.heard
    .map((text) => JSON.stringify(JSON.parse(text), (key, value) => (CHANCE.includes(key) ? undefined : value)))
    .join()
/** Switches the wallet to another identity. */
const bring = async (own: typeof asker) => {
  // The wallet has to be replaced before the event is announced, since the event is what makes the
  // assistant look at the signer again.
  facade.set({ wallet: { ...walletOf(network, own), ...seals(own) } })
  announce('quenrix:signer')
  await vi.waitUntil(() => assistant.getState().isReady)
}
/**
 * Call this before asking, and while `asker` is still the identity that should owe. Without free
 * answers every question costs something, and with a limit of 1 even a tab of 1 satoshi brings a
 * bill.
 */
const owe = (sats: number) => {
  desk.freePerDay = 0
  desk.account(asker.address).tab = sats
  desk.tabMax = 1
}

test('a question that needs two tools is answered, and the open tab is paid once', async () => {
  owe(50_000)
  const before = onLedger()
  const script: Reply[] = [
    { text: 'First the sum.', use: { name: 'math', input: '840 usd in bsv' } },
    { text: 'Then who it is.', use: { name: 'chain', input: '#4711' } },
    { text: 'Nobody pays 33.6 BSV.' },
  ]
  // The number of finished steps selects the reply: 0 gives the sum, 1 the lookup, and 2 the
  // closing text, which uses no tool and so ends the answer.
  desk.reply = (_, steps) => script[steps.length] ?? { text: '' }
  expect(await ask('Who pays me 840 usd?')).toEqual({
    q: 'Who pays me 840 usd?',
    pages: [],
    cost: 24_000,
    paid: 50_000,
    a: [
      'First the sum.\n\n```use\nmath: 840 usd in bsv\n```',
      'Then who it is.\n\n```use\nchain: #4711\n```',
      'Nobody pays 33.6 BSV.',
    ].join('\n\n'),
    tools: [
      { name: 'math', input: '840 usd in bsv', found: '840 usd = 33.6 BSV (at $25.00 a BSV)' },
      { name: 'chain', input: '#4711', found: 'Nobody holds #4711.' },
    ],
  })
  // One call to the wallet with one output of 50,000, and one new output on the ledger: the bill
  // was neither split nor paid twice.
  expect([payments(), onLedger() - before]).toEqual([[[50_000]], 1])
  // The fourth request is the one for the third reply, because the request that was answered with
  // a bill was heard as well. It must carry both earlier steps.
  const [, , , last = ''] = desk.heard
  expect(JSON.parse(last).more.steps).toMatchObject([{ said: 'First the sum.\n\n' }, { result: 'Nobody holds #4711.' }])
})

test('a fourth tool is not run', async () => {
  desk.reply = () => ({ text: 'Once more.', use: { name: 'math', input: '1 + 1' } })
  expect((await ask('Count'))?.tools).toHaveLength(3)
  // The first request and one after each of the three tool results make four. The fourth reply
  // asks for a tool again, and that is where it ends.
  expect(desk.heard).toHaveLength(4)
})

describe('money', () => {
  test('a payment whose report was lost is reported before anything else, and never made again', async () => {
    owe(50_000)
    // Only the reports are lost, so the payment itself goes through. Both hosts need the fault, or
    // the report could arrive by way of the other one.
    for (const host of ['reader', 'fallback-reader']) network.fault(host, { drop: true, only: '/oramel/paid' })
    expect((await ask('Hello?'))?.err).toBeTruthy()
    for (const host of ['reader', 'fallback-reader']) network.fault(host, null)
    // The app was closed in between.
    close()
    assistant = new Assistant()
    close = assistant.open()
    await vi.waitUntil(() => assistant.getState().isReady && assistant.getState().live)
    // The reader still counts the 50,000 as owed and sends the bill again. `settleTab` first
    // reports the stored payment, which makes `told.size` differ from `reportsThen`, so it returns
    // null and the bill is not paid a second time.
    expect(await ask('Hello again?')).toMatchObject({ cost: 24_000 })
    expect(payments()).toEqual([[50_000]])
  })

  test('a payment whose report the reader refuses is reported again, and not made again', async () => {
    owe(50_000)
    // `taken` throws on this status before it drops the payment from the store, so the next
    // question can report it again. The text in `error` is what the user gets to see.
    const refuse = { status: 503, text: '{"error":"The books are closed."}' }
    for (const host of ['reader', 'fallback-reader']) network.fault(host, { refuse, only: '/oramel/paid' })
    expect((await ask('Hello?'))?.err).toBe('The books are closed.')
    for (const host of ['reader', 'fallback-reader']) network.fault(host, null)
    expect(await ask('Hello again?')).toMatchObject({ cost: 24_000 })
    expect(payments()).toEqual([[50_000]])
  })

  test('a payment is reported by the identity that made it, even if the user has switched to another one', async () => {
    owe(50_000)
    const payer = asker
    // The payer's own function is taken out before the switch, so the money still comes from the
    // first identity although the wallet has changed by then.
    const { payScripts } = walletOf(network, payer)
    // An answer of the fake wallet may also be a plain value or a failure. This check narrows the
    // type so that it can be called below.
    if (typeof payScripts !== 'function') throw new Error('The wallet pays with a function.')
    facade.set({
      wallet: {
        payScripts: async (outputs) => {
          // The switch comes after `payTab` has put the payer's address into the order, and before
          // the payment is reported. The report must therefore be signed for the `id` of the
          // payment, not for whoever is active now.
          await bring(person('the second identity'))
          return payScripts(outputs) as never
        },
      },
    })
    await ask('Hello?')
    await bring(payer)
    expect(await ask('Hello again?')).toMatchObject({ cost: 24_000 })
    expect(payments()).toEqual([[50_000]])
  })

  test('a payment that may have gone out is sent again unchanged; one that never left is replaced by a new one', async () => {
    owe(50_000)
    const { payScripts } = walletOf(network, asker)
    if (typeof payScripts !== 'function') throw new Error('The wallet pays with a function.')
    let kept = { txid: '', rawTx: '' }
    // Imitates a payment that was signed but got no clear result. The code of the failure decides
    // whether the payment is kept for a later report or forgotten.
    const failing = (code: 'outcome-unknown' | 'busy') =>
      facade.set({
        wallet: {
          payScripts: async (outputs, options) => {
            kept = (await payScripts(outputs)) as typeof kept
            // Taken off the ledger again, so that it is there at the end only if the assistant has
            // sent it out once more.
            network.main.drop(kept.txid)
            // This has to happen before the throw: `payTab` gets the raw transaction from this
            // call, and without it `tellAgain` has nothing to broadcast.
            options?.onSigned?.(kept)
            throw new Failure(code, 'No answer from the network.')
          },
        },
      })
    failing('busy')
    expect((await ask('One'))?.err).toBe('No answer from the network.')
    // After "busy" nothing is kept, so the next question makes a new payment. After
    // "outcome-unknown" the payment stays in this list.
    expect(localStorage.getItem('quenrix.paid.answers.v1')).toBe('[]')
    failing('outcome-unknown')
    expect((await ask('Two'))?.err).toBe('No answer from the network.')
    facade.set({ wallet: { payScripts } })
    expect(await ask('Three')).toMatchObject({ cost: 24_000 })
    // The calls are those of "One" and "Two". The third question makes none: it broadcasts the
    // payment of "Two" and reports it, which the next line confirms on the ledger.
    expect(payments()).toHaveLength(2)
    expect(network.main.tx(kept.txid)).not.toBeNull()
  })

  test('fractions of a satoshi, and amounts that make no sense, are not paid', async () => {
    owe(1)
    // 1.9 is rounded down to 1 and 20 stays. The text, the negative number, the value that is not
    // a number and 0.5 do not fit `Due` and are left out, without spoiling the rest of the bill.
    const asked = [1.9, '90000000', -5, Number.NaN, 0.5, 20]
    vi.spyOn(desk, 'payTo').mockReturnValue(asked.map((sats) => ({ address: HOUSE_ADDRESS, sats: sats as number })))
    await ask('Hello?')
    expect(payments()).toEqual([[1, 20]])
  })

  // The limit itself is still paid, because `payTab` compares with `>`. One satoshi more throws
  // before the wallet is called, hence 0 payments.
  test.each([
    [250_000, undefined, 1],
    [250_001, 'Oramel was asked to pay more than it should owe; it did not.', 0],
  ])('a tab is paid only if it is at most 250,000 satoshis: %i', async (sats, err, paid) => {
    owe(sats)
    expect((await ask('Hello?'))?.err).toBe(err)
    expect(payments()).toHaveLength(paid)
  })

  test('a question costs one payment at most, however often the reader asks, and the user sees what was paid', async () => {
    owe(1)
    desk.asksAtEnd = true
    // The bill stays at 250,000 whatever has been paid, so the reader goes on asking. Each single
    // bill is within the limit, which means that only a limit per question can stop a second
    // payment.
    vi.spyOn(desk, 'payTo').mockReturnValue([{ address: HOUSE_ADDRESS, sats: 250_000 }])
    desk.reply = () => ({ text: 'Once more.', use: { name: 'math', input: '1 + 1' } })
    expect(await ask('Hello?')).toMatchObject({ paid: 250_000 })
    expect(payments()).toEqual([[250_000]])
  })

  test('if the wallet has too little money, the user is told how much is owed; other errors are shown unchanged', async () => {
    owe(96_000)
    // `unpaidError` replaces the message for this code with the sum of the bill. For "locked"
    // below, the wallet's own message is kept, since more money would not help.
    facade.set({ wallet: { payScripts: new Failure('short-of-coins', 'Not enough.') } })
    expect((await ask('Hello?'))?.err).toBe(
      "Oramel's answers so far come to 96,000 sats: add a little BSV to this wallet to keep asking.",
    )
    facade.set({ wallet: { payScripts: new Failure('locked', 'Unlock the wallet first.') } })
    expect((await ask('Hello?'))?.err).toBe('Unlock the wallet first.')
  })

  test('a tab that the reader asks for at the end of an answer is paid, and the answer is shown', async () => {
    owe(50_000)
    desk.asksAtEnd = true
    expect(await ask('Hello?')).toMatchObject({ cost: 24_000, a: expect.stringContaining('shed') })
    // The bill comes after the answer, so it holds the old tab and the new cost: 50,000 + 24,000 =
    // 74,000.
    expect(payments()).toEqual([[74_000]])
  })
})

test('nothing private reaches the node or the search, not even a part of it', async () => {
  // Every secret needs at least eight characters. The check at the end looks for pieces of eight,
  // and a shorter secret would yield no piece and pass unnoticed.
  const secrets = [
    ...[
      'bob.tanner@mail.example',
      '(628) 867-5309',
      '+44 20 7946 0958',
      '14 Quay Lane, Apt 3',
      '@bobtanner',
      '$bobs_shed',
    ],
    ...['Juno Halloran', 'Falmouth', '1BoatSLRHtKNngkdXEeobR76b53LETtpyT', 'https://bob.example/Private'],
  ]
  network.numbers.set(asker.address, [84_512])
  // The name and the town are given as private words, one to a line, as no pattern would recognise
  // them. The note repeats all the secrets, so it is tested as another way out.
  assistant.changeProfile({ words: 'Juno Halloran\nFalmouth', note: `I am ${secrets.join(', ')}` })
  desk.freePerDay = 100
  const text = secrets.map((secret) => `${'Tell me. '.repeat(3)}${secret}.`).join(' ')
  // Texts are cut to fixed lengths. Each round moves the secrets a little further, so that the cuts go through all of
  // them.
  for (let shift = 0; shift < 12; shift++) {
    // Starts a new conversation, so that the count of hidden texts covers this round alone.
    assistant.select(null)
    // Sends the end of the question through three different tools, then returns a long text made
    // of it. Secrets thus get a chance to leak through tool inputs, results and earlier steps, not
    // just through the question.
    desk.reply = (question, steps) =>
      steps.length < 3
        ? { text: question, use: { name: ['dravo', 'chain', 'math'][steps.length] ?? '', input: question.slice(-400) } }
        : { text: question.repeat(8) }
    // The padding grows from 0 to 209 characters in steps of 19.
    const turn = await ask(`${'x'.repeat(shift * 19)} ${text}`)
    expect(turn?.hidden).toBe(secrets.length)
    expect(turn?.err).toBeUndefined()
  }
  // Both sides are compared in lower case, so a leak with changed capitals is found as well.
  const heard = [...desk.heard, ...desk.searched].join('\n').toLowerCase()
  // Not even eight characters in a row of any secret may have been sent.
  const parts = secrets.flatMap((secret) =>
    [...secret.toLowerCase()]
      .map((_, at) => secret.toLowerCase().slice(at, at + 8))
      .filter((part) => part.length === 8),
  )
  expect(parts.filter((part) => part !== 'https://' && heard.includes(part))).toEqual([])
  // One search in each of the 12 rounds. Without this, the check above could pass merely because
  // nothing had been searched.
  expect(desk.searched).toHaveLength(12)
})

test("the user's own number stays private, even if it could not be looked up at first", async () => {
  close()
  // Modules keep state between tests. Loading them afresh makes sure that no number looked up
  // earlier is remembered; the hosts must then be set again, in the new copy of that module.
  vi.resetModules()
  const anew = await import('./assistant.ts')
  ;(await import('#common/hosts.ts')).setHosts(network.hosts)
  // Only the lookup of holders fails, so the assistant becomes ready without knowing the asker's
  // number.
  for (const host of ['reader', 'fallback-reader']) network.fault(host, { drop: true, only: '/api/holders' })
  network.numbers.set(asker.address, [73_125])
  assistant = new anew.Assistant()
  close = assistant.open()
  await vi.waitUntil(() => assistant.getState().isReady && assistant.getState().live)
  desk.freePerDay = 100
  await ask('What becomes of #73125?')
  for (const host of ['reader', 'fallback-reader']) network.fault(host, null)
  await ask('And of user 73125?')
  // Shows that the second question did arrive. Otherwise the next line would also hold if nothing
  // had been sent.
  expect(told()).toContain('And of')
  expect(told()).not.toContain('73125')
})

test('a tool looks up the real address, but the node is only told the stand-in for it', async () => {
  const address = person('somebody known').address
  desk.reply = (question, steps) =>
    steps.length === 0
      ? { text: 'Looking.', use: { name: 'chain', input: question } }
      : { text: steps[0]?.result ?? '' }
  const turn = await ask(address)
  expect(turn?.tools?.[0]?.found).toContain(`Address ${turn?.sent} holds 0 sats`)
  expect(desk.heard.join()).not.toContain(address)
})

test('results that come from private numbers and addresses are shown to the user, and never sent to the node', async () => {
  desk.freePerDay = 100
  assistant.changeProfile({ words: '84000' })
  // With 84000 these give 7,000, 0 and the root of -1, which fails. All three depend on the
  // private number, so none of the outcomes may be sent.
  const inputs = ['QUESTION / 12', 'QUESTION mod 10', 'sqrt(QUESTION - 84001)']
  desk.reply = (question, steps) => {
    const input = inputs[steps.length]?.replace('QUESTION', question)
    return input ? { text: 'So:', use: { name: 'math', input } } : { text: `That is ${steps[0]?.result}.` }
  }
  const sum = await ask('84000')
  const { swaps = [] } = selectedConvo(assistant.getState()) ?? {}
  expect(restoreAnswer(sum?.a ?? '', swaps)).toContain('That is 84000 / 12 = 7,000.')
  const steps = JSON.parse(desk.heard.at(-1) ?? '').more.steps as { result: string }[]
  // Sums that failed must look like those that worked, because even a failure gives something away.
  expect(steps.map(({ result }) => result.replaceAll(sum?.sent ?? '', 'X').replace(/ = \p{L}+$/u, ' = Y'))).toEqual([
    'X / 12 = Y',
    'X mod 10 = Y',
    'sqrt(X - 84001) = Y',
  ])
  await ask('And a year?')
  expect(told()).not.toMatch(/7,000|84000/)

  desk.reply = (question, steps) =>
    steps.length === 0 ? { text: '', use: { name: 'chain', input: question } } : { text: steps[0]?.result ?? '' }
  const who = await ask(known.address)
  const { swaps: more = [] } = selectedConvo(assistant.getState()) ?? {}
  expect(restoreAnswer(who?.a ?? '', more)).toContain("On Quenrix it is #51234's")
  expect(told()).not.toContain('51234')
})

describe('trouble on the way', () => {
  test.each<[string, Partial<Reply>, string]>([
    ['a stream without its last line', { ending: 'cut' }, 'The answer stopped partway; try again.'],
    ['an error in the middle', { ending: { error: 'The node fell asleep.' } }, 'The node fell asleep.'],
  ])('after %s, the text that had arrived is kept, and the question can be asked again', async (_, reply, err) => {
    desk.reply = () => ({ text: 'So far so good', ...reply })
    // No `cost` is expected, because an answer that broke off did not get as far as its closing
    // line.
    expect(await ask('Hello?')).toEqual({ q: 'Hello?', a: 'So far so good', pages: [], err })
    desk.reply = () => ({ text: 'Here I am.' })
    await assistant.askAgain()
    expect(selectedConvo(assistant.getState())?.said).toMatchObject([{ q: 'Hello?', a: 'Here I am.' }])
    // The failed try is replaced, not kept as history: the new request holds the question once and
    // nothing else.
    expect(JSON.parse(desk.heard.at(-1) ?? '').messages).toHaveLength(1)
  })

  test('an answer that the user stops is marked as stopped, not as failed', async () => {
    // Slow enough that the answer is still running when it is stopped.
    desk.wordsPerSecond = 50
    const asked = assistant.ask('Hello?')
    await vi.waitUntil(() => lastTurn()?.a)
    expect(assistant.getState().answering).toBeTruthy()
    // Forgetting a conversation that is being answered must have no effect. If it were removed,
    // `lastTurn` would find nothing below.
    assistant.forget(assistant.getState().selected ?? '')
    assistant.stop()
    await asked
    expect(lastTurn()).toMatchObject({ stopped: true })
    expect(lastTurn()?.err).toBeUndefined()
  })

  test('the user is told if the network cannot be reached, or if the wallet is locked', async () => {
    for (const host of ['reader', 'fallback-reader']) network.fault(host, { drop: true })
    expect((await ask('Hello?'))?.err).toBe('Oramel could not be reached; check the connection and try again.')
    // The network is still cut off here, yet the message is about the wallet: the request has to
    // be signed before it can be sent.
    facade.set({ wallet: { signRecord: new Failure('locked', 'No.') } })
    expect((await ask('Hello?'))?.err).toBe('Unlock the wallet to ask Oramel.')
  })
})

test('each identity has its own conversations, and neither overwrites those of the other', async () => {
  await ask('A question of the first')
  // Saving may finish after the answer does. Switching earlier could lose the conversation that
  // this test looks for at the end.
  await vi.waitUntil(() => localStorage.getItem(`quenrix.oramel.chats.${asker.address}`))
  const second = person('the second identity')
  const first = asker
  await bring(second)
  expect(assistant.getState().convos).toEqual([])
  await ask('A question of the second')
  await bring(first)
  expect(assistant.getState().convos.map(({ title }) => title)).toEqual(['A question of the first'])
})

test('if the wallet locks in the middle of an answer, the text that had arrived is kept', async () => {
  await ask('Before')
  const first = { ...walletOf(network, asker), ...seals(asker) }
  const again = async (wallet: FacadeAnswers['wallet']) => {
    facade.set({ wallet })
    announce('quenrix:signer')
    await vi.waitUntil(() => assistant.getState().isReady)
  }
  const stored = () => localStorage.getItem(`quenrix.oramel.chats.${asker.address}`) ?? ''
  // Only intervals are faked, so that time for them can be moved on by hand while the answer keeps
  // streaming.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  // 500 words at 50 per second take about ten seconds, so the wallet locks well before the end.
  Object.assign(desk, { wordsPerSecond: 50, reply: () => ({ text: 'Harbours '.repeat(500) }) })
  const asked = assistant.ask('What came of it?')
  await vi.waitUntil(() => stored().includes('What came of it?'))
  await vi.waitUntil(() => lastTurn()?.a)
  // Makes the repeated saving run now. The text is read in the next statement with no `await`
  // between, so it is the text as it stood at that moment.
  vi.advanceTimersByTime(10_000)
  const { a = '' } = lastTurn() ?? {}
  vi.useRealTimers()
  await vi.waitUntil(() => stored().includes(a))
  const locked = new Failure('locked', 'unlock first')
  // With sealing locked too, nothing more can be saved. What appears after unlocking must come
  // from the save above.
  await again({ identityAddress: locked, signRecord: locked, oramelSeal: locked })
  await asked
  await again(first)
  const { said } = selectedConvo(assistant.getState()) ?? {}
  expect(said).toMatchObject([{ q: 'Before' }, { q: 'What came of it?', a, stopped: true }])
})

test('conversations are still there when the window is opened again, the newest first', async () => {
  await ask('Draw a lighthouse')
  const { selected } = assistant.getState()
  // `at` is the place of the turn within its conversation, so the first question gives 0.
  expect(assistant.getState().drawing).toEqual({ convo: selected, at: 0 })
  assistant.select(null)
  await ask('And now?')
  close()
  expect(assistant.getState().convos).toEqual([])
  close = assistant.open()
  // Opening loads the conversations in the background. Until that is done, questions and changes
  // to the profile are ignored, so they cannot overwrite what is stored.
  await assistant.ask('Too early')
  assistant.changeProfile({ note: 'Too early' })
  await vi.waitUntil(() => assistant.getState().isReady)
  expect(assistant.getState().convos.map(({ title }) => title)).toEqual(['And now?', 'Draw a lighthouse'])
  expect(assistant.getState().profile.note).toBe('')
  assistant.forget(assistant.getState().selected ?? '')
  // When the selected conversation is forgotten, the one that remains is selected.
  expect(selectedConvo(assistant.getState())?.title).toBe('Draw a lighthouse')
})

test('the screen says who answers, and what an answer costs', async () => {
  const state = { ...assistant.getState(), personas: [{ id: 'harbour', name: 'The harbour master' }] }
  expect(nameOf({ ...state, persona: 'harbour', selected: null })).toBe('The harbour master')
  // `founder` comes before the free answers, 1 and 2 check singular and plural, and null means
  // that the number left is not known, so the daily allowance is named instead.
  const texts = [{ founder: 1 }, { free: 1 }, { free: 2 }, { free: 0 }, { free: null }].map((change) =>
    payingText({ ...state, ...change }),
  )
  expect(texts).toEqual([
    'Free for you, as #1.',
    '1 free answer left today, then paid from this wallet.',
    '2 free answers left today, then paid from this wallet.',
    'Each answer is paid from this wallet.',
    '3 free answers a day, then paid from this wallet.',
  ])
})
