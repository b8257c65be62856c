/*
 * Runs the wallet's history against a simulated network in which the tests pay, mine, replace
 * blocks and make servers fail. A typical test puts payments on `network.main`, lets the wallet
 * read them with `refresh`, and checks the lines that `activityPage` returns; with `settle: true`
 * the page waits for what it would otherwise leave for later. A restart is played by building a
 * new `MasterWallet` from a clone of the exported contents. Requests are watched or changed
 * through `useRequest`, which returns a function that must be called to undo it. The last two
 * tests check the sorting and paging helpers directly, with small hand-made lists.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { type Hosts, hosts, setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { makeToken } from '../../../network/assets.ts'
import { openNetwork } from '../../../network/open.ts'
import { hold, phraseWallet } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'
import { clickOutput } from '../payments/many/click-record.ts'
import type { RecordRow } from '../records.ts'
import { frontierOf, heightOfRecord, mergeActivityCandidates, placeAfter } from './candidates.ts'

let network: Awaited<ReturnType<typeof openNetwork>>
let before: Hosts
beforeEach(async () => {
  // The spread keeps the old values even if `setHosts` writes into the `hosts` object itself. It
  // has to run before the hosts are switched, or there would be nothing to go back to.
  before = { ...hosts }
  network = await openNetwork()
  setHosts(network.hosts)
})
afterEach(async () => {
  // Some tests never switch the fake clock off, and one that fails halfway can't. Without this
  // line, the next test would begin with timers that stand still.
  vi.useRealTimers()
  setHosts(before)
  await network.close()
})

/**
 * Does not belong to the wallet under test, so money sent here counts as having left it. Lines
 * shorten it to its first and last characters.
 */
const FRIEND = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'

/**
 * Each amount gets a block of its own, so later amounts are newer and the order of the history is
 * certain. The wallet has not read the payments when this returns: a test that wants to spend them
 * must call `refresh` first. An empty list gives an unused wallet and its receiving address.
 */
async function walletWith(payments: readonly number[]): Promise<{ wallet: MasterWallet; address: string }> {
  const { wallet } = await phraseWallet()
  const { address } = await wallet.receiveAddress()
  for (const satoshis of payments) {
    network.main.pay(address, satoshis)
    network.main.mine()
  }
  return { wallet, address }
}

test('the history says in words what came and went, newest first, with its time', async () => {
  const { wallet } = await walletWith([300_000, 200_000])
  await wallet.refresh()
  const { txid } = await wallet.send({ to: FRIEND, satoshis: 50_000 })

  // The payment is in no block yet. Such a transaction sorts above all mined ones, and its height
  // is given as null.
  const waiting = await wallet.activityPage(null)
  expect(waiting.entries[0]).toMatchObject({
    txid,
    what: 'Sent',
    detail: 'to 1BoatSLR…ETtpyT',
    height: null,
    kind: 'sent',
  })
  // The wallet knows of the payment from sending it, and the explorer may list it as well. Both
  // must end up in one line.
  expect(waiting.entries.filter((entry) => entry.txid === txid)).toHaveLength(1)

  network.main.mine()
  const { entries, more } = await wallet.activityPage(null, { settle: true })
  expect(entries.map(({ what, sent, received }) => [what, received - sent])).toEqual([
    ['Sent', expect.any(Number)],
    ['Received', 200_000],
    ['Received', 300_000],
  ])
  // The inputs count as sent and the change as received, so the difference is the 50,000 satoshis
  // plus the fee.
  expect(entries[0]?.delta).toBeLessThan(-50_000)
  expect(entries.every(({ time, height }) => time !== null && height !== null)).toBe(true)
  expect(more).toBe(false)
})

test('a token that nobody sent, or that borrows its name, is not told like one that the wallet holds', async () => {
  const { wallet, address } = await walletWith([])
  // The first token is made at an address of the wallet, so the wallet holds it after the refresh.
  // The second one belongs to somebody else, although it exists just as well.
  const own = wallet.identityAddressOf(wallet.sources[0]?.id ?? '') ?? ''
  const gold = makeToken(network.main, own, { sym: 'GOLD', amt: 500 })
  const lantern = makeToken(network.main, FRIEND, { sym: 'LANT', amt: 500 })
  // `token` is spread last, so a call can replace the operation and the amount as well as name the
  // token. The plain output carries 2 satoshis because an output of exactly 1 would be counted as
  // an ordinal.
  const send = (token: Record<string, string>) => {
    const body = utf8(JSON.stringify({ p: 'bsv-20', op: 'transfer', amt: '100', ...token }))
    const script = fromHex(inscriptionScriptHex(address, 'application/bsv-20', body, {}))
    // The plain payment puts the transaction into the address's history.
    network.main.pay([
      { script, satoshis: 1 },
      { script: network.main.lockOf(address), satoshis: 2 },
    ])
  }
  send({ id: gold })
  // This transfer gives both an id and a borrowed name. The id decides: the line says LANT, not
  // USDC. With the name alone, as in the next call, the line has to say USDC and add the doubt.
  send({ id: lantern, tick: 'USDC' })
  send({ tick: 'USDC' })
  send({ id: lantern, op: 'deploy+mint', amt: '900' })
  send({ sym: 'OAK', op: 'deploy+mint' })
  send({ tick: 'pear' })
  network.main.mine()
  await wallet.refresh()
  // The indexer writes the names of older tokens in capitals.
  hold(wallet, { tokens: wallet.tokens.flatMap((held) => [held, { ...held, id: 'PEAR' }]) })
  // All six transactions share one block, and their order there is not the point of this test.
  // Sorting the texts leaves only the wording to compare.
  const { entries } = await wallet.activityPage(null, { settle: true })
  expect(entries.map(({ what, detail }) => (detail ? `${what} · ${detail}` : what)).sort()).toEqual([
    'Got 100 GOLD',
    'Got 100 LANT · not among your tokens now',
    'Got 100 OAK',
    "Got 100 USDC · somebody's own token, not the one you know",
    'Got 100 pear',
    'Got 900 LANT · not among your tokens now',
  ])
})

