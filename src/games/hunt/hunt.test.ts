// @vitest-environment happy-dom
import { Scene } from 'three'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { sampleState } from '../../../test/samples.ts'
import type { WorldRoom } from '../rooms/world-room.ts'
import { hidePrize } from './hide-prize.ts'
import { createHuntLayer } from './hunt-layer.ts'
import { placeProof } from './place-proof.ts'

/**
 * Stands in for a canvas context: any method can be called and returns the pen again, any property
 * can be set, and `measureText` gives a width of 100.
 */
const pen = new Proxy(
  {},
  { get: (_, name) => (name === 'measureText' ? () => ({ width: 100 }) : () => pen), set: () => true },
)
beforeEach(() => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(pen as never)
})
/**
 * Does nothing until a test puts the function from `answerRequests` here, so `afterEach` can call
 * it after every test.
 */
let stop = () => {}
afterEach(() => stop())

const PRIZE = { id: 'gem', x: 0, y: 0, z: -10, clue: 'Where the sand is warm.' }

/**
 * `answer` is what each claim resolves to: null if it is accepted, otherwise the words of the
 * refusal.
 */
function open(answer: string | null) {
  const root = document.createElement('div')
  const me = { x: 0, y: 0, z: 0 }
  const claim = vi.fn(async () => answer)
  const hunt = createHuntLayer(root, { scene: new Scene(), me: () => me }, () => ({ claim }) as unknown as WorldRoom)
  hunt.prize(PRIZE)
  /** Stands `away` units from the prize for some seconds; returns how often it has been claimed so far. */
  const stand = async (away: number, seconds: number) => {
    // The layer reads this same object through `me()`, so changing `z` moves the player. For 2.2
    // units away, `z` is -10 + 2.2 = -7.8.
    me.z = PRIZE.z + away
    for (let left = 10 * seconds; left > 0; left--) {
      hunt.frame(0.1)
      // Lets the promise of a claim settle before the next frame, as it would between real frames.
      await Promise.resolve().then(() => Promise.resolve())
    }
    return claim.mock.calls.length
  }
  return { root, hunt, stand }
}

test('a prize is claimed once, when the player is close enough, and then they read that they found it', async () => {
  const { root, hunt, stand } = open(null)
  expect(root.textContent).toBe('A prize is near: “Where the sand is warm.”')
  // The counts add up over the calls: none at 2.2 units, one at 2, and still one after 8 more
  // seconds, since that is 9 in all and a repeat takes ten.
  expect([await stand(2.2, 1), await stand(2, 1), await stand(2, 8)]).toEqual([0, 1, 1])
  hunt.found({ prize: 'gem', by: 'ann', name: 'Ann', number: null, clue: PRIZE.clue }, 'ann')
  expect([root.textContent, hunt.count]).toEqual(['You found it! It is on its way to your wallet…', 0])
})

test('when a prize has reached the wallet, it is looked for at once', async () => {
  const facade = fakeFacade({ wallet: { identityAddress: { pub: '02', address: '1Ann' }, refresh: sampleState() } })
  open(null).hunt.prized()
  await vi.waitFor(() => expect(facade.argsOf('wallet.refresh')).toEqual([[undefined, { delivered: '1Ann' }]]))
})

test('an accepted claim is made again if nothing is heard for ten seconds', async () => {
  expect(await open(null).stand(2, 11)).toBe(2)
})

test('a refused claim is made again after a moment, but not if somebody else has found the prize', async () => {
  const visitor = open('Sign in to claim a prize.')
  // Two seconds are enough for a second claim after a refusal, whereas an accepted claim rests for
  // ten.
  expect(await visitor.stand(2, 2)).toBe(2)
  expect(visitor.root.textContent).toBe('Sign in to claim a prize.')
  const late = open('Somebody else was there first.')
  // This refusal is final: there is no second claim, the prize leaves the layer, and the player
  // reads other words than the answer's.
  expect(await late.stand(2, 2)).toBe(1)
  expect([late.root.textContent, late.hunt.count]).toEqual(['Someone reached it first.', 0])
})

test('the record of a hidden prize proves its place without revealing it', async () => {
  const facade = fakeFacade({ wallet: { signRecord: (record) => ({ ...record, pub: '02', sig: '30' }) } })
  const sent: { record: Record<string, unknown>; secret: { x: number; y: number; z: number; salt: string } }[] = []
  stop = answerRequests(async (_, init) => {
    sent.push(JSON.parse(String(init?.body)))
    // The first request succeeds and the second is refused with 403. The body is the same both
    // times, so the status alone makes the difference.
    return new Response('{"error":"You may not hide prizes yet."}', { status: sent.length > 1 ? 403 : 200 })
  })
  // Each value tests a rule: 1.234 is rounded to 1.23, a height of -1 is raised to 0, and the clue
  // loses its spaces and is cut from 300 letters to 280.
  const prize = { place: 'oasis', x: 1.234, y: -1, z: 5, clue: `  ${'x'.repeat(300)}` }
  const { id } = await hidePrize(prize)
  const [{ record, secret } = { record: {}, secret: { x: 0, y: 0, z: 0, salt: '' } }] = sent
  expect(secret).toMatchObject({ x: 1.23, y: 0, z: 5 })
  expect(record).toMatchObject({ id, place: 'oasis', clue: 'x'.repeat(280) })
  // The proof is worked out again from the secret that was sent. It matches only if the commitment
  // was made from the rounded place and the same salt.
  expect(record.commit).toBe(placeProof({ id, place: 'oasis', ...secret }))
  expect(JSON.stringify(record)).not.toContain(secret.salt)
  await expect(hidePrize(prize)).rejects.toThrow('You may not hide prizes yet.')
  facade.set({ wallet: { signRecord: undefined } })
  await expect(hidePrize(prize)).rejects.toThrow('This wallet cannot sign here.')
})
