// Oramel: answers that stream in, the tab for them, the search, and the founders' side.
import { addressOf } from '#chain/keys/address.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { fromHex } from '#common/bytes.ts'
import { now, pause } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { newId } from '#common/random.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { type Call, Refused, recordIn } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { isFounder } from '../../signed.ts'
import type { AppService } from '../apps.ts'
import { PAGES, type Reply, type Step } from './brain.ts'
import { AssistantDesk } from './desk.ts'
import { DEFAULTS, type Fields, LIMITS, writeVersion } from './mind.ts'

const FRESH_MS = 600_000

/** Who signed a call, and its record. The assistant's records carry their time in milliseconds. */
async function signedIn(call: Call, kind: string): Promise<{ address: string; record: Record<string, unknown> }> {
  const record = (await recordIn(call)) as SignedRecord & Record<string, unknown>
  if (record.p !== kind || !isSigned(record)) throw new Refused(403, { error: 'That signature does not check out.' })
  if (!(Math.abs(now() - Number(record.t)) <= FRESH_MS))
    throw new Refused(400, { error: 'That was not signed just now.' })
  return { address: addressOf(fromHex(record.pub)), record }
}

/** Streams a node's words, a few letters at a time. */
function streamed(
  { text, ending, pages = [] }: Reply,
  head: object,
  end: () => object,
  { wordsPerSecond }: AssistantDesk,
  closed: AbortSignal,
): Response {
  const encoder = new TextEncoder()
  let isHeard = true
  const lines = async (controller: ReadableStreamDefaultController<Uint8Array>) => {
    const write = (line: object) => controller.enqueue(encoder.encode(`${JSON.stringify(line)}\n`))
    write({ pages: pages.map(({ kind, title, subject }) => ({ kind, title, subject })), ...head })
    for (const s of text.match(/\s*\S{1,12}|\s+$/g) ?? []) {
      if (!isHeard) return
      write({ s })
      if (Number.isFinite(wordsPerSecond)) await pause(1000 / wordsPerSecond, closed)
    }
    if (ending !== 'cut') write(ending ?? end())
    controller.close()
  }
  const body = new ReadableStream<Uint8Array>({
    start: (controller) => void lines(controller).catch((error) => controller.error(error)),
    cancel: () => {
      isHeard = false
    },
  })
  return new Response(body, { headers: { 'content-type': 'application/x-ndjson', 'cache-control': 'no-store' } })
}

async function answer(world: World, desk: AssistantDesk, call: Call, closed: AbortSignal): Promise<Response> {
  const { address, record } = await signedIn(call, 'oramel-chat')
  desk.heard.push(JSON.stringify(record))
  if (!desk.up) throw new Refused(503, { error: 'No node is on right now.', down: true })
  const account = desk.account(address)
  const token = pick(record, 'more', 'token')
  if (token !== undefined && desk.tokens.get(String(token)) !== address)
    throw new Refused(400, { error: 'That answer cannot go on any more. Ask again.' })
  const isFree = isFounder(world, address) || desk.free(address) > 0
  if (token === undefined && !desk.asksAtEnd && account.tab > 0 && account.tab >= desk.tabMax)
    throw new Refused(402, { error: 'Your answers so far are to be paid.', payTo: desk.payTo(address) })
  desk.tokens.delete(String(token))

  const messages = record.messages as { role: string; content: string }[]
  const steps = (pick(record, 'more', 'steps') ?? []) as Step[]
  const reply = desk.reply(messages.at(-1)?.content ?? '', steps)
  const { use } = reply
  const before = use ? `${reply.text}\n\n` : reply.text
  const text = use ? `${before}\`\`\`use\n${use.name}: ${use.input}\n\`\`\`` : reply.text
  const end = () => {
    // An answer is counted once, however many tools it takes.
    const cost = isFree || use ? 0 : desk.price
    if (!use) account.asked++
    account.tab += cost
    const more = use && newId()
    if (more) desk.tokens.set(more, address)
    return {
      free: desk.free(address),
      cost,
      ...(use && { use: { ...use, at: before.length }, more }),
      ...(desk.asksAtEnd && account.tab >= desk.tabMax && { payTo: desk.payTo(address) }),
    }
  }
  return streamed({ ...reply, text }, { free: desk.free(address) }, end, desk, closed)
}