test('a payment that one wallet has just sent is not in the history of another', async () => {
  const { wallet } = await walletWith([300_000])
  await wallet.refresh()
  const { source } = await wallet.createNativeWallet('Other')
  // The explorer stays behind for longer than the test lasts, so the payment can only come from
  // the wallet's own notes. Those must be shown for the source that paid, and not for the one just
  // created.
  network.fault('explorer', { lag: 60_000 })
  const { txid } = await wallet.send({ to: FRIEND, satoshis: 50_000 })
  const txidsFor = async (ids: string[]) => (await wallet.activityPage(ids)).entries.map((entry) => entry.txid)
  expect(await txidsFor([source.id])).toEqual([])
  expect(await txidsFor([wallet.sources[0]?.id ?? ''])).toContain(txid)
})

test('a record that was just paid for is one line in the history, before and after the explorer knows of it', async () => {
  const { wallet } = await walletWith([300_000])
  await wallet.refresh()
  network.fault('explorer', { lag: 60_000 })
  const deed = await signRecord(signerOf(wallet.identityRootKey()), { p: 'morvik-like', t: 1 })
  const { txid } = await wallet.sendToScripts([{ lockingScript: recordScript('morvik-like', deed), satoshis: 0 }])
  const linesOf = async () => (await wallet.activityPage(null)).entries.filter((entry) => entry.txid === txid)
  const before = await linesOf()
  network.fault('explorer', null)
  network.main.mine()
  // `toMatchObject` compares the lengths of arrays too, so both reads must give exactly one line.
  // The empty object accepts any content: after mining, only the number of lines matters here.
  expect([before, await linesOf()]).toMatchObject([[{ kind: 'sent' }], [{}]])
})

test('a record that another wallet of the user paid for is not shown as paid by the house', async () => {
  const { wallet, id } = await phraseWallet()
  const { source } = await wallet.createNativeWallet('Other')
  network.main.pay((await wallet.receiveAddress(source.id)).address, 300_000)
  network.main.mine()
  await wallet.refresh()
  // Only the second wallet has coins, while the record is signed with the identity of the first.
  // Spending from all wallets lets the second one pay for it.
  wallet.updateSettings({ spendFromAllWallets: true, funnelToNative: false })
  const signer = signerOf(wallet.identityRootKey())
  const record = async (t: number) => recordScript('morvik-like', await signRecord(signer, { p: 'morvik-like', t }))
  // The page is read once before either record exists, so the later reads have to add them to a
  // history that is already known.
  await wallet.activityPage([id], { settle: true })
  const own = await wallet.sendToScripts([{ lockingScript: await record(1), satoshis: 0 }])
  // Signed by the same identity, but paid for by the network. Nothing except the payer tells this
  // record from the one above.
  const sponsored = network.main.pay([{ script: fromHex(await record(2)), satoshis: 0 }])
  network.main.mine()
  await wallet.refresh()
  // The wallet only notes for an hour what it has sent.
  wallet.justSent.clear()
  const houseIn = async (opened: MasterWallet) => {
    const { entries } = await opened.activityPage([id], { settle: true })
    return new Map(entries.map(({ txid, house }) => [txid, house]))
  }
  // Both records appear in the history of the first wallet, and neither was paid by its addresses.
  // The first has no `house` mark because another wallet of the user paid; the second has no such
  // payer and is marked.
  const expected = new Map([
    [own.txid, undefined],
    [sponsored.txid, true],
  ])
  expect(await houseIn(wallet)).toEqual(expected)
  // A wallet opened from the exported contents has to come to the same result as the one that sent
  // the record.
  expect(await houseIn(new MasterWallet(structuredClone(wallet.export())))).toEqual(expected)
})

test('records of one kind that say different things are not merged into one line', async () => {
  const { wallet } = await walletWith([300_000])
  await wallet.refresh()
  const signer = signerOf(wallet.identityRootKey())
  for (const type of ['vivevizu-save', 'vivevizu-nation', 'vivevizu-save', 'vivevizu-save', 'vivevizu-save']) {
    // The records differ only in `type`, which decides the words of the line. Lines are grouped by
    // those words and not by the tag, which is the same for all five.
    const said = await signRecord(signer, { p: 'morvik-assert', type, t: 1 })
    await wallet.sendToScripts([{ lockingScript: recordScript('morvik-assert', said), satoshis: 0 }])
    network.main.mine()
  }
  const { entries } = await wallet.activityPage(null, { settle: true })
  // Newest first, these are the last three saves, the nation and the first save. The nation keeps
  // the saves on its two sides apart, and three equal lines are still listed one by one. The
  // payment that funded the wallet comes last.
  expect(entries.map(({ what }) => what)).toEqual([
    ...['Saved a city', 'Saved a city', 'Saved a city', 'Shaped a nation', 'Saved a city'],
    'Received',
  ])
})

