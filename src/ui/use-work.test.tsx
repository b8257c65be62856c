import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { listen } from '#common/events.ts'
import { Told } from './frame/told.tsx'
import { useToldWork } from './use-work.ts'

let finish = () => {}

function Minting() {
  const { tell, news, run } = useToldWork()
  const mint = async () => {
    await new Promise<void>((end) => {
      finish = end
    })
    tell({ tone: 'good', text: 'Minted #1' })
  }
  return (
    <>
      <button type="button" onClick={() => run(mint)}>
        Mint
      </button>
      <Told {...news} />
    </>
  )
}

test('the result of a press is shown where the user pressed, or by the shell if that screen was closed', async () => {
  const told: string[] = []
  const stop = listen('quenrix:told', ({ text }) => told.push(text))
  const { unmount } = render(<Minting />)
  const press = () => fireEvent.click(screen.getByText('Mint'))
  press()
  await act(async () => finish())
  expect([screen.queryAllByText('Minted #1').length, told]).toEqual([1, []])
  press()
  unmount()
  await act(async () => finish())
  expect(told).toEqual(['Minted #1'])
  stop()
})
