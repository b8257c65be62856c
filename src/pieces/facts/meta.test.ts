import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { inscribeMany } from '../../../network/assets.ts'
import { SAMPLE_PIECES } from '../../../network/sample-pieces.ts'
import { IDENTITY, samplePiece } from '../../../test/samples.ts'

// Loads the module again for each test, because it keeps what it knows until the page is closed.
const openBook = async () => {
  // The book lives in a variable of the module. Without the reset, a key learned in one test would
  // count as known in the next and would not be asked for.
  vi.resetModules()
  return import('./meta.ts')
}
const PIECE = samplePiece({ origin: null, map: null })
/**
 * Pads the number to 64 digits, so that the key passes the check for a txid in `fetchPieceMeta`.
 */
const key = (number: number) => `${String(number).padStart(64, '0')}_0`
const known = { map: { name: 'Known' }, type: 'image/png', size: 9 }

beforeEach(() => {
  // `fetchPieceMeta` waits three seconds between passes, and the fake clock lets a test skip that.
  vi.useFakeTimers()
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => stored.get(name) ?? null,
    setItem: (name: string, text: string) => stored.set(name, text),
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Answers the requests for details with `answer`, and returns the list of pieces in each request. Call `openBook`
 * first.
 */
async function asking(answer: (origins: string[]) => object | number) {
  // The caller gets this array before any request is made, and it fills up as requests come in.
  const batches: string[][] = []
  const { useRequest: answerWith } = await import('#common/request.ts')
  answerWith(async (_, init) => {
    const { origins } = JSON.parse(String(init?.body))
    batches.push(origins)
    const said = answer(origins)
    return typeof said === 'number' ? new Response('', { status: said }) : Response.json(said)
  })
  return batches
}

test('the labels of pieces are asked for in batches, again while the index reads them, and are then stored', async () => {
  const book = await openBook()
  const batches = await asking((origins) => ({
    meta: Object.fromEntries(origins.filter((one) => one !== key(0)).map((one) => [one, known])),
    pending: origins.filter((one) => one === key(0)),
  }))
  const told = vi.fn()
  const origins = Array.from({ length: 301 }, (_, number) => key(number).replace('_', '.'))
  const done = book.fetchPieceMeta([...origins, 'ord://x', key(0)], told)
  await vi.runAllTimersAsync()
  await done
  expect(batches.map(({ length }) => length)).toEqual([300, 1, 1, 1])
  expect(told).toHaveBeenCalledTimes(2)
  expect(book.pieceMap({ ...PIECE, outpoint: key(300) })).toEqual({ name: 'Known' })
  expect(book.originsNeedingMeta([PIECE, { ...PIECE, outpoint: key(1) }, { ...PIECE, map: { p: 'x' } }])).toEqual([
    PIECE.outpoint,
  ])

  // The new module instance starts without a book and has to read it from the stored text.
  const reopened = await openBook()
  expect(reopened.cachedPieceMeta(key(300).toUpperCase())).toEqual(known)
})

test('a reader that fails is asked three times', async () => {
  const book = await openBook()
  const batches = await asking(() => 400)
  const done = book.fetchPieceMeta([key(1)])
  await vi.runAllTimersAsync()
  await done
  expect(batches).toHaveLength(3)
})

test('the labels of 4,000 pieces are kept, and those of unregistered claims can be asked for again', async () => {
  const book = await openBook()
  await asking((origins) => ({
    meta: Object.fromEntries(origins.map((one) => [one, { ...known, extra: { filed: one !== key(4000) } }])),
  }))
  await book.fetchPieceMeta(Array.from({ length: 4001 }, (_, number) => key(number)))
  // Saving keeps 4,000 entries and removes the oldest first, so the 4,001st pushes out key(0).
  expect([key(0), key(1)].map((one) => book.cachedPieceMeta(one)?.type)).toEqual([undefined, 'image/png'])
  book.forgetUnfiledMeta([key(1), key(4000)])
  expect([key(1), key(4000)].map((one) => book.cachedPieceMeta(one)?.type)).toEqual(['image/png', undefined])
})

test("the network's index has the labels of every piece, and one that it is still reading comes at the next request", async () => {
  const { openNetwork } = await import('../../../network/open.ts')
  // Requests to the local network need the real clock.
  vi.useRealTimers()
  const network = await openNetwork()
  try {
    const book = await openBook()
    const { setHosts } = await import('#common/hosts.ts')
    setHosts(network.hosts)
    const pieces = inscribeMany(network.main, IDENTITY.address, SAMPLE_PIECES)
    network.reader.unreadPieces.add(pieces[0] ?? '')
    // With a single try, the piece that is still being read stays unknown instead of being asked
    // for again after a pause.
    await book.fetchPieceMeta(pieces, undefined, 1)
    expect(pieces.map((piece) => book.cachedPieceMeta(piece)?.map.name)).toEqual([
      undefined,
      ...SAMPLE_PIECES.slice(1).map(({ map }) => map.name),
    ])
    await book.fetchPieceMeta(pieces, undefined, 1)
    expect(book.cachedPieceMeta(pieces[0] ?? '')).toMatchObject({ type: 'image/png', size: 393 })
  } finally {
    await network.close()
  }
})