test('each page of the history goes on where the last one ended, even if somebody else reads in between', async () => {
  // The amounts run from 10,000 to 10,044, one to a block, so an amount tells exactly which
  // payment a line stands for.
  const { wallet } = await walletWith(Array.from({ length: 45 }, (_, n) => 10_000 + n))
  const seen: number[] = []
  let cursor: string | null = null
  do {
    const page = await wallet.activityPage(null, { limit: 10, before: cursor, settle: true })
    seen.push(...page.entries.map(({ received }) => received))
    cursor = page.more ? page.cursor : null
    // Somebody else reads the first page between two steps, with another limit. The next page must
    // depend on the cursor alone and not on a place that the wallet remembers. The condition stops
    // this after 30 lines, so the last pages follow each other directly.
    if (seen.length < 30) await wallet.activityPage(null, { limit: 1 })
  } while (cursor)
  // The whole list is compared, so a payment that is repeated, missing or out of order fails the
  // test.
  expect(seen).toEqual(Array.from({ length: 45 }, (_, n) => 10_044 - n))
})

test('the history leaves out no payment, even if more have come since the last read than one answer holds', async () => {
  // A low limit on the explorer's answers lets a few payments overflow one of them; the real limit
  // would need hundreds.
  network.explorerRows.history = 12
  const { wallet, address } = await walletWith([])
  const paid: number[] = []
  const readAll = async () => {
    const seen: number[] = []
    let cursor: string | null = null
    do {
      const page = await wallet.activityPage(null, { limit: 20, before: cursor, settle: true })
      seen.push(...page.entries.map(({ received }) => received))
      cursor = page.more ? page.cursor : null
    } while (cursor)
    return seen
  }
  // The first 10 payments fit into an answer of 12. The next 30 don't, which leaves a gap between
  // the new rows and the known ones. Then 5 new ones overlap with known rows, and the last 30 open
  // a gap again after older pages were read. Every round must end with the complete list.
  for (const count of [10, 30, 5, 30]) {
    for (let n = 0; n < count; n++) {
      // The amount is worked out before the new entry is added: the first payment is 10,000, the
      // second 10,001. Adding at the front keeps `paid` in the order of the history, newest first.
      paid.unshift(10_000 + paid.length)
      network.main.pay(address, paid[0] ?? 0)
      network.main.mine()
    }
    expect(await readAll()).toEqual(paid)
  }
})

test('the history leaves out no record, even if more have come since the last read than one page holds', async () => {
  const { wallet } = await phraseWallet()
  const idOf = (n: number) => n.toString(16).padStart(64, '0')
  let count = 500
  // Plays a reader with the records 0 to `count` - 1, in pages of 200 from the newest down. With
  // 500 records, the pages hold 499 to 300, 299 to 100 and 99 to 0, and `next` is 300, then 100,
  // then null.
  wallet.readerFetch = async (url) => {
    const newest = Number(new URL(url).searchParams.get('before') ?? count)
    const places = Array.from({ length: Math.min(200, newest) }, (_, place) => newest - 1 - place)
    // 70 records share a block, so a page can end in the middle of one. Record 300, the last on
    // the first page of 500, is in the same block as records 280 to 299 on the second.
    const records = places.map((n) => ({ id: idOf(n), txid: idOf(n), height: 100 + Math.floor(n / 70) }))
    return Response.json({ records, next: newest > 200 ? newest - 200 : null })
  }
  const read = (fresh: boolean) => wallet.actReadRecords('key', ['a'], fresh)
  // The loop assigns the outer `count`, which `readerFetch` looks up at each request. Going from
  // 500 to 510 adds fewer records than a page holds, so old and new overlap. Going to 1,100 adds
  // 590, almost three pages, and the newest page no longer touches what is known.
  for (count of [500, 510, 1100]) {
    await read(true)
    await read(false)
    // A second fresh read in the middle of paging must not lose the place from which older pages
    // go on.
    await read(true)
    // The call returns false once there is nothing older, which ends this loop without a body.
    while (await read(false));
    expect(new Set(wallet.actRecs.get('key')?.rows.map(({ id }) => id)).size).toBe(count)
  }
})

test('a payment that was lost when its block was replaced leaves the history', async () => {
  const { wallet, address } = await walletWith([])
  const { txid } = network.main.pay(address, 50_000)
  network.main.mine()
  expect((await wallet.activityPage(null)).entries).toHaveLength(1)
  network.main.reorganise(1, [])
  // The new block is empty, and the payment is also taken out of the waiting transactions, so it
  // exists nowhere. The explorer's list is then complete without it, and a complete list replaces
  // the known rows instead of being added to them.
  network.main.drop(txid)
  expect((await wallet.activityPage(null)).entries).toEqual([])
})

test('the history of an address that the explorer leaves out is not shown as empty', async () => {
  const { wallet, address } = await walletWith([70_000])
  const putBack = useRequest(async (url, init) => {
    const answer = await fetch(url, init)
    if (!url.includes('/addresses/history')) return answer
    const rows: { address: string }[] = await answer.json()
    // The answer is still well-formed and successful; it just lacks the row of one address.
    // Silence about an address must count as a failed read and not as an empty history.
    return Response.json(rows.filter((row) => row.address !== address))
  })
  const { note } = await wallet.activityPage(null)
  putBack()
  expect(note).toContain('The chain could not be read')
})

test('an address that could not be read is tried again, and the page says that something is missing', async () => {
  const { wallet: before } = await phraseWallet()
  const addresses = before.allAddresses()
  for (const address of addresses.slice(0, 3)) network.main.pay(address, 20_000)
  network.main.mine()
  await before.refresh()
  // The copy is taken before the last address is paid, so nothing in it says that this address is
  // in use.
  const wallet = new MasterWallet(structuredClone(before.export()))
  // The wallet does not know yet that this address is in use, so the page first reads those that are.
  const late = addresses.at(-1) ?? ''
  network.main.pay(late, 70_000)
  network.main.mine()
  // Any request that mentions the late address gets an empty list, as if the explorer had skipped
  // it. The others go through, so the three known payments can still be shown.
  const putBack = useRequest((url, init) =>
    String(init?.body).includes(late) ? Promise.resolve(Response.json([])) : fetch(url, init),
  )
  // `finally` puts the requests back even if the page fails, so that the second read reaches the
  // network normally.
  const cut = await wallet.activityPage(null, { settle: true }).finally(putBack)
  expect([cut.entries.length, cut.note]).toEqual([3, expect.stringContaining('Older ones could not be read')])
  const { entries, note } = await wallet.activityPage(null, { settle: true })
  expect([entries.length, note]).toEqual([4, undefined])
})

