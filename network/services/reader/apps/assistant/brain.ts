// The node's answers. They are canned, but use everything that a real node can do. Tests put their own in their place.

interface Page {
  kind: string
  title: string
  subject: string
  text: string
}

/** What a node writes in one go. */
export interface Reply {
  text: string
  pages?: readonly Page[]
  /** The node stops after the text, and waits for this tool's result. */
  use?: { name: string; input: string }
  /** The stream ends without its last line, or with an error, once the text is out. */
  ending?: 'cut' | { error: string }
}

export interface Step {
  said: string
  result: string
}

/** What the search finds besides the pages that people wrote. */
export const PAGES: readonly Page[] = [
  {
    kind: '',
    title: 'Renting by the water',
    subject: 'renting-by-the-water',
    text: 'A shed on the water is let with its slip. Write down who mends the slip after a storm, and who insures what lies there.',
  },
  {
    kind: 'dravo',
    title: 'Harbour law',
    subject: 'harbour-law',
    text: 'The harbour master may ask for a berth to be cleared within a day. Rent is owed for the whole month all the same.',
  },
  {
    kind: 'taught',
    title: 'Sourdough in the freezer',
    subject: '',
    text: 'Three months at its best, six if the bag is tight. Toast the slices straight from the freezer.',
  },
]

const LIGHTHOUSE = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300"><defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="#171838"/><stop offset="1" stop-color="#6b4a78"/></linearGradient></defs><path fill="url(#s)" d="M0 0h400v200H0z"/><path fill="#1b1b3f" d="M0 198h400v102H0z"/><path fill="#f4ecd0" fill-opacity=".35" d="M114 62l286-34v70z"/><path fill="#17132f" d="M0 250q60-60 140-50t130 100H0z"/><path fill="#f3eee2" d="M96 76h32l6 124H90z"/><path fill="#c6403f" d="M94 104h36l2 28H93zM91 160h42l1 28H90z"/><path fill="#ffd87a" d="M100 54h24v20h-24z"/><circle cx="320" cy="48" r="20" fill="#f4ecd0"/><circle cx="329" cy="42" r="18" fill="#1d1d42"/></svg>`

const CLOCK = `<!doctype html><title>A clock</title><style>body{display:grid;place-items:center;min-height:100vh;margin:0;background:#f6efe2;color:#2b2320;font:600 4rem system-ui}</style><time></time><script>const tell=()=>{document.querySelector('time').textContent=new Date().toLocaleTimeString()};tell();setInterval(tell,1000)</script>`

const fenced = (language: string, body: string): string => `\`\`\`${language}\n${body}\n\`\`\``

/**
 * Which tool a question needs: for sums and amounts, for things on the chain, and for everything else that can be
 * looked up.
 */
const CALLS: readonly [RegExp, string][] = [
  [/\d[\d.,]*\s*(?:[a-z°/]+\s+(?:in|to)\s+[a-z°/]+|[-+*/^]\s*[\d(][-+*/^().,\d\s]*)/i, 'math'],
  [/#\d+|\$[a-z]\w+|\b1[1-9A-HJ-NP-Za-km-z]{25,34}\b|\b[0-9a-f]{64}\b/i, 'chain'],
  [/(?<=\b(?:look up|search for) ).+?(?=[?.]|$)/i, 'dravo'],
]

export function answerOf(question: string, steps: readonly Step[]): Reply {
  const last = steps.at(-1)
  if (last) return { text: `Here is what I found: ${last.result.split(' = ').at(-1)}` }
  if (/\bdraw\b/i.test(question)) return { text: `Lamp lit, moon out.\n\n${fenced('svg', LIGHTHOUSE)}` }
  if (/\bclock\b/i.test(question)) return { text: `It runs by itself.\n\n${fenced('html', CLOCK)}` }
  for (const [form, name] of CALLS) {
    const input = form.exec(question)?.[0].trim()
    if (input) return { text: 'Let me look.', use: { name, input } }
  }
  return {
    pages: PAGES.slice(0, 2),
    text: [
      'For a shed on the water, **write down**:',
      [
        '1. What may be kept there, and who insures it [1]',
        '2. Who mends the slip after a storm [2]',
        '3. The rent in dollars, paid in BSV at the price of that day',
        '4. How either of you can end it: one month, in writing',
      ].join('\n'),
    ].join('\n\n'),
  }
}
