/*
 * Checks what a city's card says for each state of knowledge about the city, and how often a plot
 * is looked up on chain. The first test feeds `cardLines` a table of local summaries, chain
 * glances and errors. The second replaces the answers to requests and counts them while the plot
 * gains a city.
 */
import { expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { CitySummary } from '../saves/device/copy.ts'
import { chainGlance } from './chain-glances.ts'
import { cardLines } from './city-card.tsx'

const kept: CitySummary = {
  name: 'Hart Field',
  pop: 14_380,
  year: 1957,
  month: 2,
  era: 2,
  funds: 0,
  at: 0,
  onChain: true,
  unsaved: 1,
  ranOn: false,
}
const chain = { name: 'Hazel Junction', pop: 3_262, year: 1955 }

/**
 * A glance of undefined means that the chain has not been read yet, and null that it holds no
 * city. The chain glance has no era, so the card gets era 2 from the year 1955.
 */
const cards: [string, Parameters<typeof cardLines>[0], Parameters<typeof cardLines>[1], string | null, object][] = [
  ['played here', kept, undefined, null, { era: 2, due: true, state: '1 change not on chain · played just now' }],
  ['saved', { ...kept, unsaved: 0 }, undefined, null, { due: false, state: 'saved on chain · played just now' }],
  ['known from the chain', null, chain, null, { era: 2, state: '3,262 people · 1955 · on chain' }],
  ['never founded', null, null, null, { name: 'Not started', state: 'Open it to found a city' }],
  ['not read yet', null, undefined, null, { state: 'Looking for a city on chain…' }],
  ['not readable just now', null, undefined, 'no answer', { state: 'Its saves could not be read just now.' }],
]
test.each(cards)('the card of a city that is %s', (_, summary, glance, error, lines) => {
  // `toMatchObject` lets each row name just the fields it is about.
  expect(cardLines(summary, glance, { error, at: 30_000 })).toMatchObject(lines)
})

test('a plot without a city is looked up again the next time, and a known city is not', async () => {
  setHosts({ reader: 'https://reader.invalid' })
  const saves: object[] = []
  let asked = 0
  const putBack = answerRequests(async () => {
    asked++
    return Response.json({ holder: '1Ann', saves })
  })
  expect(await chainGlance('1.0')).toBeNull()
  // The handler answers with this same array each time, so the push changes what the next request
  // finds.
  saves.push({ txid: 'a', payload: { from: 0, to: 5, name: 'Harbor End', pop: 12, year: 1880 } })
  for (const _ of ['founded', 'remembered'])
    expect(await chainGlance('1.0')).toEqual({ name: 'Harbor End', pop: 12, year: 1880 })
  // Three calls make two requests: the null of the first is not remembered, while the city found
  // by the second answers the third.
  expect(asked).toBe(2)
  putBack()
})