test('the history shows the old payments of a phrase that is added later', async () => {
  const { wallet } = await phraseWallet()
  for (const address of wallet.allAddresses().slice(0, 3)) network.main.pay(address, 20_000)
  const phrase = `${'zoo '.repeat(11)}wrong`
  const { wallet: elsewhere } = await phraseWallet(phrase)
  const came = network.main.pay(elsewhere.allAddresses().at(-1) ?? '', 70_000)
  await elsewhere.refresh()
  // A sweep sends everything and leaves the old phrase without coins. Its payments can then be
  // found only through the history of its addresses, not through what it holds.
  const went = await elsewhere.send({ to: FRIEND, satoshis: 0, sweep: true })
  network.main.mine()
  await wallet.refresh()
  // The history is read to its end before the phrase is added. A list that already counts as
  // complete must be opened again for the new addresses.
  await wallet.activityPage(null, { settle: true })

  await wallet.addMnemonic(phrase, 'Old')
  await wallet.refresh()
  const { entries } = await wallet.activityPage(null, { settle: true })
  expect(entries.map(({ txid }) => txid)).toEqual(expect.arrayContaining([came.txid, went.txid]))
})

test('payments in one block always have the same order, so that pages neither repeat nor leave out any', async () => {
  const { wallet, address } = await walletWith([])
  const paid: string[] = []
  // Ten payments go into each of three blocks: mining happens after n = 9, 19 and 29. Pages of 7
  // lines don't divide 10 evenly, so pages end inside a block, where the height alone can't say
  // where to go on.
  for (let n = 0; n < 30; n++) {
    paid.push(network.main.pay(address, 10_000 + n).txid)
    if (n % 10 === 9) network.main.mine()
  }
  const seen: string[] = []
  let cursor: string | null = null
  do {
    const page = await wallet.activityPage(null, { limit: 7, before: cursor, settle: true })
    seen.push(...page.entries.map(({ txid }) => txid))
    cursor = page.more ? page.cursor : null
  } while (cursor)
  const blocks = [paid.slice(20), paid.slice(10, 20), paid.slice(0, 10)]
  // The newest block comes first, and inside a block the ids ascend. The cursor relies on this: at
  // its own height, it continues with the first greater id. `sort` changes only the slices, not
  // `paid`.
  expect(seen).toEqual(blocks.flatMap((txids) => txids.sort()))
})

test('the first page of the history asks about addresses that were emptied, but not about unused ones', async () => {
  const { wallet } = await phraseWallet()
  // These 300 keys never receive anything. They make it costly to ask about all addresses, which
  // the check at the end would notice.
  for (let n = 0; n < 300; n++) wallet.rememberDerivedKey([0, 'prize draw'], String(n), 'self')
  // Of the last four addresses, the first becomes `late` and the other three `early`. The early
  // ones are in use before the first read, the late one only after it.
  const [late = '', ...early] = wallet.allAddresses().slice(-4)
  for (const address of early) network.main.pay(address, 50_000)
  await wallet.refresh()
  await wallet.activityPage(null, { settle: true })

  const came = network.main.pay(late, 50_000)
  await wallet.refresh()
  const otherPhone = new MasterWallet(structuredClone(wallet.export()))
  // Another device with the same keys spends everything. This wallet therefore finds the late
  // address empty without having sent anything itself, and both payments must still show.
  const went = await otherPhone.send({ to: FRIEND, satoshis: 0, sweep: true })
  network.main.mine()
  for (const _ of ['once', 'again']) await wallet.refresh()
  const read = vi.spyOn(wallet, 'actReadLatest')
  const { entries } = await wallet.activityPage(null)
  expect(entries.map(({ txid }) => txid)).toEqual(expect.arrayContaining([came.txid, went.txid]))
  // The first argument of the first call is the list of addresses. Fewer than ten out of more than
  // 300 shows that the unused ones were left for later.
  expect(read.mock.calls[0]?.[0].length).toBeLessThan(10)
})

test('an older page of the history asks for its transactions together, in a few requests', async () => {
  const { wallet } = await walletWith(Array.from({ length: 45 }, (_, n) => 10_000 + n))
  const page = await wallet.activityPage(null, { limit: 10, settle: true })
  const asked: string[] = []
  const putBack = useRequest((url, init) => {
    asked.push(url)
    return fetch(url, init)
  })
  const older = await wallet.activityPage(null, { limit: 20, before: page.cursor })
  putBack()
  // A page may hold more lines than were asked for, but not fewer while there are enough. Fetching
  // the transactions one by one would need far more than five requests.
  expect(older.entries.length).toBeGreaterThanOrEqual(20)
  expect(asked.length).toBeLessThanOrEqual(5)
})

test('without the chain, the history fails if it was never read; otherwise it shows what was read, and says so', async () => {
  const { wallet } = await walletWith([70_000])
  network.fault('explorer', { drop: true })
  await expect(wallet.activityPage(null)).rejects.toThrow()
  // An empty fault lets requests through again, so this read succeeds and gives the wallet
  // something to fall back on when the next fault begins.
  network.fault('explorer', {})
  await wallet.activityPage(null, { settle: true })
  network.fault('explorer', { refuse: { status: 500 } })
  const page = await wallet.activityPage(null)
  expect(page.entries).toHaveLength(1)
  expect(page.note).toContain('The chain could not be read again just now')
}, 60_000)

