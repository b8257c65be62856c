import { expect, test } from 'vitest'
import { keptLabels, metadataOf } from './metadata.ts'

const blank = {
  name: null,
  collectionId: null,
  collectionName: null,
  description: null,
  mintNumber: null,
  rank: null,
  attributes: [],
}

test.each<[string, unknown, unknown, object]>([
  ['nothing', null, undefined, {}],
  ['what is no record', 'broken {', 'text', {}],
  [
    'labels before those of the kind, for the name alone',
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
])('metadata out of %s', (_, map, json, found) => expect(metadataOf(map, json)).toEqual({ ...blank, ...found }))

test('of the labels only short texts of known names are kept', () => {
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
