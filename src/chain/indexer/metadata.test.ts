/*
 * Feeds labels, traits and inscribed JSON of odd shapes and sizes to the readers of this folder,
 * and checks what they keep. The early tests are plain calls on made-up values. The last one swaps
 * the request function, so that a collection is read from a made-up row, and puts the old function
 * back when the lookup ends. Where size matters, the result is measured as JSON text, the form in
 * which it would be stored.
 */
import { expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import { ordinalDetails } from './collections.ts'
import { keptLabels, metadataOf } from './metadata.ts'
import { txoRow } from './rows.ts'

/**
 * The result when nothing can be read. Each case below names just the fields that differ, so a
 * field that is filled by mistake fails the comparison too.
 */
const blank = {
  name: null,
  collectionId: null,
  collectionName: null,
  description: null,
  mintNumber: null,
  rank: null,
  attributes: [],
}

// An empty name counts as missing, so the inscription's own name takes its place. The rank `first`
// gives NaN, which becomes null.
test.each<[string, unknown, unknown, object]>([
  ['nothing', null, undefined, {}],
  ['texts that are not records', 'broken {', 'text', {}],
  [
    'labels and `subTypeData`, which counts first except for the name',
    {
      name: 'A',
      description: 'a',
      collectionId: 'x',
      subTypeData: '{"name":"B","description":"b","collectionId":"y"}',
    },
    { name: 'C' },
    { name: 'A', description: 'b', collectionId: 'y' },
  ],
  ["the inscription's own name", { name: '' }, { name: 'C' }, { name: 'C' }],
  ['a number as text', { subTypeData: { number: '12', rank: 'first' } }, null, { mintNumber: 12 }],
  [
    'traits as a list',
    { subTypeData: { traits: '[{"trait_type":"Hat","value":"Red","rarity":"rare"},{"name":"No value"}]' } },
    null,
    { attributes: [{ name: 'Hat', value: 'Red', rarity: 'rare' }] },
  ],
  [
    'traits as a record, in the inscription',
    {},
    { attributes: { Hat: { value: 5, rarityLabel: 'epic' }, Empty: {}, Shoe: 'Blue' } },
    {
      attributes: [
        { name: 'Hat', value: '5', rarity: 'epic' },
        { name: 'Shoe', value: 'Blue' },
      ],
    },
  ],
])('metadata is read from %s', (_, map, json, found) => expect(metadataOf(map, json)).toEqual({ ...blank, ...found }))

test('long metadata of a stranger does not fill the wallet file', () => {
  const long = 'x'.repeat(1_000_000)
  const traits = Array.from({ length: 100_000 }, (_, n) => ({ name: `${n}`, value: 'a' }))
  const found = metadataOf({ name: long, description: long, collectionId: long, subTypeData: { traits } }, null)
  expect(JSON.stringify(found).length).toBeLessThan(30_000)
  // The decimals are out of range and become 0, while the readable amount stays. Overlong ids and
  // symbols become null instead of being cut.
  const data = { bsv20: { id: long, sym: long, amt: '5', dec: 400_000_000 }, insc: { file: { type: long } } }
  const row = txoRow({ outpoint: `${'ab'.repeat(32)}_0`, owner: long, data })
  expect(row?.data?.bsv20).toEqual({ id: null, tick: null, sym: null, amt: 5n, dec: 0 })
  expect(JSON.stringify({ ...row, data: row?.data?.insc }).length).toBeLessThan(30_000)
})

test('a trait that is not text does not hide the other traits', () => {
  // Turning `odd` into text throws, because its `toString` and `valueOf` are not functions. `deep`
  // is a list nested 50,000 levels down.
  const odd = { toString: 0, valueOf: 0 }
  const deep = JSON.parse('['.repeat(50_000) + ']'.repeat(50_000))
  const traits = [odd, deep].flatMap((bad) => [
    { name: 'Hat', value: bad },
    { name: bad, value: 'Red' },
    { name: 'Shoe', value: { value: 'Blue', rarity: bad } },
  ])
  expect(metadataOf({ subTypeData: { traits } }, null).attributes).toContainEqual({ name: '', value: 'Red' })
})

test('only labels with a known name and a short text are kept', () => {
  // The app is one character over the limit of 200, so the shorter one in `subTypeData` is used.
  // The number 0 is kept as text, as it is not empty.
  const map = {
    app: 'x'.repeat(201),
    type: 'ord',
    name: null,
    number: 0,
    secret: 'no',
    subTypeData: { app: 'a', use: {} },
  }
  expect(keptLabels(map)).toEqual({ app: 'a', type: 'ord', number: '0' })
  expect(keptLabels({ secret: 'no' })).toBeNull()
})

test('lists in lists, thousands deep, do not keep the wallet file from being written', async () => {
  const deep = '['.repeat(50_000) + ']'.repeat(50_000)
  const subTypeData = `{"name":"Foxes","rarityLabels":[${deep}],"royalties":${deep},"traits":{"Hat":[${deep},"Red"]}}`
  const row = { txid: 'ab'.repeat(32), vout: 0, data: { map: { subTypeData } } }
  const putBack = useRequest(async () => Response.json(row))
  const record = await ordinalDetails(`${row.txid}_0`).finally(putBack)
  // Writing the record as JSON would itself fail if a deeply nested list were left in it.
  expect(JSON.parse(JSON.stringify(record))).toMatchObject({
    name: 'Foxes',
    traits: { Hat: ['', 'Red'] },
  })
})