/** Moves the fake clock on until the promise settles, so that the page's time limits don't slow down the test. */
async function withoutWaiting<Result>(asked: Promise<Result>): Promise<Result> {
  let isOpen = true
  const done = asked.finally(() => {
    isOpen = false
  })
  // Marks a failure as handled while the loop still runs; otherwise it could be reported as an
  // unhandled rejection before `done` is returned. The caller still gets the failure, because
  // `done` itself is returned unchanged.
  done.catch(() => {})
  while (isOpen) {
    // `setImmediate` must stay real, which is why the callers fake only the timers they name. It
    // gives real requests a turn, and then the fake clock moves on by 10 ms. With the clock alone,
    // time limits could pass before an answer had any chance to arrive.
    await new Promise(setImmediate)
    await vi.advanceTimersByTimeAsync(10)
  }
  return done
}

test('after a restart, the history shows its first page without fetching payments and large files again', async () => {
  const { wallet } = await walletWith([300_000, 200_000])
  await wallet.refresh()
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  await wallet.inscribe({ bytes: new Uint8Array(50_000), contentType: 'video/mp4', map })
  network.main.mine()
  // This spends the change of the file.
  await wallet.send({ to: FRIEND, satoshis: 50_000 })
  network.main.mine()
  const before = await wallet.activityPage(null, { settle: true })
  const opened = new MasterWallet(structuredClone(wallet.export()))
  const asked: string[] = []
  const putBack = useRequest((url, init) => {
    const isOfChain = url.startsWith(hosts.jungleBus) || url.startsWith(hosts.explorer)
    // Requests for the history of addresses are allowed, because new payments may have come.
    // Anything else sent to the chain's servers would be a transaction that the saved contents
    // should have supplied.
    if (isOfChain && !url.includes('/address')) asked.push(url)
    return fetch(url, init)
  })
  const after = await opened.activityPage(null, { settle: true })
  putBack()
  expect([after.entries, asked]).toEqual([before.entries, []])
})

test('a file that only comes when the history is read again is not fetched at the next start', async () => {
  const { wallet } = await walletWith([300_000])
  await wallet.refresh()
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  const { txid } = await wallet.inscribe({ bytes: new Uint8Array(50_000), contentType: 'video/mp4', map })
  network.main.mine()
  const contents = structuredClone(wallet.export())
  // Without the saved page transactions, the opened wallet has to get the file from the network.
  delete contents.snapshot?.pageTxs
  const opened = new MasterWallet(contents)
  // Both sources of raw transactions fail, while the explorer still lists histories. The first
  // read therefore knows of the file's transaction but can't get it; the second read fetches it,
  // and the export must then contain it.
  network.fault('explorer', { drop: true, only: '/hex' })
  network.fault('junglebus', { drop: true })
  await opened.activityPage(null)
  network.fault('explorer', null)
  network.fault('junglebus', null)
  await opened.activityPage(null)
  expect(opened.export().snapshot?.pageTxs?.map(([id]) => id)).toContain(txid)
})

test('a large file that is not known yet is only fetched once somebody waits for the whole first page', async () => {
  const { wallet } = await walletWith([500_000])
  await wallet.refresh()
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  const { txid } = await wallet.inscribe({ bytes: new Uint8Array(1_000_000), contentType: 'video/mp4', map })
  network.main.mine()
  await wallet.refresh()
  const { entries } = await wallet.activityPage(null, { settle: true })

  const contents = structuredClone(wallet.export())
  delete contents.snapshot?.pageTxs
  const opened = new MasterWallet(contents)
  // Without `settle`, the page comes at once and says with `sweeping` that more will follow. The
  // next line checks that the large file was not fetched on the side.
  expect(await opened.activityPage(null)).toMatchObject({ sweeping: true })
  expect(opened.woc.readTx(txid)).toBeUndefined()
  expect(await opened.activityPage(null, { settle: true })).toMatchObject({ entries })
  expect(opened.export().snapshot?.pageTxs?.map(([id]) => id)).toContain(txid)
})

/** Opens a wallet on a phone that has not read its two large files yet. */
async function openedWithFiles(): Promise<MasterWallet> {
  const { wallet } = await walletWith([500_000])
  await wallet.refresh()
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  // The files are paid for one after the other, with a block and a refresh in between, so the
  // second can spend the change of the first.
  for (const size of [1_000_000, 1_000_001]) {
    await wallet.inscribe({ bytes: new Uint8Array(size), contentType: 'video/mp4', map })
    network.main.mine()
    await wallet.refresh()
  }
  // This spends the change of the second file.
  await wallet.send({ to: FRIEND, satoshis: 50_000 })
  network.main.mine()
  const contents = structuredClone(wallet.export())
  delete contents.snapshot?.pageTxs
  return new MasterWallet(contents)
}

test('the history waits for large files that never come for a minute at most', async () => {
  const opened = await openedWithFiles()
  opened.woc.rawTx = () => new Promise(() => {})
  // `Date` is faked too, so the time measured below is that of the fake clock. `setImmediate`
  // stays real, as `withoutWaiting` needs.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const start = Date.now()
  const { entries } = await withoutWaiting(opened.activityPage(null, { settle: true }))
  // Neither file can be read, and the payment above them spends the change of the second one, so
  // its input has no known amount. All three lines show 0 instead of a wrong sum; the opening
  // payment is complete.
  expect(entries.map(({ received }) => received)).toEqual([0, 0, 0, 500_000])
  expect(Date.now() - start).toBeLessThan(70_000)
}, 60_000)

