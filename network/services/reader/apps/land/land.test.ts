/*
 * Checks the land's answers over HTTP, on a network opened with 1,200 empty blocks and then
 * settled. The first test compares what the explorer, the survey and the ledger say of the chain;
 * the second reads back founded districts, sales and nations. Both share the network that is set
 * up before them, and neither writes to it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { compactSurveyPage, surveyPage } from '#games/land/survey.ts'
import { fetchNations } from '#games/nations/nations.ts'
import { settle } from '../../../../life/settlers.ts'
import { type Network, openNetwork } from '../../../../open.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork({ emptyBlocks: 1_200 })
  setHosts(network.hosts)
  await settle(network)
})
afterAll(() => network.close())

const read = async (path: string) => (await fetch(`${network.hosts.reader}/api/velmora/${path}`)).json()

test('explorer, survey and ledger agree on the height and on each block', async () => {
  const { blocks } = await (await fetch(`${network.hosts.explorer}/v1/bsv/main/chain/info`)).json()
  const { districts, surveyedUpTo = 0 } = await surveyPage(network.hosts.reader ?? '', 1_000)
  const short = await compactSurveyPage(network.hosts.reader ?? '', 0)
  expect(blocks).toBe(network.main.tip.height)
  expect([districts.length, short?.heights.length]).toEqual([surveyedUpTo - 1_000, surveyedUpTo])
  // The survey stays three blocks behind. Because surveyedUpTo is a count and not a height, the
  // tip's height is two more than it.
  expect(blocks).toBeGreaterThanOrEqual(surveyedUpTo)
  // The page starts at height 1,000, so index 7 is block 1,007.
  expect(districts[7]?.hash).toBe(network.main.block(1_007)?.hash)
  expect(await read('district/99999')).toEqual({ error: 'No such block' })
})

test('the map shows the deeds, sales and nations that the settlers wrote', async () => {
  const { districts } = await read('founded-map?from=0&count=5000')
  const { deeds } = await read('forsale')
  const nations = await fetchNations(true)
  expect(districts.length).toBeGreaterThan(30)
  expect(deeds.map(({ price }: { price: number }) => price)).toEqual([45_000, 250_000, 9_000, 1_200_000, 150_000_000])
  expect(nations.map(({ nation, seats, cities }) => [nation.name, seats.length > 0, cities])).toEqual([
    ['Saltmarsh', true, 2],
    ['Republic of Lanterns', true, 2],
  ])
})
