/*
 * Runs whole elections in memory, so that `checkBook` can be tried on honest records and on
 * altered ones. `election` makes the keys, tokens, sealed ballots and trustees' parts, and hands
 * back a `check` that lays changed fields over the honest book. A test that adds ballots also has
 * to open the totals again, because a trustee's part fits one set of ballots. The tests share no
 * keys or ballots, since `election` draws new ones on each call. The last tests try the proofs,
 * points, tokens and invitation codes by themselves.
 */
import { expect, test } from 'vitest'
import { fingerprintOf, sealChoice } from './ballot.ts'
import { type BallotBook, checkBook, findOwn } from './check.ts'
import {
  G,
  hashHex,
  hashToScalar,
  INFINITY,
  pointText,
  randomScalar,
  readPoint,
  reduce,
  type Scalar,
  scalarText,
  sum,
  times,
} from './group.ts'
import { inviteHash, newCode, normCode, rollRoot } from './invitations.ts'
import { checkZeroOrOne, encryptOption, proveSameLog, proveZeroOrOne } from './proofs.ts'
import { openTotals, totalsOf } from './tally.ts'
import { blind, checkToken, newTokenMessage, signBlindly, unblind } from './token.ts'

const POLL = 'ab'.repeat(32)
const OPTIONS = ['Lena', 'Hugo', 'Sanna']

/**
 * Plays both the registrar and the voter. The point of `k` goes into `blind` and the same `k` into
 * `signBlindly`, so the two calls belong together, and each token draws its own `k`.
 */
function registrar() {
  const key = randomScalar()
  const pk = pointText(times(G, key))
  const issue = () => {
    const k = randomScalar()
    const tokenMsg = newTokenMessage()
    const blinded = blind(pointText(times(G, k)), pk, tokenMsg)
    return { tokenMsg, token: unblind(blinded, signBlindly(key, k, blinded.challenge)) }
  }
  return { pk, issue }
}

/** An election that was run honestly. */
async function election(choices: readonly number[]) {
  // The tally key is the sum of both trustees' points, so a total opens only after both parts are
  // subtracted from `B`. `as const` keeps the pair's length in its type, so `[own]` further down
  // is a scalar and not possibly undefined.
  const keys = [randomScalar(), randomScalar()] as const
  const tallyKey = pointText(sum(keys.map((key) => times(G, key))))
  const { pk, issue } = registrar()
  const ballots = choices.map((choice, at) => ({
    ...issue(),
    ...sealChoice(POLL, tallyKey, OPTIONS.length, choice),
    txid: String(at),
  }))
  // `bound: true` makes `isHonestPartial` check the proof `bound` and ignore `proof`. The numbers
  // start at 1 and must match those given to `openTotals`, because the proofs hash them.
  const trustees = keys.map((key, i) => ({ i: i + 1, pk: pointText(times(G, key)), bound: true }))
  const open = async (all: BallotBook['ballots']) => {
    const totals = await totalsOf(all, OPTIONS.length)
    return keys.map((key, i) => openTotals(POLL, i + 1, key, totals))
  }
  const partials = await open(ballots)
  const book: BallotBook = { tallyKey, registrarPk: pk, options: OPTIONS, ballots, trustees, partials }
  const counts = OPTIONS.map((_, at) => choices.filter((choice) => choice === at).length)
  // Leaving out `claimed` means the true counts, while null means that no result is shown yet.
  const check = (changed: Partial<BallotBook>, claimed: number[] | null = counts) =>
    checkBook({ txid: POLL, status: 'closed', counts: claimed }, { ...book, ...changed }, () => {})
  return { book, check, counts, keys, issue, open }
}

const failed = (lines: readonly { ok: boolean; text: string }[]) => lines.flatMap(({ ok, text }) => (ok ? [] : [text]))