test('large files are fetched once and one at a time, even if the history of a wallet kept apart is read twice', async () => {
  const contents = (await openedWithFiles()).export()
  // All sources are marked as kept apart, so the large files must be found without the help of
  // servers that such wallets don't ask.
  const sources = contents.sources.map((source) => ({ ...source, keepApart: true as const }))
  const opened = new MasterWallet({ ...contents, sources })
  const files = opened.ordinals.map(({ txid }) => txid)
  const steps: string[] = []
  const putBack = useRequest(async (url, init) => {
    const isFile = url.endsWith('/hex') && files.some((txid) => String(init?.body).includes(txid))
    if (isFile) steps.push('begins')
    const answer = await fetch(url, init)
    // Waits until the whole body has arrived, since `fetch` already returns with the headers. The
    // clone is read in place of the answer, whose body the wallet still needs.
    await answer.clone().arrayBuffer()
    if (isFile) steps.push('ends')
    return answer
  })
  await Promise.all([1, 2].map(() => opened.activityPage(null, { settle: true })))
  putBack()
  // Two reads run at the same time. Overlapping downloads would put two "begins" in a row, and
  // fetching a file for each reader would make the list longer than four steps.
  expect(steps).toEqual(['begins', 'ends', 'begins', 'ends'])
})

test('the history fetches no more large files once the wallet is locked', async () => {
  const opened = await openedWithFiles()
  let files = 0
  const putBack = useRequest((url, init) => {
    if (/\/tx\/\w+\/hex$/.test(url)) {
      files += 1
      // The wallet is closed while the first file is on its way. The second file is still wanted
      // at that moment, but must not be requested any more.
      opened.close()
    }
    return fetch(url, init)
  })
  await opened.activityPage(null, { settle: true }).catch(() => {})
  putBack()
  expect(files).toBe(1)
})

test('the history shows payments while the reader and JungleBus are silent, and adds the records later', async () => {
  const { wallet } = await walletWith([300_000, 200_000])
  await wallet.refresh()
  const record = await signRecord(signerOf(wallet.identityRootKey()), { p: 'morvik-post', t: 1, text: 'Hello' })
  await wallet.sendToScripts([{ lockingScript: recordScript('morvik-post', record), satoshis: 0 }])
  network.main.mine()
  const opened = new MasterWallet(structuredClone(wallet.export()))
  const { readerFetch } = opened
  const answers: (() => void)[] = []
  // The reader's requests are not refused but held back: each one stays open until its function in
  // `answers` is called.
  opened.readerFetch = (url, init) =>
    new Promise((answer) => answers.push(() => answer(readerFetch(url, init)))) as Promise<Response>
  opened.woc.rawTxsJungle = () => new Promise(() => {})
  // The cache is emptied so that the page really depends on fetching, with JungleBus silent and
  // only the explorer left to answer.
  opened.woc.forgetTxs(opened.woc.dumpTxCache().map(([txid]) => txid))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const first = await withoutWaiting(opened.activityPage(null))
  vi.useRealTimers()
  expect(first.entries.slice(-2).map(({ received }) => received)).toEqual([200_000, 300_000])
  expect(first).toMatchObject({ sweeping: true })
  // Silence is not yet a failure: the page says that it is still working, and gives no warning.
  expect(first.note).toBeUndefined()

  opened.readerFetch = readerFetch
  // Requests that were left open from the first page are answered now, so anything that still
  // waits for them can finish.
  for (const answer of answers) answer()
  const settled = await opened.activityPage(null, { settle: true })
  expect(settled.sweeping).toBeUndefined()
  expect(settled.entries).toHaveLength(3)
})

test('payments that wait for a block, or share one, are listed in the order in which they were sent', async () => {
  const { wallet } = await walletWith([300_000])
  await wallet.refresh()
  const sent: string[] = []
  // The wallet begins with a single coin, so each payment spends the change of the one before.
  // That chain gives an order even where heights are equal. Sorting by id, which is enough for
  // unrelated payments, would mix them up.
  for (let n = 0; n < 5; n++) sent.unshift((await wallet.send({ to: FRIEND, satoshis: 20_000 + n })).txid)
  const told = async () => (await wallet.activityPage(null)).entries.slice(0, 5).map(({ txid }) => txid)
  expect(await told()).toEqual(sent)
  network.main.mine()
  await wallet.refresh()
  expect(await told()).toEqual(sent)
})

test('small payments in a row become one line of the history', async () => {
  const { wallet } = await walletWith([1_000, 1_001, 1_002, 1_003, 1_004, 1_005])
  const { entries } = await wallet.activityPage(null)
  // Six incoming payments of about 1,000 satoshis are each small enough for the "small-in" group.
  // They stand in a row, so one line with a count replaces them.
  expect(entries).toMatchObject([{ count: 6, small: true }])
})

/** A wallet with `count` coins of the same amount. */
async function walletWithCoins(count: number, satoshis: number): Promise<MasterWallet> {
  const { wallet, address } = await walletWith([])
  for (let n = 0; n < count; n++) network.main.pay(address, satoshis)
  network.main.mine()
  await wallet.refresh()
  return wallet
}

/**
 * Looks at the first page only; a transaction that is further down gives undefined.
 */
const lineOf = async (wallet: MasterWallet, txid: string, settle = false) =>
  (await wallet.activityPage(null, { settle })).entries.find((entry) => entry.txid === txid)

