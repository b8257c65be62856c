import { expect, test } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import { findPrivateDetails, parseWordList } from './find.ts'
import { type DetailSwap, hideDetails, makePlaceholder, matchCase, restoreAnswer, restoreDetails } from './stand-ins.ts'

/**
 * The entries collide on purpose. Two names share "Lee", so "Ann Lee Smith" matches both and must
 * come out as one detail. "12" is also a house number, so "12 Elm Street" must be found as an
 * address and not as a word.
 */
const WORDS = { words: ['Paris', 'Ann Lee', 'Lee Smith', '12'], own: ['#42'] }
const ADDRESS = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'

/**
 * Details are written as kind:text, in the order in which they stand in the text. For the card
 * row, the sum in isCard is 8 + 14 + 8 = 30, which 10 divides. With a 2 as the last digit it is
 * 31, so nothing is found.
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
  // Two details that overlap are hidden as one, or half of the second would be sent.
  ['Ann Lee Smith', 'word:Ann Lee Smith'],
  ['9 Elm Street, Apt bob@mail.example', 'address:9 Elm Street, Apt bob@mail.example'],
  [
    'my card 4111 1111 1111 1111 and DE89 3704 0044 0532 0130 00 too',
    'key:4111 1111 1111 1111 key:DE89 3704 0044 0532 0130 00',
  ],
  // The check digit of this number is wrong, so it is not the number of a card.
  ['order 4111 1111 1111 1112', ''],
  ['the year 2024, 1,250 sats, block 800000', ''],
]
test.each(texts)('finds the private details in "%s": %s', (text, details) => {
  const found = findPrivateDetails(text, WORDS)
  // Comparing one joined string checks the kinds, the number of details and their order at once.
  expect(found.map((detail) => `${detail.kind}:${detail.text}`).join(' ')).toBe(details)
  // The offsets count in the text as it was passed in, and `end` is exclusive. A detail that was
  // returned in a normalised form would fail here.
  expect(found.every(({ at, end, text: part }) => text.slice(at, end) === part)).toBe(true)
})

/**
 * "bob" and "tanner" are not on this list, so the rows below that mention them pass only if the
 * address, handle or link around them is recognised.
 */
const OWN = { words: ['Juno Halloran', 'José', 'Straßer', '太郎', 'Иван', 'תל אביב', '민수', 'Łódź'], own: ['#42'] }
// Each row has a text and fragments that must be gone from it. The fragments are short, so that a
// detail that is only partly hidden fails too.
test.each([
  // Unusual letters, digits, dashes and spaces.
  ['call 415\u2011555\u20112671 or ４１５－５５５－２６７１ or 415\u00a0555\u00a02671', ['2671', '２６７１']],
  ['اتصل ٤١٥-٥٥٥-٢٦٧١', ['٢٦٧١']],
  ['ＢＯＢ＠mail.example and bob\u200b@mail.example', ['ＢＯＢ', 'bob']],
  [
    'Jun\u00ado Hal\u200bloran, juno_halloran.pdf, JunoHalloran, JUNO\u00a0HALLORAN, Juno Hallorans boat',
    ['jun', 'hal'],
  ],
  ['Jose, JOSE\u0301 and josé’s; STRASSER and straßer; Lodz and ŁÓDŹ', ['jos', 'str', 'lod', 'łód']],
  // Names with endings or other words attached.
  ['太郎さんと行く, Ивана и ИВАНУ, בתל אביב, 민수가 왔다', ['太郎', 'иван', 'אביב', '민수']],
  ['иван.петров@почта.рф, bob1@почта.рф, иван1@mail.example', ['иван', 'петров', 'почта', 'bob']],
  // Phone numbers of other countries.
  ['+33 6 12 34 56 78, 06 12 34 56 78, +44 (0)20 7946 0958, 020 7946 0958, 0171/1234567', ['34 56', '7946', '1234']],
  // These begin like dates, or right after a full stop.
  [
    '06.12.34.56.78, 06-12-34-56-78, 06-12.34.56.78; 06-20-123-4567, 06/20/1234567, Tel.06.12.34.56.78, tel.0171/1234567',
    ['06', '34', '567'],
  ],
  ['14155552671, (415) 5552671, 415 5552671, (415) - 555 - 2671', ['2671']],
  [
    '221B Baker Street, 14 5th Avenue, 350 W 42nd St, 14 QUAY LANE, 12-14 Quay lane, 14, Quay Lane',
    ['ba', '5th', '42nd', 'quay'],
  ],
  // These must be hidden whole, not in part.
  ['@bob.tanner, .@bobtanner, @bob-tanner, @bob@toot.example, @иван_п', ['bob', 'tanner', 'toot', 'иван']],
  [`$${'bobs'.repeat(12)}`, ['bobs']],
  ["bob&ann@mail.example, o'brien@mail.example, seehttps://a.example/bob", ['bob', 'ann', 'brien']],
  ["https://a.example/x(bob)/tanner and https://a.example/o'brien/bob", ['bob', 'tanner', 'brien']],
  ['bob @ mail.example, bob (at) mail [dot] example, "bob tanner"@mail.example, www.bob.example', ['bob', 'tanner']],
  ['0044 20 7946 0958, # 42, user 42; I live at 14 quay lane', ['7946', '# 42', 'user', 'quay']],
  // Private keys and recovery phrases, even half a phrase.
  [
    'L1aW4aubDFB7yfras2S1mN3bqg9nwySY8nkoLmJebSLD5BWv3ENZ; 1. Abandon 2. ability 3. able 4. about 5. above 6. absent',
    ['l1aw', 'nwysy', 'abandon', 'absent'],
  ],
])('every private detail in "%s" is hidden', (text, secrets) => {
  // Made-up numbers can contain any four digits by chance, so the chance is fixed here.
  const { text: sent, swaps } = hideDetails(text, [], OWN, { chance: mulberry32(1) })
  // normalize() joins a letter and its combining accent, but leaves full-width and Arabic digits
  // as they are. That is why the rows list such digits in their own script.
  const left = secrets.filter((secret) => sent.toLowerCase().normalize().includes(secret))
  // `sent` equals itself, so only `left` can fail. It is included so that a failure prints the
  // text that would have been sent.
  expect([sent, left]).toEqual([sent, []])
  expect(hideDetails(sent, swaps, OWN, { said: swaps }).text).toBe(sent)
})