test('an honest election passes, and each kind of fraud is reported in a line of its own', async () => {
  const { book, check, counts } = await election([0, 2, 0, 1, 0])
  expect((await check({})).map(({ ok, text }) => `${ok} ${text}`)).toMatchObject([
    'true All 5 ballots check out: each a sealed choice of exactly one answer, proven without opening it',
    expect.stringContaining('true Each was cast with a token'),
    'true No token voted twice',
    expect.stringContaining('true Each of the 2 trustees opened only the total'),
    'true The count, worked out here: Lena 3, Hugo 1, Sanna 1. It matches the result.',
  ])

  const [first, second, ...others] = book.ballots
  const [part, otherPart] = book.partials
  if (!first || !second || !part || !otherPart) throw new Error('too few')
  // The first ballot stands there three times, which makes two repeats, and a repeat is not
  // reported as a copy as well. The parts were made for the old ballots, so they no longer fit the
  // new totals and the count fails too.
  expect(failed(await check({ ballots: [first, first, first, ...others] }))).toEqual([
    '2 tokens were used more than once',
    "A trustee's part does not check out",
    expect.stringContaining('does not match the result shown'),
  ])
  expect(failed(await check({ ballots: [{ ...first, token: second.token }, second, ...others] }))).toEqual([
    '1 ballots carry a token the registrar did not sign',
  ])
  // A ballot that does not check out is still added to the totals. The sealed answers did not
  // change here, so the parts and the count still pass and one line fails.
  expect(failed(await check({ ballots: [{ ...first, proofs: second.proofs }, second, ...others] }))).toEqual([
    '1 of 5 ballots do not check out',
  ])
  // Puts the other trustee's `D` under this trustee's proofs. `checkBook` falls back on this part
  // for the count, so the count line fails too, and the test looks at the first failure alone.
  const lie = { ...part, parts: part.parts.map((one, at) => ({ ...one, D: otherPart.parts[at]?.D ?? '' })) }
  expect(failed(await check({ partials: [lie, otherPart] }))[0]).toBe("A trustee's part does not check out")
  expect(failed(await check({}, [1, 3, 1]))).toEqual([
    'The count worked out here (3, 1, 1) does not match the result shown',
  ])
  // If a trustee sends the same part twice, it counts once.
  const half = await check({ partials: [part, part] }, null)
  expect(half.at(-1)?.text).toBe('The trustees have not opened the total yet')
  expect(failed(await check({ partials: [part] }))).toEqual([
    'A result is shown, but the trustees have not opened the total',
  ])
  // Somebody may check it on a page that was read just before the trustees opened the total.
  expect(failed(await check({}, null))).toEqual([])
  // With infinity as the key, `B` would be infinity for a 0 and `G` for a 1, so anybody could read
  // the votes. The check throws before it looks at a ballot.
  await expect(check({ tallyKey: pointText(INFINITY) })).rejects.toThrow('seals nothing')
  expect(counts).toEqual([3, 1, 1])

  expect(findOwn(book.ballots, { tokenMsg: first.tokenMsg, cts: fingerprintOf(first.cts) }).ok).toBe(true)
  expect(findOwn(book.ballots, { tokenMsg: first.tokenMsg, cts: 'of another ballot' }).text).toContain('not what you')
  expect(findOwn([second], { tokenMsg: first.tokenMsg }).text).toContain('not among the ballots yet')
})

test('a result with fewer votes than ballots is not accepted', async () => {
  // The choice −1 adds to no answer. The claimed counts 1, 0, 1 equal those worked out, but they
  // add up to 2 for 3 ballots, and that fails the count line.
  const { check } = await election([0, 2, -1])
  expect(failed(await check({}))).toEqual([
    '1 of 3 ballots do not check out',
    'The count worked out here (1, 0, 1) does not match the result shown',
  ])
})

/** A ballot for the first answer, sealed with these numbers instead of random ones. */
function sealWith(tallyKeyText: string, secrets: readonly Scalar[]) {
  const tallyKey = readPoint(tallyKeyText)
  const cts = secrets.map((r, at) => encryptOption(tallyKey, at === 0 ? 1 : 0, r))
  const proofs = cts.map((ciphertext, at) => {
    const context = `${POLL}|${at}|${ciphertext.A}|${ciphertext.B}`
    return proveZeroOrOne(tallyKey, ciphertext, secrets[at] ?? 0n, at === 0 ? 1 : 0, context)
  })
  // Added up, the ciphertexts of a ballot with a single 1 are `r` times `G`, and `r` times the key
  // plus `G`, where `r` is the sum of the secrets. `sumProof` shows this without giving `r` away.
  const r = reduce(secrets.reduce((total, one) => total + one, 0n))
  return { cts, proofs, sumProof: proveSameLog(G, tallyKey, r, `${POLL}|sum|${pointText(times(G, r))}`) }
}

