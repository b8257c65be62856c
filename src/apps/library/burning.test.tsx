import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { newWalletState } from '../../../test/samples.ts'
import { BurnAsk } from './burning.tsx'
import type { LibraryItem } from './data/items.ts'
import { isProblem, useVerdicts } from './data/use-verdicts.ts'

const card = (key: string): LibraryItem => ({
  key,
  origin: key,
  folder: 'deeds',
  name: `Card ${key}`,
  contentType: null,
  size: null,
  tags: [],
  collection: null,
  fields: { p: 'morvik-deed', parcel: '4.12' },
  urls: () => [],
  cover: null,
})
const CARDS = Array.from({ length: 51 }, (_, at) => card(`${at}_0`))
const LAST = '50_0'

let putBack = () => {}
afterEach(() => {
  cleanup()
  putBack()
})

function Panel({ said }: { said: (text: string) => void }) {
  const { verdicts, stillNotReal } = useVerdicts(CARDS)
  const problems = CARDS.filter(({ key }) => isProblem(verdicts.get(key)))
  const run = (_: string, task: () => Promise<void>) => void task().catch((error) => said(error.message))
  const work = { doing: null, run, tell: (news: { text: string } | null) => said(news?.text ?? '') }
  const ends = { onState() {}, onDone() {}, onClose() {} }
  return (
    problems.length === CARDS.length && <BurnAsk pieces={problems} stillNotReal={stillNotReal} work={work} {...ends} />
  )
}

test.each([
  ['duplicate', [[['50.0'], { evenBought: true }]], 'Burned 1; 0 sats came back; 50 kept.'],
  ['real', [], 'The index no longer calls them fake, so nothing was burned.'],
])(
  'cards that turn out to be real before the user says yes are not burned; the last card is %s',
  async (last, burned, told) => {
    let verdictOf = (_: string) => 'orphan'
    putBack = answerRequests(async (_, init) => {
      const { items } = JSON.parse(String(init?.body)) as { items: { outpoint: string }[] }
      if (items.length > 50) return Response.json({ error: 'Ask for 50 pieces at most.' }, { status: 400 })
      const verdicts = items.map(({ outpoint }) => [outpoint, { verdict: verdictOf(outpoint) }])
      return Response.json({ verdicts: Object.fromEntries(verdicts) })
    })
    const burn = { txid: 'f', reclaimed: 0, gained: 0, burned: 1, refused: [], state: newWalletState() }
    const facade = fakeFacade({ wallet: { burn } })
    const said = new Promise<string>((resolve) => render(<Panel said={resolve} />))
    const yes = await screen.findByRole('button', { name: 'Yes, burn them' })
    verdictOf = (key) => (key === LAST ? last : 'real')
    fireEvent.click(yes)
    expect([await said, facade.argsOf('wallet.burn')]).toEqual([told, burned])
  },
)
