// Every click is a transaction. Those of a burst are all on chain, once each, though the miners refuse some at first.
import { expect, test } from 'vitest'
import { allRecords } from '../../network/services/reader/records/index.ts'
import { openApp } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

test('a press and a burst of 300 clicks make 301 transactions, even if the miners refuse some at first', async () => {
  const { page } = await openWallet()
  await fund(page, 100_000_000)
  const clicker = await openApp(page, 'Clicker')
  await clicker.getByRole('textbox', { name: 'Your word' }).fill('otter')
  // This click comes before the fault is set, so the refusals can only meet the burst. Together
  // they make 1 + 3 × 100 = 301.
  await clicker.getByRole('button', { name: 'Click: say otter on the chain' }).click()
  network.fault('arc', { refuse: { status: 503 }, times: 30 })
  await clicker.getByRole('button', { name: '+100', exact: true }).click()
  await clicker.getByRole('button', { name: '+100', exact: true }).click()
  await clicker.getByRole('button', { name: '+100', exact: true }).click()
  await clicker.getByText(/^301 on the chain/).waitFor()
  await clicker.getByText(/^301 clicks on the chain[,;]/).waitFor()
  // Counts on the chain itself, since the app's own counter could be wrong. The word picks out
  // this test's records.
  const said = allRecords(network.main).filter(({ record }) => record?.m === 'otter')
  expect(said).toHaveLength(301)
  // The length alone would miss one click written twice while another is lost. 301 different
  // values of i rule that out.
  expect(new Set(said.map(({ record }) => record?.i)).size).toBe(301)
  await page.context().close()
})
