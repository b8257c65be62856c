/*
 * Renders three of the houses with an answer whose title is far too long, and checks that little
 * of it reaches the page. The limit is on the text in the document, so hiding the rest with styles
 * would not pass.
 */
import { render, screen } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { CityHall } from './city-hall.tsx'
import { Library } from './library.tsx'
import { MarketHall } from './market-hall.tsx'

const txid = 'a'.repeat(64)
const title = 'ب'.repeat(50_000)

test.each([
  ['city hall', CityHall, { polls: [{ txid, question: title, options: [title], status: 'open' }] }],
  ['library', Library, { pages: [{ subject: 'x', title }], total: 1 }],
  ['market', MarketHall, { listings: [{ txid, title, category: title, price: 100, currency: 'USD' }] }],
])(
  "the %s shows only the start of a stranger's endless words, which would take seconds to lay out",
  async (_, House, answer) => {
    // The same answer goes to every request that the house makes, whatever its path.
    fakeFacade({})
    onTestFinished(answerRequests(async () => Response.json(answer)))
    const nothing = () => {}
    const { container } = render(<House openPage={nothing} openApp={nothing} leave={nothing} />)
    await screen.findAllByText(/^ب/)
    // A single uncut title would bring 50,000 characters, while the labels and a few shortened
    // texts fit well below this limit.
    expect(container.textContent?.length).toBeLessThan(4_000)
  },
)