test('clicks from the user’s first address are shown as theirs, but not a friend’s click that paid a satoshi to it', async () => {
  const { wallet, address } = await walletWith([300_000])
  await wallet.refresh()
  await wallet.clicks('moon', 3, 1, [])
  // Put these transactions into a block of their own, because those in the same block have no known order.
  network.main.mine()
  const { wallet: friend } = await phraseWallet(`${'zoo '.repeat(11)}wrong`)
  network.main.pay((await friend.receiveAddress()).address, 300_000)
  await friend.refresh()
  const { outputs } = readTxHex((await friend.clicks('tide', 1, 1, [])).raws[0] ?? '')
  // The friend's click is written again into a new transaction, together with one satoshi for the
  // wallet's address. From the address alone this looks like a click of the user; what tells them
  // apart is that the wallet still holds that satoshi.
  await friend.sendToScripts([
    { lockingScript: outputs[0]?.script ?? '', satoshis: 0 },
    { lockingScript: toHex(p2pkhScript(address)), satoshis: 1 },
  ])
  network.main.mine()
  await wallet.refresh()
  const { entries } = await wallet.activityPage(null, { settle: true })
  expect(entries.flatMap(({ what, detail }) => (detail ? [`${what} ${detail}`] : []))).toEqual(
    expect.arrayContaining(['You clicked 3 times "moon"', 'From a click "tide"']),
  )
})

test('money paid ahead for clicks is not shown as sent to the person who gets their tips', async () => {
  const { wallet } = await walletWith([300_000])
  await wallet.refresh()
  // The wallet first splits its money into many equal coins, one to a click, and adds tips for the
  // friend. To count as such, a payment needs at least 20 equal coins and at most 30 satoshis of
  // tips for each: with 20 coins, up to 600 satoshis.
  await wallet.clicks('moon', 1, 1, [{ address: FRIEND, sats: 1 }])
  network.main.mine()
  await wallet.refresh()
  const { entries } = await wallet.activityPage(null, { settle: true })
  expect(entries.map(({ what }) => what)).toEqual(expect.arrayContaining(['Clicked', 'Paid ahead for clicks']))
  expect(entries.map(({ what }) => what)).not.toContain('Sent')
})

test('a payment whose transaction also holds a click is shown with its amount', async () => {
  const { wallet, address } = await walletWith([100_000])
  const { wallet: friend } = await phraseWallet(`${'zoo '.repeat(11)}wrong`)
  network.main.pay((await friend.receiveAddress()).address, 2_000_000)
  await friend.refresh()
  const click = clickOutput('tide', 1, 0)
  // Anyone can add a click record to an ordinary payment. Once the amount is not small, the line
  // must tell of the money and not of the click.
  const pay = (to: string, satoshis: number) => [click, { lockingScript: toHex(p2pkhScript(to)), satoshis }]
  const came = await friend.sendToScripts(pay(address, 700_000))
  network.main.mine()
  await wallet.refresh()
  const went = await wallet.sendToScripts(pay(FRIEND, 400_000))
  network.main.mine()
  await wallet.refresh()
  expect(await lineOf(wallet, came.txid)).toMatchObject({ delta: 700_000, kind: 'received' })
  expect(await lineOf(wallet, went.txid)).toMatchObject({
    delta: -400_000 - went.fee,
    kind: 'sent',
    counterparty: FRIEND,
  })
})

test('money locked to a bare key is shown with its amount when it comes and when it goes', async () => {
  const { wallet } = await walletWith([5_000])
  // The script is the length of the key (33), the key itself and the opcode that checks a
  // signature. It contains no address, so the owner has to be worked out from the key.
  const script = Uint8Array.of(33, ...publicKeyOf(wallet.identityRootKey()), 0xac)
  const { txid } = network.main.pay([{ script, satoshis: 80_000 }])
  network.main.mine()
  await wallet.refresh()
  // The other coin holds just 5,000 satoshis, so a payment of 50,000 has to spend the one locked
  // to the bare key.
  const sent = await wallet.send({ to: FRIEND, satoshis: 50_000 })
  network.main.mine()
  await wallet.refresh()
  expect(await lineOf(wallet, txid)).toMatchObject({ kind: 'received', delta: 80_000 })
  expect(await lineOf(wallet, sent.txid)).toMatchObject({ kind: 'sent', delta: -50_000 - sent.fee })
})

test('the history shows to the satoshi what many coins paid, on this device and on a new one', async () => {
  const wallet = await walletWithCoins(160, 10_000)
  // 79 coins give exactly 790,000 satoshis and leave nothing for the fee, so at least 80 inputs
  // are spent. Each amount stands in a different parent transaction, and a single unread parent
  // would make the sum wrong.
  const sent = await wallet.send({ to: FRIEND, satoshis: 790_000 })
  network.main.mine()
  await wallet.refresh()
  // The remaining coins go to the wallet's own address. Everything comes back except the fee, so
  // the line is a move within the wallet.
  const merged = await wallet.send({ to: (await wallet.receiveAddress()).address, sweep: true })
  network.main.mine()
  const expected = [
    { kind: 'sent', delta: -790_000 - sent.fee },
    { kind: 'self', delta: -merged.fee },
  ]
  const told = async (from: MasterWallet, settle = false) => [
    await lineOf(from, sent.txid, settle),
    await lineOf(from, merged.txid, settle),
  ]
  expect(await told(wallet)).toMatchObject(expected)
  expect(await told(new MasterWallet(structuredClone(wallet.export())), true)).toMatchObject(expected)

  // Without `settle`, the first page only reads some of the parent transactions, and says that there is more to come.
  wallet.woc.forgetTxs(wallet.woc.dumpTxCache().map(([txid]) => txid))
  const first = await wallet.activityPage(null, { limit: 1 })
  // As long as some parents are unread, the line shows no amount and is marked `unpriced`. The
  // exact fee appears once the page has settled.
  expect([first.sweeping, first.entries[0]]).toMatchObject([true, { txid: merged.txid, delta: 0, unpriced: true }])
  const { sweeping, entries } = await wallet.activityPage(null, { limit: 1, settle: true })
  expect([sweeping, entries[0]]).toMatchObject([undefined, { delta: -merged.fee }])
})