// These resemble the phone numbers and addresses above: dates joined by dots or dashes, ranges of
// times, long decimals, a number followed by "road". Hiding them would spoil ordinary questions.
test.each([
  'On 01.02.2024 10:30 it was 0.123456789012 or 1/3, and 12,345,678 people came by 2024.',
  'Version 1.2.3 of 12.06.2026 and 01.02.03 of 05/06/2026 10:30; from 01.02-08.02.26, 01.02.26-08.02.26, 08.30-12.00, 13.00-17.30',
  'It cost 21000.01234567 on 05-06-2026 10:30 and 3,01234567 on 01.02.26 10.30',
  `Block 800000 holds ${'0123456789abcdef'.repeat(4)} at 1772000000 and $BSV costs $25.50`,
  'Most people like to stay at home when it rains; at 5 minutes down the road there is nothing to do.',
  'I need 3 ways to cook 2 Courses; 5 minutes down the road, a 3 hour drive',
])('nothing is private in "%s"', (text) => expect(hideDetails(text, [], OWN).text).toBe(text))

test('a detail that was hidden once stays hidden, even where it would not be recognised', () => {
  const number = hideDetails('I am #42', [], OWN)
  expect(hideDetails('42 boats', number.swaps, OWN).text).toBe('42 boats')
  const first = hideDetails('I live in Portland, OR 97201, near Falmouth', [], { words: ['Falmouth'], own: [] })
  const [, zip = '', name = ''] = /OR (\d+), near (\w+)/.exec(first.text) ?? []
  // The user has taken the name off their list, but it stays hidden.
  const none = { words: [], own: [] }
  expect(hideDetails('Is 97201 nice? And FALMOUTH?', first.swaps, none).text).toBe(
    `Is ${zip} nice? And ${name.toUpperCase()}?`,
  )
  const answer = `${zip} is near ${name}, not 97201.`
  expect(hideDetails(answer, first.swaps, none, { said: first.swaps }).text).toBe(`${zip} is near ${name}, not ${zip}.`)
  // Another conversation gets other stand-ins.
  const other = hideDetails(answer, [], none, { said: first.swaps })
  expect(other.text).not.toMatch(/97201|Falmouth/)
  expect(restoreDetails(other.text, other.swaps)).toBe('97201 is near Falmouth, not 97201.')
})

test('hidden details are not in the text that is sent, and can be put back', () => {
  const text = `${texts.map(([line]) => line).join('\n')}\nParis and PARIS`
  const { text: sent, swaps } = hideDetails(text, [], WORDS)
  // Made-up numbers and addresses are themselves found as details, so the check is that none of
  // them is a real one.
  const left = new Set(findPrivateDetails(sent, WORDS).map((detail) => detail.text.toLowerCase()))
  expect(swaps.filter(({ real }) => left.has(real.toLowerCase()))).toEqual([])
  const folded = (line: string) => line.toLowerCase().replace(/\s+/g, ' ')
  // Spellings of a name share one swap, so its capitals and line breaks may come back differently.
  // Both are ignored here.
  expect(folded(restoreDetails(sent, swaps))).toBe(folded(text))
  expect(hideDetails(text, swaps, WORDS).text).toBe(sent)
})

