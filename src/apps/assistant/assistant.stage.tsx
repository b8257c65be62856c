// The assistant: &at=drawing|owed|list opens another conversation or the list of them, &state=empty|failed|slow shows
// that state, and &founder=1 adds the founders' page, which &at=brain opens.
import { now } from '#common/clock.ts'
import { answerOf } from '../../../network/services/reader/apps/assistant/brain.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import { IDENTITY } from '../../../test/samples.ts'
import Assistant from './assistant.tsx'

/**
 * In milliseconds, the unit of `now()`; the times in the server answers below are divided by 1000,
 * so they are in seconds.
 */
const HOUR = 3_600_000
/**
 * `RENT` joins these pages with the text of the same `answerOf('', [])` call, so its citations are
 * counted against the pages that came with them.
 */
const pages = answerOf('', []).pages ?? []
const drawn = answerOf('draw', []).text

const swaps = [
  { real: 'Juno', fake: 'Milo', kind: 'word' },
  { real: '14 Quay Lane', fake: '212 Cedar Lane', kind: 'address' },
]
/**
 * `q` holds the real details and `sent` the fake ones from `swaps`; `hidden` matches the two
 * swaps. The sum appears in both `a` and `tools`, so change them together: 840 / 25 = 33.6.
 */
const RENT = {
  q: 'Juno wants to rent my boat shed at 14 Quay Lane for $840 a month. What is that in BSV, and what belongs in the contract?',
  sent: 'Milo wants to rent my boat shed at 212 Cedar Lane for $840 a month. What is that in BSV, and what belongs in the contract?',
  hidden: 2,
  a: `\`\`\`use\nmath: 840 usd in bsv\n\`\`\`\n\nThat is **33.6 BSV** a month at today's price. ${answerOf('', []).text}`,
  tools: [{ name: 'math', input: '840 usd in bsv', found: '840 usd = 33.6 BSV (at $25.00 a BSV)' }],
  pages,
  cost: 24_000,
}
/**
 * The second question has `err` in place of `a` and `cost`, which gives the stage a conversation
 * that ends in a refusal.
 */
const BREAD = [
  {
    q: 'How long does sourdough keep if I freeze it sliced?',
    a: 'Three months at its best, six if the bag is tight. Freeze it the day you bake it, and toast the slices straight from the freezer: thawed first, they turn leathery.',
    cost: 24_000,
  },
  {
    q: 'And the starter, while I am away for two weeks?',
    err: "Oramel's answers so far come to 96,000 sats: add a little BSV to this wallet to keep asking.",
  },
]
const LIGHTHOUSE = [
  { q: 'Draw the lighthouse from my story.', a: drawn, cost: 0 },
  { q: 'Now at night, with a boat coming home.', a: drawn, cost: 24_000 },
]

/**
 * Only the first conversation carries `swaps`, and the last has nothing said in it, so both
 * optional details and an empty conversation are covered.
 */
const CONVOS = [
  { id: 'a', title: 'Renting out the boat shed', said: [RENT], swaps },
  { id: 'b', title: 'A lighthouse for the story', said: LIGHTHOUSE },
  { id: 'c', title: 'Sourdough and the freezer', said: BREAD },
  { id: 'd', title: 'Knots that hold when wet', said: [] },
]

const wanted = new URLSearchParams(location.search)
const isEmpty = wanted.get('state') === 'empty'
/**
 * The keys name the stored parts: the loop below writes one entry for each, and `oramelOpen` looks
 * contents up by the same names. The conversations are dated 0, 20, 40 and 60 hours back, newest
 * first.
 */
const kept: Readonly<Record<string, unknown>> = {
  chats: isEmpty ? [] : CONVOS.map((convo, at) => ({ ...convo, t: now() - at * 20 * HOUR })),
  you: { note: 'I mend boats and bake. Short answers, please, and metric.', words: 'Juno\nFalmouth' },
}
// Runs when the module loads, before anything is drawn. The entries only mark that a part exists;
// the contents come from `kept`.
for (const part of Object.keys(kept))
  localStorage.setItem(`quenrix.oramel.${part}.${IDENTITY.address}`, `sealed:${part}`)

const MIND = { core: 'You are Oramel.', voice: 'Warm and dry.', rules: 'Name the page.' }

/**
 * The price answer depends on `founder` being present in the address at all, so `&founder=0`
 * counts as well.
 */
export const Oramel = () => (
  <AppStage
    answers={{
      '/api/oramel/live': { up: true, nodes: 12, busy: 3, freePerDay: 3 },
      '/api/oramel/price': wanted.has('founder') ? { founder: 1 } : {},
      '/api/holders': { holders: [] },
      '/api/oramel/dash': {
        mind: { ...MIND, temperature: 0.7, maxTokens: 1024, k: 4 },
        limits: { core: 4000, voice: 1000, rules: 4000 },
        defaults: { ...MIND, voice: 'Dry.' },
        live: {
          ok: true,
          brain: { name: 'Oramel 26B', size: 16_800_000_000 },
          gpu: 'a card of 24 GB',
          busy: 3,
          served: 41_208,
        },
        answers: { today: 312, people: 97, ever: 81_234 },
        paid: { week: 4_120_000 },
        price: { answer: 24_000, free: 3 },
        v: 2,
        txid: 'ab'.repeat(32),
        versions: [
          { v: 2, t: now() / 1000 - 4000, why: 'changed voice', txid: 'ab'.repeat(32) },
          { v: 1, t: now() / 1000 - 400_000, why: '' },
        ],
      },
      '/api/oramel/taught/waiting': {
        keeper: true,
        waiting: [{ id: 1, q: 'When does the ferry leave?', a: 'At seven, and whenever it is full.' }],
        open: [{ id: 2, q: 'Who keeps the lantern?', a: 'Whoever was last home.', made: now() / 1000 - 200_000 }],
      },
    }}
    empty={{ '/api/oramel/live': { up: false } }}
    ways={{
      drawing: ['Conversations', 'A lighthouse', 'Drawing'],
      owed: ['Conversations', 'Sourdough'],
      list: ['Conversations'],
      brain: ['Brain'],
    }}
    facade={{
      wallet: {
        // Ignores the stored text and picks by the name of the part, so a new part must be added
        // to `kept` to have contents here.
        oramelOpen: (part) => JSON.stringify(kept[part]),
        // Hands the text back unchanged and leaves `kept` alone, so opening a part again gives the
        // contents it started with.
        oramelSeal: (text) => text,
        // `pub` and `sig` come after the spread, so they replace fields of the same name in the
        // record.
        signRecord: (record) => ({ ...record, pub: IDENTITY.pub, sig: '' }),
      },
    }}
    app={() => <Assistant />}
  />
)