test('a payment to somebody that cannot be read completely is not shown as money received', async () => {
  const wallet = await walletWithCoins(3, 10_000)
  // 22,000 satoshis need all three coins of 10,000. The change of nearly 8,000 comes back to the
  // wallet and would look like income if the inputs were ignored.
  const { txid, fee } = await wallet.send({ to: FRIEND, satoshis: 22_000 })
  network.main.mine()
  const { woc } = wallet
  // The originals are kept for the replacements below and for the repair at the end. They are
  // called without `woc` in front, which works only as long as they don't need `this`.
  const { rawTxsBulk, rawTxsJungle, rawTx } = woc
  const parents = readTxHex(await woc.rawTx(txid)).inputs.map((input) => input.txid)
  woc.forgetTxs(parents)
  const isReadable = (id: string) => !parents.includes(id)
  woc.rawTxsBulk = (txids, lane) => rawTxsBulk(txids.filter(isReadable), lane)
  woc.rawTxsJungle = (txids) => rawTxsJungle(txids.filter(isReadable))
  // The parents have to be missing on all three ways of reading a transaction, or the wallet would
  // get them by another. This one fails as `fetch` does without a connection.
  woc.rawTx = async (id, lane) => {
    if (!isReadable(id)) throw new TypeError('fetch failed')
    return rawTx(id, lane)
  }
  expect(await lineOf(wallet, txid)).toMatchObject({
    kind: 'unknown',
    delta: 0,
    unpriced: true,
    what: 'A transaction that could not all be read just now',
  })
  Object.assign(woc, { rawTxsBulk, rawTxsJungle, rawTx })
  expect(await lineOf(wallet, txid)).toMatchObject({ kind: 'sent', delta: -22_000 - fee })
})

test('JungleBus is never asked about a wallet kept apart, even if the explorer leaves its payments out at first', async () => {
  const { wallet } = await phraseWallet()
  const { id, keys } = wallet.createPocket()
  network.main.pay(keys[0]?.address ?? '', 20_000)
  network.main.mine()
  const asked: string[] = []
  const putBack = useRequest((url, init) => {
    asked.push(url)
    return fetch(url, init)
  })
  // The explorer refuses one request for transactions and then works again. For another wallet,
  // this would be a moment to turn to JungleBus; here the wallet has to ask the explorer again.
  network.fault('explorer', { only: '/tx', refuse: { status: 400 }, times: 1 })
  const { entries } = await wallet.activityPage([id])
  // Now the refusal lasts, and the cached transactions are forgotten, so the page can't be
  // completed. Even then, JungleBus must not learn of the payments.
  network.fault('explorer', { only: '/tx', refuse: { status: 400 } })
  wallet.woc.forgetTxs(entries.map(({ txid }) => txid))
  await wallet.activityPage([id])
  putBack()
  expect(asked.filter((url) => url.startsWith(hosts.jungleBus))).toEqual([])
  expect(entries).toMatchObject([{ what: 'Received', delta: 20_000 }])
})

const row = (part: Partial<RecordRow>): RecordRow => ({ id: 'r', txid: 'r', tag: 'morvik-post', record: {}, ...part })

test('the lists of several addresses merge newest first, and are complete down to where one has unread entries', () => {
  const history = (rows: [string, number][], done: boolean) => ({
    rows: new Map(rows),
    token: null,
    done,
    deeper: false,
    oldest: Math.min(...rows.map(([, height]) => height)),
  })
  const a = history(
    [
      ['x', 9],
      ['y', 5],
    ],
    false,
  )
  const b = history(
    [
      ['x', 8],
      ['z', 7],
    ],
    true,
  )
  // Both addresses list x, at heights 9 and 8. The lower height wins, and x becomes one candidate
  // with both addresses.
  const candidates = mergeActivityCandidates(
    [
      ['a', a],
      ['b', b],
    ],
    [row({ height: 6 })],
    ({ height }) => height ?? 0,
  )
  expect(candidates.map(({ txid, height }) => [txid, height])).toEqual([
    ['x', 8],
    ['z', 7],
    ['r', 6],
    ['y', 5],
  ])
  expect(candidates[0]?.addrs).toEqual(['a', 'b'])
  // History a still has unread entries below 5, so the merged list is complete only above that
  // height; b is finished and sets no limit. In the next check, the unread records set it at 6.
  expect(frontierOf([a, b], undefined)).toBe(5)
  expect(frontierOf([b], { rows: [], next: 'more', deeper: false, oldest: 6 })).toBe(6)
  // No cursor means the start. At height 7, z comes after "a", so the page begins with z at index
  // 1. Nothing is below height 1, which gives the length of the list, 4: an empty page.
  expect([
    placeAfter(candidates, null),
    placeAfter(candidates, { h: 7, t: 'a' }),
    placeAfter(candidates, { h: 1, t: 'a' }),
  ]).toEqual([0, 1, 4])
})

test('a record that never got into a block is listed where it was first seen', () => {
  const seen = 1_000_000
  // 21,601 seconds at 600 a block are a little more than 36 blocks, rounded up to 37, so the
  // record is placed at 863.
  expect(heightOfRecord(row({ seen }), seen + 21_601, 900)).toBe(900 - 37)
  // After one minute, the record may still get into a block, so it stays on top with the height of
  // unmined transactions. In the next line, a known height is returned without regard to the time.
  expect(heightOfRecord(row({ seen }), seen + 60, 900)).toBe(Number.MAX_SAFE_INTEGER)
  expect(heightOfRecord(row({ height: 4 }), 0, null)).toBe(4)
})