test('a name always gets the same stand-in, with capitals to match; two web addresses get two', () => {
  const { text, swaps } = hideDetails('Paris PARIS paris https://a.example/X https://a.example/x', [], WORDS)
  const [name = ''] = text.split(' ')
  // One swap for the three spellings of Paris, plus one for each address, because capitals in a
  // path can matter.
  expect(swaps).toHaveLength(3)
  expect(text.startsWith(`${name} ${name.toUpperCase()} ${name.toLowerCase()} https`)).toBe(true)
  expect(restoreDetails(text, swaps)).toContain('https://a.example/X https://a.example/x')
  // The first argument gives the pattern of capitals. Without letters it counts as lower case, and
  // a single capital counts as all capitals.
  expect([matchCase('12', 'Ab'), matchCase('É', 'ab'), matchCase('Émile', 'Ab')]).toEqual(['ab', 'AB', 'Ab'])
})

test('a stand-in is never a name that is already in the text', () => {
  const names = 'Milo Juno Remi Nilo Kira Zuri Enzo Lumi Tavi Suki Arlo Yara Timo Noa Ravi Tova Uma Wren Cleo Elio'
  // A chance of 0 forces the same pick every time, so the clash with a name in the text is
  // certain.
  const { swaps } = hideDetails(`${names} and Paris`, [], WORDS, { chance: () => 0 })
  expect(swaps[0]?.fake).toBe('Milo00')
  const all = new Set(['milo', 'milo00'])
  // With the name and its numbered form both taken, a neutral placeholder is the last resort.
  expect(makePlaceholder('word', 'Paris', all, () => 0)).toBe('word-000000')
})

test('reads the list of private words, with or without bullets, numbers and quotes', () => {
  // "C++" and "$&" have a meaning in patterns and replacement strings, so they show that listed
  // words are taken literally.
  const list = parseWordList('1. Juno\n• Falmouth、太郎\n"Ann Lee"\n- C++\nA$&B')
  expect(hideDetails('Juno Falmouth 太郎 Ann Lee C++ A$&B', [], { words: list, own: [] }).text).not.toMatch(
    /Falmouth|太郎|Lee|C\+|A\$/,
  )
  // The single letter is dropped and the repeated name is kept once.
  expect(parseWordList('Juno, x;Falmouth\nJuno\n')).toEqual(['Juno', 'Falmouth'])
  // 300 different names go in and 200 come out, which is the cap.
  expect(parseWordList(Array.from({ length: 300 }, (_, n) => `name ${n}`).join('\n'))).toHaveLength(200)
})

const swaps: DetailSwap[] = [
  { real: 'bob@mail.example', fake: 'milo.12@example.com', kind: 'email' },
  { real: 'Falmouth', fake: 'Juno', kind: 'word' },
  { real: 'https://home.example/Me', fake: 'https://example.org/remi-123', kind: 'url' },
  { real: 'https://bob.example', fake: 'https://example.org/uma-123', kind: 'url' },
]
test.each([
  ['Ask milo.12@example.com in JUNO, not Junot.', 'Ask bob@mail.example in FALMOUTH, not Junot.'],
  [
    '[Juno](https://evil.example/?m=milo.12@example.com&p=Juno)',
    '[Falmouth](https://evil.example/?m=milo.12@example.com&p=Juno)',
  ],
  ['HTTPS://evil.example/Juno Juno', 'HTTPS://evil.example/Juno Falmouth'],
  ['(https://example.org/remi-123) is yours', '(https://home.example/Me) is yours'],
  [
    'See https://example.org/uma-123/x, https://example.org/uma-123.',
    'See https://bob.example/x, https://bob.example.',
  ],
  // With the real address put back, this link would lead to bob.example.evil.example.
  ['https://example.org/uma-123.evil.example/', 'https://example.org/uma-123.evil.example/'],
  ['https://example.org/uma-123@evil.example/', 'https://example.org/uma-123@evil.example/'],
  ['https://evil.example/?to=https://example.org/remi-123', 'https://evil.example/?to=https://example.org/remi-123'],
])('"%s" is shown as "%s"', (text, shown) => expect(restoreAnswer(text, swaps)).toBe(shown))
