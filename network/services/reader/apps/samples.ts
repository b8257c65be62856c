// The first small apps and the first site on the local chain, so that nobody starts with empty shelves.

import { NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { packSite } from '#people/sites/store/site-pack.ts'
import { type Tod, writeTod } from '#people/sites/tods.ts'
import { inscribe } from '../../../assets.ts'
import type { World } from '../../../world.ts'
import { HOUSE_ADDRESS, HOUSE_KEY } from '../house.ts'

/**
 * Both small apps put this into their own style tag through the template strings below, so a
 * change here restyles the two at once.
 */
const STYLE =
  'body{display:grid;place-content:center;gap:16px;height:100vh;margin:0;text-align:center;font:600 1.25rem system-ui;background:#f6efe2;color:#2b2420}button{padding:16px 28px;border:0;border-radius:14px;background:#5c9150;color:#fff;font:inherit}b{font-size:4rem}'

/**
 * Each page is whole in itself, with its style and script inline. In the tea timer, `end` stays 0
 * until the first press, which keeps 3:00 on show; with 65 seconds left it reads 1:05, the seconds
 * padded to two digits. The dice throw numbers from 1 to 6, and n - 1 picks the face, which works
 * because each face is a single UTF-16 unit. The best sum is kept as text and turned back into a
 * number on loading.
 */
const TODS: readonly Tod[] = [
  {
    name: 'tea-timer',
    title: 'Tea timer',
    glyph: '🍵',
    about: 'three minutes, then it turns bitter',
    page: `<!doctype html><style>${STYLE}</style><b id="left">3:00</b><button id="start">Start</button>
<script>
let end = 0
start.onclick = () => { end = Date.now() + 180000 }
setInterval(() => {
  const s = Math.max(0, Math.round((end - Date.now()) / 1000))
  if (end) left.textContent = s ? Math.floor(s / 60) + ':' + String(s % 60).padStart(2, '0') : 'Tea!'
}, 250)
</script>`,
  },
  {
    name: 'dice-for-five',
    title: 'Dice for five',
    glyph: '🎲',
    about: 'five dice, and it remembers your best throw',
    page: `<!doctype html><style>${STYLE}</style><b id="dice">⚀⚀⚀⚀⚀</b><span id="best"></span><button id="roll">Roll</button>
<script>
let most = 0
quenrix.ask('values').then(({ values }) => { most = Number(values.most || 0); show() })
const show = () => { best.textContent = most ? 'Best: ' + most : '' }
roll.onclick = () => {
  const thrown = Array.from({ length: 5 }, () => 1 + Math.floor(Math.random() * 6))
  dice.textContent = thrown.map((n) => '⚀⚁⚂⚃⚄⚅'[n - 1]).join('')
  const sum = thrown.reduce((a, b) => a + b)
  if (sum > most) { most = sum; quenrix.ask('keep', { name: 'most', value: String(sum) }); show() }
}
</script>`,
  },
]

/**
 * The labels in the map repeat four fields of the same tod that goes into the body, so the two
 * agree as long as both are taken from this one object.
 */
const inscribeTod = ({ main }: Pick<World, 'main'>, tod: Tod, owner = HOUSE_ADDRESS): string =>
  inscribe(main, owner, {
    contentType: 'text/html',
    body: writeTod(tod),
    map: {
      subType: 'collectionItem',
      collectionId: NETWORK_COLLECTIONS.tods.id,
      app: 'quenrix',
      type: 'tod',
      name: tod.name,
      title: tod.title,
      glyph: tod.glyph,
      about: tod.about,
    },
  })

/**
 * Nothing here looks for earlier copies, so each call inscribes the whole list again, in the order
 * of TODS and for the default owner.
 */
export const firstTods = (world: Pick<World, 'main'>): void => {
  for (const tod of TODS) inscribeTod(world, tod)
}

/**
 * The relative links must match the keys of `files` in `firstSite`: style.css, boats.html and
 * pier.js. The ids `say` and `said` matter too, since pier.js reaches both elements by those names
 * as globals.
 */
const PAGE = `<!doctype html><html lang="en"><head><meta name="viewport" content="width=device-width"><link rel="stylesheet" href="style.css"><title>The north pier</title></head>
<body><h1>The north pier</h1><p>Boats that tie up here, and when they leave. <a href="boats.html">All boats</a></p>
<button id="say">Say hello to the harbour</button><p id="said"></p><script src="pier.js" defer></script></body></html>`

/** Makes a public site of a few files; returns its address. */
export async function firstSite({ main }: Pick<World, 'main'>): Promise<string> {
  const files = {
    'index.html': PAGE,
    'boats.html':
      '<!doctype html><link rel="stylesheet" href="style.css"><h1>Boats</h1><p>Ada, Heron, Lio. <a href="index.html">The pier</a></p>',
    'style.css':
      'body{margin:0;padding:32px 24px;font:1.125rem/1.6 Georgia,serif;background:#12303f;color:#ffe9c4}a{color:#ffd27a}button{padding:14px 20px;border:0;border-radius:12px;background:#ffd27a;font:inherit}',
    'pier.js':
      "say.onclick = () => quenrix.ask('post', { text: 'Hello, harbour!' }).then(() => { said.textContent = 'The harbour heard you.' }, (error) => { said.textContent = error.message })",
  }
  // Packing is asynchronous and has to finish first, since its result is the body of the
  // inscription. The manifest names the owner by public key in hex, whereas the inscription itself
  // goes to the address of the house.
  const body = await packSite({
    manifest: {
      kind: 'site',
      site: '00'.repeat(16),
      owner: toHex(publicKeyOf(HOUSE_KEY)),
      name: 'The north pier',
      about: 'boats, and when they leave',
    },
    files: new Map(Object.entries(files).map(([path, text]) => [path, utf8(text)])),
  })
  return `chain:${inscribe(main, HOUSE_ADDRESS, { contentType: 'application/json', body, map: { type: 'site', name: 'The north pier' } })}`
}
