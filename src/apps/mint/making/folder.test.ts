/*
 * Checks how files with paths become named layers with weighted variants, which folders are
 * refused, and which traits a seed gives. The files are built in memory from their paths, and a
 * result is flattened to one line of text, so a table row needs just paths and the expected text
 * or error.
 */
import { expect, test } from 'vitest'
import { rollTraits } from '#pieces/trait-roll.ts'
import { readLayerFolder, suggestedName } from './folder.ts'

const folder = (...paths: string[]) =>
  readLayerFolder(paths.map((path) => ({ file: new File(['x'], path.split('/').at(-1) ?? ''), path })))
/**
 * Gives "name: layer variant#weight …", with layers parted by commas. A folder without a name
 * therefore starts with ": ".
 */
const told = (...paths: string[]) => {
  const { name, layers } = folder(...paths)
  return `${name}: ${layers.map((layer) => `${layer.name} ${layer.variants.map((v) => `${v.name}#${v.weight}`).join(' ')}`).join(', ')}`
}
const many = (count: number, path: (at: number) => string) => Array.from({ length: count }, (_, at) => path(at))

// The first row shows numeric order (01, 02, 10), the number cut from each layer's name, the text
// file skipped, and weight 10 where no "#" gives one.
test.each([
  [
    ['Ducks/02_Body/blue.png', 'Ducks/01_Background/sky#80.png', 'Ducks/10_Hat/none#0.png', 'Ducks/notes.txt'],
    'Ducks: Background sky#80, Body blue#10, Hat none#0',
  ],
  [['Ducks/Red Eye.PNG', 'Ducks/b.png'], ': Ducks Red-Eye#10 b#10'],
  [['a.png'], ': Layer a#10'],
])('reads the folder %s', (paths, expected) => {
  expect(told(...paths)).toBe(expected)
})

// The last two rows clash only after cleaning: "Red Eye" turns into "Red-Eye", and both 01_Eyes
// and 02_Eyes turn into "Eyes".
test.each([
  [['a/b/c.txt'], 'No PNG files in that folder.'],
  [many(13, (at) => `a/${at}_l${at}/x.png`), 'At most 12 layers (subfolders); this has 13.'],
  [many(41, (at) => `a/Body/${at}.png`), 'The layer Body has 41 pictures; at most 40.'],
  [['a/Eyes/Red Eye.png', 'a/Eyes/Red-Eye.png'], 'Two pictures in Eyes have the same name (Red-Eye).'],
  [['a/01_Eyes/a.png', 'a/02_Eyes/a.png'], 'Each layer (subfolder) needs its own name.'],
])('the folder %s is refused', (paths, message) => {
  expect(() => folder(...paths)).toThrow(message)
})

test('a picture may hold 400 KB, and not a byte more', () => {
  const read = (size: number) => () =>
    readLayerFolder([{ file: new File([new Uint8Array(size)], 'x.png'), path: 'a/b/x.png' }])
  // The limit is 400 × 1024 = 409,600 bytes, and that size itself still passes.
  expect(read(409_600)).not.toThrow()
  expect(read(409_601)).toThrow('b/x.png is over 400 KB.')
})

test('the name of the folder is suggested for the collection, unless it is a common one', () => {
  expect(['my_tide-owls', 'Layers', 'new folder'].map(suggestedName)).toEqual(['my tide owls', '', ''])
})

test('a seed always gives the same traits, and a layer that never comes up is not one of them', () => {
  const layers = [
    { name: 'Sky', variants: ['day', 'night', 'dusk'].map((name, at) => ({ name, weight: at + 1 })) },
    { name: 'Gone', variants: [{ name: 'x', weight: 0 }] },
    { name: 'Body', variants: [{ name: 'blue', weight: 3 }] },
  ]
  expect(rollTraits(layers, 'k3x9')).toEqual(rollTraits(layers, 'k3x9'))
  expect(rollTraits(layers, 'k3x9').map(({ layer }) => layer)).toEqual(['Sky', 'Body'])
  // The seeds are the fixed texts "0" to "59", so this gives the same outcome on each run.
  const skies = new Set(many(60, (at) => rollTraits(layers, String(at))[0]?.value ?? ''))
  expect([...skies].sort()).toEqual(['day', 'dusk', 'night'])
})
