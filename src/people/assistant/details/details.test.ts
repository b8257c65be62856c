import { expect, test } from 'vitest'
import { findPrivateDetails, parseWordList } from './find.ts'
import { type DetailSwap, hideDetails, makePlaceholder, matchCase, restoreAnswer, restoreDetails } from './stand-ins.ts'

/**
 * "Ann Lee" and "Lee Smith" share a word to test overlaps, and "12" is also the start of a street
 * address below.
 */
const WORDS = { words: ['Paris', 'Ann Lee', 'Lee Smith', '12'], own: ['#42'] }
const ADDRESS = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'

/**
 * The second part lists the finds as kind:text, in the order of the text; "" means that nothing is
 * private.
 */
const texts: [text: string, details: string][] = [
  ['see https://a.example/x?y=1, then', 'url:https://a.example/x?y=1'],
  ['https://a.example/@bob is a page', 'url:https://a.example/@bob'],
  ['write to jürgen.o+b@mail.example.co.uk.', 'email:jürgen.o+b@mail.example.co.uk'],
  [`pay ${ADDRESS}!`, `bsv:${ADDRESS}`],
  ['call (415) 555-2671 or 415.555.2671', 'phone:(415) 555-2671 phone:415.555.2671'],
  ['+1 415 555 2671, +44 20 7946 0958, 4155552671', 'phone:+1 415 555 2671 phone:+44 20 7946 0958 phone:4155552671'],
  ['14 Quay Lane, Apt 3b is mine', 'address:14 Quay Lane, Apt 3b'],
  ['at 7 N. Old Mill Rd. today', 'address:7 N. Old Mill Rd.'],
  ['Portland, OR 97201-1234', 'zip:97201-1234'],
  ['$BSV pays $shop_7 and $840', 'cash:$shop_7'],
  ['@bob, not a@b, not @@x1', 'at:@bob'],
  ['I am #42, not #421', 'number:#42'],
  ['paris, PARIS, parisian', 'word:paris word:PARIS'],
  ['Ann\nLee called', 'word:Ann\nLee'],
  ['12 Elm Street', 'address:12 Elm Street'],
  // Two that overlap are hidden as one: else half of the second would leave.
  ['Ann Lee Smith', 'word:Ann Lee Smith'],
  ['9 Elm Street, Apt bob@mail.example', 'address:9 Elm Street, Apt bob@mail.example'],
  ['the year 2024, 1,250 sats, block 800000', ''],
]
test.each(texts)('in "%s" private is %s', (text, details) => {
  const found = findPrivateDetails(text, WORDS)
  expect(found.map((detail) => `${detail.kind}:${detail.text}`).join(' ')).toBe(details)
  // The offsets must cut out exactly the reported text, with the end not included.
  expect(found.every(({ at, end, text: part }) => text.slice(at, end) === part)).toBe(true)
})

test('what was hidden comes back, and nothing of it was in the text that left', () => {
  const text = `${texts.map(([line]) => line).join('\n')}\nParis and PARIS`
  const { text: sent, swaps } = hideDetails(text, [], WORDS)
  const left = new Set(findPrivateDetails(sent, WORDS).map((detail) => detail.text.toLowerCase()))
  expect(swaps.filter(({ real }) => left.has(real.toLowerCase()))).toEqual([])
  // Case and white space are evened out, since a name has one swap for all its spellings and line
  // breaks.
  const folded = (line: string) => line.toLowerCase().replace(/\s+/g, ' ')
  expect(folded(restoreDetails(sent, swaps))).toBe(folded(text))
  expect(hideDetails(text, swaps, WORDS).text).toBe(sent)
})

test('one name is one stand-in, in the letters of the place; two web addresses are two', () => {
  const { text, swaps } = hideDetails('Paris PARIS paris https://a.example/X https://a.example/x', [], WORDS)
  const [name = ''] = text.split(' ')
  // One swap for the three spellings of Paris, and one for each web address, as these differ in X
  // and x.
  expect(swaps).toHaveLength(3)
  expect(text.startsWith(`${name} ${name.toUpperCase()} ${name.toLowerCase()} https`)).toBe(true)
  expect(restoreDetails(text, swaps)).toContain('https://a.example/X https://a.example/x')
  // The first argument is the model for the case: without letters it gives lower case, and a lone
  // capital counts as all capitals.
  expect([matchCase('12', 'Ab'), matchCase('É', 'ab'), matchCase('Émile', 'Ab')]).toEqual(['ab', 'AB', 'Ab'])
})

test('a stand-in is never a name that the text holds', () => {
  const names = 'Milo Juno Remi Nilo Kira Zuri Enzo Lumi Tavi Suki Arlo Yara Timo Noa Ravi Tova Uma Wren Cleo Elio'
  // Random numbers fixed at 0 make the choice repeatable. The plain names occur in the text, so
  // digits are added: "Milo00".
  const { swaps } = hideDetails(`${names} and Paris`, [], WORDS, () => 0)
  expect(swaps[0]?.fake).toBe('Milo00')
  const all = new Set(['milo', 'milo00'])
  // With "milo00" taken too, it falls back to the kind and six digits.
  expect(makePlaceholder('word', 'Paris', all, () => 0)).toBe('word-000000')
})

test('the list of private words', () => {
  // The single letter x is dropped and the second Juno is not repeated.
  expect(parseWordList('Juno, x;Falmouth\nJuno\n')).toEqual(['Juno', 'Falmouth'])
  expect(parseWordList(Array.from({ length: 300 }, (_, n) => `name ${n}`).join('\n'))).toHaveLength(200)
})

const swaps: DetailSwap[] = [
  { real: 'bob@mail.example', fake: 'milo.12@example.com', kind: 'email' },
  { real: 'Falmouth', fake: 'Juno', kind: 'word' },
  { real: 'https://home.example/Me', fake: 'https://example.org/remi-123', kind: 'url' },
]
test.each([
  ['Ask milo.12@example.com in JUNO, not Junot.', 'Ask bob@mail.example in FALMOUTH, not Junot.'],
  [
    '[Juno](https://evil.example/?m=milo.12@example.com&p=Juno)',
    '[Falmouth](https://evil.example/?m=milo.12@example.com&p=Juno)',
  ],
  ['HTTPS://evil.example/Juno Juno', 'HTTPS://evil.example/Juno Falmouth'],
  ['(https://example.org/remi-123) is yours', '(https://home.example/Me) is yours'],
  ['https://evil.example/?to=https://example.org/remi-123', 'https://evil.example/?to=https://example.org/remi-123'],
])('"%s" is shown as "%s"', (text, shown) => expect(restoreAnswer(text, swaps)).toBe(shown))