async function founderIn(world: World, call: Call, kind: string): Promise<Record<string, unknown>> {
  const { address, record } = await signedIn(call, kind)
  if (!isFounder(world, address)) throw new Refused(403, { error: 'Only founders see this.' })
  return record
}

const MIND_FIELDS = ['core', 'voice', 'rules', 'temperature', 'maxTokens', 'k'] as const

export const assistant: AppService<AssistantDesk> = {
  desk: () => new AssistantDesk(),
  routes: (world, desk, closed) => ({
    'GET /api/oramel/live': () => ({
      up: desk.up,
      nodes: desk.up ? desk.nodes : 0,
      busy: desk.busy,
      freePerDay: desk.freePerDay,
    }),
    'GET /api/oramel/price': ({ query }) => {
      const address = query.get('addr') ?? ''
      return isFounder(world, address) ? { founder: Math.min(...(world.numbers.get(address) ?? [])) } : {}
    },
    'GET /api/oramel/personalities': () => ({
      personalities: [
        { id: 'oramel', name: 'Oramel' },
        { id: 'harbour', name: 'The harbour master' },
      ],
    }),
    'GET /api/oramel/search': ({ query }) => {
      const asked = query.get('q') ?? ''
      desk.searched.push(asked)
      const words = asked.toLowerCase().match(/\p{L}{4,}/gu) ?? []
      const fits = ({ title, text }: { title: string; text: string }) =>
        words.some((word) => `${title} ${text}`.toLowerCase().includes(word))
      return { pages: PAGES.filter(fits).slice(0, Number(query.get('k') ?? 6)) }
    },
    'POST /api/oramel/chat': (call) => answer(world, desk, call, closed),
    'POST /api/oramel/paid': async (call) => {
      const { address, record } = await signedIn(call, 'oramel-paid')
      const tab = desk.take(world, address, String(record.txid))
      if (tab === null) throw new Refused(404, { error: 'The chain has no such payment.' })
      return { tab }
    },
    'POST /api/oramel/dash': async (call) => {
      await founderIn(world, call, 'oramel-dash')
      const { mind, answers } = desk
      return {
        mind: mind.fields,
        limits: LIMITS,
        defaults: DEFAULTS,
        configured: true,
        live: {
          ok: desk.up,
          brain: { name: 'Oramel 26B', file: 'oramel-26b.gguf', size: 16_800_000_000 },
          gpu: 'a card of 24 GB',
          busy: desk.busy,
          waiting: 0,
          parallel: 8,
          served: 41_208 + answers,
        },
        answers: { today: answers, people: desk.people, ever: 81_234 + answers },
        paid: { week: 4_120_000 },
        price: { answer: desk.price, free: desk.freePerDay },
        v: mind.versions[0]?.v ?? null,
        txid: mind.versions[0]?.txid ?? null,
        versions: mind.versions.map(({ v, t, why, txid }) => ({ v, t, why, txid })),
      }
    },
    'POST /api/oramel/dash/mind': async (call) => {
      const record = await founderIn(world, call, 'oramel-dash-mind')
      const changed = MIND_FIELDS.filter((name) => name in record)
      if (changed.length === 0) throw new Refused(400, { error: 'Nothing is changed.' })
      const changes = Object.fromEntries(changed.map((name) => [name, record[name]])) as Partial<Fields>
      return { v: await writeVersion(world, desk.mind, changes, `changed ${changed.join(', ')}`) }
    },
    'POST /api/oramel/dash/back': async (call) => {
      const { v } = await founderIn(world, call, 'oramel-dash-back')
      const old = desk.mind.versions.find((version) => version.v === v)
      if (!old) throw new Refused(404, { error: 'There is no such version.' })
      return { v: await writeVersion(world, desk.mind, old.fields, `version ${v} again`) }
    },
    'POST /api/oramel/taught/waiting': async (call) => {
      const { address } = await signedIn(call, 'oramel-waiting')
      const { waiting, open } = desk.mind
      return isFounder(world, address) ? { keeper: true, waiting, open } : { keeper: false, waiting: [], open: [] }
    },
    'POST /api/oramel/taught/decide': async (call) => {
      const { id, ok } = await founderIn(world, call, 'oramel-decide')
      const { mind } = desk
      const kept = mind.waiting.filter((taught) => taught.id === id && ok === true)
      mind.waiting = mind.waiting.filter((taught) => taught.id !== id)
      mind.open = [...mind.open.filter((taught) => taught.id !== id), ...kept]
      return {}
    },
  }),
}
