/*
 * Runs the start script in a process of its own, takes the addresses from what it prints, and
 * fetches the pages over HTTP. The city is polled for, because people are still moving in when the
 * addresses appear.
 */
import { spawn } from 'node:child_process'
import { expect, onTestFinished, test, vi } from 'vitest'

test('npm start shows the app and the faucet, and soon there are neighbours with cities', async () => {
  const start = spawn(process.execPath, ['scripts/start.mjs'])
  onTestFinished(() => void start.kill())
  let said = ''
  for (const stream of [start.stdout, start.stderr]) stream.on('data', (text) => (said += text))
  const [app, faucet] = await vi.waitFor(() => {
    expect(said).toContain('Ctrl-C ends both.')
    // The app's address is printed before the faucet's, and this order alone tells them apart.
    return said.match(/http:\S+/g) ?? []
  })
  const read = async (url: string) => (await fetch(url)).text()

  expect(await read(`${app}`)).toContain('<title>Quenrix</title>')
  expect(await read(`${faucet}`)).toContain('<h2>Faucet</h2>')
  await expect.poll(() => read(`${faucet}reader/api/velmora/city/170.1`)).toContain('Old Ledger')
})
