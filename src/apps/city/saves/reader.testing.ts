// Runs the network's reader in the test's own thread, so that a test can play thousands of cities and lose answers
// without waiting.
import 'fake-indexeddb/auto'
import '../../../../test/page-in-node.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { answerer } from '../../../../network/service.ts'
import { reader } from '../../../../network/services/reader.ts'
import { newWorld, type World } from '../../../../network/world.ts'
import { type FakeFacade, fakeFacade } from '../../../../test/fake-facade.ts'
import { type person, walletOf } from '../../../../test/person.ts'

/**
 * What goes wrong with a request. In this order: it is refused; it never arrives; its answer is lost; the reader deals
 * with it only after the app has given up; the app closes before the answer arrives; a host in front of the reader
 * replaces its answer.
 */
export type Trouble = 'refused' | 'dropped' | 'lost' | 'late' | 'killed' | 'senseless'

export interface NearReader {
  world: World
  /** Whether no request gets through. */
  silent: boolean
  /**
   * Makes this happen once, to the next request whose address contains `part`. With "killed", resolves when the reader
   * has dealt with that request.
   */
  trouble(part: string, trouble: Trouble | null): Promise<void>
  close(): void
}

const HOST = 'https://reader.example'

/** A reader whose land has at least this many districts. */
export function openReader(emptyBlocks = 40): NearReader {
  const world = newWorld({ emptyBlocks })
  const closed = new AbortController()
  const answer = answerer(reader.routes(world, closed.signal))
  let next: { part: string; trouble: Trouble | null; hits: () => void } | null = null
  const waiting: (() => Promise<unknown>)[] = []
  const noAnswer = () => new TypeError('Failed to fetch')

  setHosts({ reader: HOST, fallbackReader: HOST })
  const putBack = answerRequests(async (url, { signal: _, ...init } = {}) => {
    if (near.silent) throw noAnswer()
    const request = new Request(url, init)
    const { pathname } = new URL(url)
    const work = () => answer(request, pathname, {})
    const hit = next && url.includes(next.part) ? next : null
    if (hit) next = null
    const trouble = hit?.trouble
    if (trouble === 'refused') return Response.json({ error: 'The house is closed.' }, { status: 403 })
    if (trouble === 'dropped') throw noAnswer()
    if (trouble === 'late') {
      waiting.push(work)
      throw noAnswer()
    }
    // Late requests are dealt with before the next one that changes anything.
    if (init.method === 'POST') for (const one of waiting.splice(0)) await one()
    const response = await work()
    if (trouble === 'lost') throw noAnswer()
    if (trouble === 'senseless') return Response.json({ status: 'maintenance' })
    hit?.hits()
    if (trouble === 'killed') return new Promise(() => {})
    return response
  })
  const near: NearReader = {
    world,
    silent: false,
    trouble: (part, trouble) =>
      new Promise((hits) => {
        next = { part, trouble, hits }
      }),
    close() {
      closed.abort()
      putBack()
    },
  }
  return near
}

/** Makes somebody the holder of these plots, and puts their wallet into the page. */
export async function settlePlots(
  { world }: NearReader,
  who: ReturnType<typeof person>,
  parcels: string[],
): Promise<FakeFacade> {
  world.reader.free.add(who.address)
  const deed = await who.signRecord({ p: 'morvik-deed', parcels, t: unixNow() })
  world.main.pay([{ script: fromHex(recordScript(deed.p, deed)), satoshis: 0 }])
  return fakeFacade({ wallet: walletOf(world, who) })
}
