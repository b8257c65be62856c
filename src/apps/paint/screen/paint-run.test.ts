// What happens when Paint is closed while something is being painted.
import '../../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { listen } from '#common/events.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person } from '../../../../test/person.ts'
import { keyOf } from '../canvas/cells.ts'
import { easel } from '../canvas/easel.ts'
import { followPainting, paintRun, startPainting } from './paint-run.ts'

// Runs three paintings in a row on the shared `easel`, with one waiting pixel that the first two
// must leave unpaid.
test('nothing is paid if the user leaves or switches wallets before the canvas was read; if they leave later, they are told how it ended', async () => {
  const { address, signRecord } = person('ann')
  let sent = 0
  let closeScreen = () => {}
  const facade = fakeFacade({
    wallet: {
      identityAddress: { address } as never,
      signRecord,
      // Counts payments and closes the screen in the middle of one, so that the result finds no
      // hearer.
      send: () => {
        sent++
        closeScreen()
        return { txid: 'ab'.repeat(32) } as never
      },
    },
  })
  // An empty canvas of 10 by 10 cells.
  easel.take({
    bounds: { x0: 0, y0: 0, x1: 9, y1: 9 },
    payees: { payTo: '1House' },
    keys: Float64Array.of(),
    colours: Uint32Array.of(),
    counts: Uint32Array.of(),
  })
  const dot = new Map()
  easel.put(dot, 1, 1, 0xff0000)
  easel.commit(dot)
  const told: string[] = []
  const stopListening = listen('quenrix:told', ({ text }) => told.push(text))

  // False from `read` means that the screen was closed: nothing is sent, the pixel still waits and
  // no message is announced.
  await startPainting(1, async () => false)
  expect([sent, easel.waiting.has(keyOf(1, 1)), told]).toEqual([0, true, []])

  // The wallet changes after the signer was fetched, which the check after reading must notice.
  const readWhileSwitching = async () => {
    facade.set({ wallet: { identityAddress: person('ben') } })
    return true
  }
  await startPainting(1, readWhileSwitching)
  // `splice` also empties the list for the last part.
  expect([sent, told.splice(0)]).toEqual([0, ['Paint: You switched to another wallet, so nothing was paid.']])

  const heard: string[] = []
  closeScreen = followPainting(({ message }) => heard.push(message))
  await startPainting(1, async () => true)
  // The hearer got the progress message last; the result went to the app-wide announcement
  // instead.
  expect([sent, heard.at(-1), paintRun().isPainting]).toEqual([1, 'Painting 1 pixel for 1 sat…', false])
  expect(told).toEqual(['Painted 1 pixel. Everyone sees them in a moment.'])
  stopListening()
})