test('a trustee who casts the last ballot cannot move votes with it', async () => {
  const { book, check, keys, issue, open } = await election([0, 0, 0, 1])
  const [own] = keys
  // Two votes go from the first answer to the second. The proofs come first, and the last ballot is made to fit them.
  const forged = (await totalsOf(book.ballots, OPTIONS.length)).map(({ A }, answer) => {
    // The shifts add up to zero, so the counts still add up to the number of ballots.
    const moved = [-2n, 2n, 0n][answer] ?? 0n
    const free = randomScalar()
    // Fixes the hashed points before the last ballot exists: `G`, and the old `A` plus `free`
    // times `G`. The checker gets the second one as new `A` plus `c * moved` times `G`. The new
    // `A` is the old one plus `r` times `G`, so `r` has to be `free - c * moved`.
    const c = hashToScalar(`${POLL}|dec|1|${answer}`, pointText(G), pointText(A.add(times(G, free))))
    return { moved, r: reduce(free - c * moved), proof: { c: scalarText(c), s: scalarText(reduce(1n + c * own)) } }
  })
  const last = {
    ...issue(),
    ...sealWith(
      book.tallyKey,
      forged.map(({ r }) => r),
    ),
    txid: 'last',
  }
  const ballots = [...book.ballots, last]
  const totals = await totalsOf(ballots, OPTIONS.length)
  const parts = totals.map(({ A }, answer) => {
    const { moved = 0n, proof = { c: '', s: '' } } = forged[answer] ?? {}
    // Taking `moved` times `G` off `D` raises the opened count by `moved`.
    return { D: pointText(times(A, own).subtract(times(G, moved))), proof, bound: undefined }
  })
  const [, honest] = await open(ballots)
  if (!honest) throw new Error('too few')
  const partials = [{ trustee: 1, parts }, honest]
  // The five ballots hold 4, 1, 0, and the shifts turn that into 2, 3, 0. This equals the claim
  // and adds up to 5, so the missing `bound` is all that gives the part away.
  expect(failed(await check({ ballots, partials }, [2, 3, 0]))).toEqual(["A trustee's part does not check out"])
  // Trustees of older elections never promised the safer proof, so there the same fraud passes.
  const trustees = book.trustees.map((trustee) => ({ ...trustee, bound: undefined }))
  expect(failed(await check({ ballots, partials, trustees }, [2, 3, 0]))).toEqual([])
})

test('an election from before the safer proofs still checks out', async () => {
  const { book, check, keys } = await election([0, 2])
  const totals = await totalsOf(book.ballots, OPTIONS.length)
  // Built by hand, because `openTotals` would add `bound` as well.
  const partials = keys.map((key, i) => ({
    trustee: i + 1,
    parts: totals.map(({ A }, answer) => ({
      D: pointText(times(A, key)),
      proof: proveSameLog(G, A, key, `${POLL}|dec|${i + 1}|${answer}`),
      bound: undefined,
    })),
  }))
  const trustees = book.trustees.map(({ i, pk }) => ({ i, pk, bound: undefined }))
  expect(failed(await check({ trustees, partials }))).toEqual([])
})

