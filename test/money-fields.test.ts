import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { FOR_TESTS } from './layers.ts'

const SOURCE = join(import.meta.dirname, '../src')

/** Fields that read what is typed with `common/texts/typed-amount.ts`. Its test says how every text is understood. */
const READING = /^(?:AmountField|TokenAmountField|SumField|AmountEntry|SwapAmount)$/
/** The files in which these fields are made. */
const MADE_OF = /^ui\/(?:money\/amount-(?:field|entry)|coins\/swap-amount)\.tsx$/

/** Fields that look as if they were for money, or for a part of it, but are not. By their label. */
const NO_MONEY: Readonly<Record<string, string>> = {
  "A plot's number to visit": 'such as 170.1',
  'The plot that is your capital': 'such as 170.0',
  'Test sats, or all': 'coins of the test network are worth nothing, and "all" is an answer',
  'Paid in': 'the name of a currency',
  'The ${COIN_CHAINS[coin]} address you pay from (refunds go back there)': 'an address',
}

const TYPED = /^(?:input|\w*Field)$/
const NOT_TYPED = /\btype="(?:checkbox|radio|range|file|color|password|datetime-local)"/
const NUMBER = /\btype="number"|\binputMode="decimal"/
const SAID = /\b(?:label|aria-label|placeholder|after|hint)=(?:"([^"]*)"|\{[`'"]([^`'"]*)|\{(\w+))/g
const MONEY =
  /\b(?:price|amount|how much|sats|satoshis?|bsv|usd|dollars?|royalty|reserve|supply|fee|bid|offer|tip|pay|stake)\b|\$(?=[\d. ]|$)/i

/** The opening tags of a file: what stands between "<" and its ">". */
function tagsOf(text: string): { name: string; props: string }[] {
  return [...text.matchAll(/<([A-Za-z]\w*)(?=[\s/>])/g)].map(({ 0: head, 1: name = '', index }) => {
    let end = index + head.length
    let depth = 0
    for (; end < text.length && !(depth === 0 && text[end] === '>'); end++)
      depth += text[end] === '{' ? 1 : text[end] === '}' ? -1 : 0
    return { name, props: text.slice(index + head.length, end) }
  })
}

const wordsOf = (props: string): string[] =>
  [...props.matchAll(SAID)].map(([, plain, made, name]) => plain ?? made ?? name ?? '')

const screens = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' })
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => file.endsWith('.tsx') && !FOR_TESTS.test(file) && !MADE_OF.test(file))
  .map((file) => ({ file, text: readFileSync(join(SOURCE, file), 'utf8') }))

test('every field for money shows how it understood the amount', () => {
  const excused = new Set<string>()
  const others = screens.flatMap(({ file, text }) =>
    tagsOf(text).flatMap(({ name, props }) => {
      if (!TYPED.test(name) || READING.test(name) || NOT_TYPED.test(props) || /\bunit=/.test(props)) return []
      const words = wordsOf(props)
      if (!NUMBER.test(props) && !words.some((said) => MONEY.test(said))) return []
      const excuse = words.find((said) => Object.hasOwn(NO_MONEY, said))
      if (excuse !== undefined) excused.add(excuse)
      return excuse === undefined ? [`${file}: ${words.join(', ')}`] : []
    }),
  )
  expect(others).toEqual([])
  expect([...excused].sort()).toEqual(Object.keys(NO_MONEY).sort())
})

test('no form parses an amount by itself that a field for money has already read', () => {
  const fields = screens.flatMap(({ file, text }) =>
    tagsOf(text)
      .filter(({ name }) => READING.test(name))
      .map(({ props }) => ({ file, text, value: /\bvalue=\{([\w.]+)\}/.exec(props)?.[1] })),
  )
  expect(fields.length).toBeGreaterThan(20)
  const second = fields.filter(({ text, value }) =>
    ['Number(', 'parseFloat(', 'Number.parseFloat(', 'parseInt('].some(
      (way) => value && text.includes(`${way}${value})`),
    ),
  )
  expect(second.map(({ file, value }) => `${file}: ${value}`)).toEqual([])
})
