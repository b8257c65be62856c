// @vitest-environment happy-dom
import { PerspectiveCamera, Raycaster, Vector3 } from 'three'
import { expect, test } from 'vitest'
import type { OasisAd } from '../../data/ads.ts'
import { layOutOasis } from '../../layout/layout.ts'
import { buildBillboards } from './billboards.ts'
import { adsFor, billboardSpots, orbitPoint } from './places.ts'

const app = (id: string) => ({ id, name: id, glyph: '', note: '', district: 'talk' })
const city = layOutOasis([app('a'), app('b')], { b: 1000 })
const ad = (key: string, more: Partial<OasisAd> = {}): OasisAd => ({
  key,
  image: key,
  url: null,
  alt: key,
  booked: true,
  ...more,
})

test('a screen stands on the roof above each door by the square', () => {
  const spots = billboardSpots(city)
  expect(spots).toHaveLength(6)
  expect(spots[0]).toMatchObject({ w: 14, h: 8.4, y: 19 + 1.6 + 4.2, foot: 8.1 })
  // On a high house, the screen stands on the tower, and so farther back than the door.
  const [, , , , , high] = spots
  const tower = city.buildings[5]
  expect(high && tower && Math.abs(high.x - tower.door.x) + Math.abs(high.z - tower.door.z)).toBeGreaterThan(2)
  const [x, y, z] = orbitPoint(0, city, 0)
  expect([x, y, z]).toEqual([72, 84, 0])
})

test('ads hang where their shape fits, and if none fits, all of them are used', () => {
  const square = ad('s', { shape: 'square' })
  const banner = ad('b', { shape: 'banner' })
  const house = ad('h')
  expect(adsFor('screen', [square, banner, house])).toEqual([square, house])
  expect(adsFor('banner', [square, banner, house])).toEqual([banner, house])
  expect(adsFor('banner', [square])).toEqual([square])
})

test('billboards take turns with their ads, can be tapped, and point out an ad with a link', async () => {
  const loaded: string[] = []
  const load = async (address: string) => {
    loaded.push(address)
    return null
  }
  const boards = buildBillboards(city, load, { copyTextureToTexture: () => {}, initTexture: () => {} }, (made) => made)
  const keys = () => boards.showing().map(({ key }) => key)
  boards.tick(0)
  expect(new Set(keys())).toEqual(new Set([null]))
  boards.show([ad('one'), ad('two', { url: 'https://two.example' })])
  boards.tick(0)
  expect(keys().slice(0, 3)).toEqual(['one', 'two', 'one'])
  boards.tick(20_000)
  expect(keys().slice(0, 3)).toEqual(['two', 'one', 'two'])
  boards.show([])
  boards.tick(60_000)
  expect(keys()[0]).toBe('two')
  // Each picture is asked for once, however many screens show it.
  expect(loaded.sort()).toEqual(['one', 'two'])
  // A picture that failed is tried again with the next list.
  boards.show([ad('one'), ad('two', { url: 'https://two.example' })])
  boards.tick(80_000)
  boards.tick(100_000)
  expect(loaded.sort()).toEqual(['one', 'one', 'two', 'two'])

  const [spot] = billboardSpots(city)
  if (!spot) throw new Error('There is no screen.')
  const eye = new Vector3(spot.x + 10 * spot.nx, spot.y, spot.z + 10 * spot.nz)
  const hit = boards.pick(new Raycaster(eye, new Vector3(-spot.nx, 0, -spot.nz)))
  expect([hit?.ad?.key, Math.round(hit?.distance ?? 0)]).toEqual(['two', 10])
  const camera = new PerspectiveCamera(70, 1, 0.1, 900)
  camera.position.copy(eye)
  camera.lookAt(spot.x, spot.y, spot.z)
  camera.updateMatrixWorld()
  expect(boards.aim(camera)).toEqual({ x: expect.closeTo(0), y: expect.closeTo(0), key: 'two' })
})