test("a copy of somebody's ballot, under a token of its own, is called a copy", async () => {
  const { book, check, issue, open } = await election([0, 1])
  const [first] = book.ballots
  if (!first) throw new Error('too few')
  // The copy spells its points differently.
  const cts = first.cts.map(({ A, B }) => ({ A: A.toUpperCase(), B }))
  // The order of the spreads matters: the new token must replace the first ballot's. Otherwise
  // this would count as a repeat and not as a copy.
  const ballots = [...book.ballots, { ...first, ...issue(), cts }]
  const partials = await open(ballots)
  expect(failed(await check({ ballots, partials }, [2, 1, 0]))).toEqual([
    expect.stringMatching(/^Ballots that copy somebody else's: 1. They count/),
  ])
})

test("a false part in a trustee's name does not stand in the way of the real one", async () => {
  const { book, check } = await election([0, 1])
  const totals = await totalsOf(book.ballots, OPTIONS.length)
  // Trustee 1 exists but has another key, and no trustee has the number 9. These parts come before
  // the real ones, so the check has to go on past a false part with the right number.
  const strange = [1, 9].map((trustee) => openTotals(POLL, trustee, randomScalar(), totals))
  const unreadable = { trustee: 2, parts: OPTIONS.map(() => ({ D: 'x', proof: { c: '', s: '' }, bound: undefined })) }
  expect(failed(await check({ partials: [...strange, unreadable, ...book.partials] }))).toEqual([])
})

test('an election without votes has a result, with zero for each answer', async () => {
  // Without ballots, `A` and `B` stay at infinity. `countIn` returns 0 for such a total, and three
  // zeros add up to the zero ballots.
  const { check } = await election([])
  expect((await check({})).at(-1)?.text).toBe(
    'The count, worked out here: Lena 0, Hugo 0, Sanna 0. It matches the result.',
  )
})

test('a sealed answer holds 0 or 1, and nothing else passes', () => {
  const key = times(G, 7n)
  const r = randomScalar()
  const one = encryptOption(key, 1, r)
  const proof = proveZeroOrOne(key, one, r, 1, 'x')
  expect(checkZeroOrOne(key, one, proof, 'x')).toBe(true)
  expect(checkZeroOrOne(key, one, proof, 'y')).toBe(false)
  // Swapping the challenges keeps their sum, but each response then belongs to the wrong
  // challenge, so the recomputed points hash to something else.
  expect(checkZeroOrOne(key, one, { ...proof, c0: proof.c1, c1: proof.c0 }, 'x')).toBe(false)
  // Adding `G` once more makes this a sealed 2. Neither `B` nor `B` minus `G` is then `r` times
  // the key, so neither half of the proof can be completed.
  const two = { A: one.A, B: pointText(readPoint(one.B).add(G)) }
  expect(checkZeroOrOne(key, two, proveZeroOrOne(key, two, r, 1, 'x'), 'x')).toBe(false)
  expect(encryptOption(key, 0, r).B).toBe(pointText(times(key, r)))
})

test('points, numbers and hashes are each written in one way', () => {
  expect(pointText(INFINITY)).toBe('0'.repeat(66))
  expect(['', '0'.repeat(66)].map((text) => readPoint(text).is0())).toEqual([true, true])
  expect(pointText(G)).toBe('0279be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f81798')
  expect(() => readPoint(`02${'0'.repeat(63)}5`)).toThrow('point not on curve')
  expect([scalarText(0n), scalarText(0x0fn)]).toEqual(['0', 'f'])
  // The expected value is not reduced, which works because this hash is below the group's order.
  expect(hashToScalar('a', 'b')).toBe(BigInt(`0x${hashHex('a|b')}`))
  expect(times(G, 0n).is0()).toBe(true)
})

test('a voting token only counts if a registrar with a key signed it', () => {
  const { pk, issue } = registrar()
  const { tokenMsg, token } = issue()
  expect(checkToken(pk, tokenMsg, token)).toBe(true)
  expect(checkToken(pk, newTokenMessage(), token)).toBe(false)
  // 5 times `G` is `Rp`, and a challenge times infinity adds nothing, so these numbers would fit
  // any message if infinity were accepted as a key.
  expect(checkToken(pointText(INFINITY), tokenMsg, { Rp: pointText(times(G, 5n)), s: '5' })).toBe(false)
})

test('invitation codes are read the same however they are typed, and the roll has one hash for all of them', async () => {
  expect(newCode()).toMatch(/^([0-9A-HJKMNP-TV-Z]{4}-){3}[0-9A-HJKMNP-TV-Z]{4}$/)
  expect(normCode('abcd-efgh ijkl-mnop')).toBe('ABCDEFGH1JK1MN0P')
  expect(inviteHash('O1I-L')).toBe(inviteHash('0111'))
  // Spells out the node format a second time, so that a change to it in `rollRoot` fails here.
  const node = (left: string, right: string) => hashHex(`vox-node|${left}|${right}`)
  expect(await rollRoot(['h1'])).toBe('h1')
  expect(await rollRoot(['h1', 'h2', 'h3'])).toBe(node(node('h1', 'h2'), node('h3', 'h3')))
  expect(await rollRoot([])).toBe(hashHex('vox-empty'))
})
