/*
 * Checks the map's projection in both directions, where pictures are anchored on their tiles, and
 * which step a zoom settles on.
 */
import { expect, test } from 'vitest'
import { cameraOrigin, deviceToTile, nearestZoomStep, tileToDevice } from './projection.ts'
import { type IsoSprite, spriteAnchor } from './sprites/sprite.ts'

test('a tile is found again where it was drawn', () => {
  const camera = { cx: 31.7, cy: 12.3, zoom: 0.73 }
  const middle = { x: 401, y: 299 }
  // Tile (32, 32) lies 64 * 16 = 1024 pixels below the map's top corner, so that corner is at 300
  // - 1024 = -724.
  expect(cameraOrigin({ cx: 32, cy: 32, zoom: 1 }, { x: 400, y: 300 })).toEqual({ x: 400, y: -724 })
  const at = tileToDevice(camera, middle, 10.25, 20.5)
  const found = deviceToTile(camera, middle, at.x, at.y)
  expect([found.x, found.y]).toEqual([expect.closeTo(10.25), expect.closeTo(20.5)])
})

/**
 * The last picture has a footprint of 0 and is centred on its tile: 64 - 10 = 54, 144 - 5 = 139.
 */
const standing: [Partial<IsoSprite>, [x: number, y: number, w: number, h: number], [x: number, y: number]][] = [
  [{ w: 64, h: 32, fw: 1, fh: 1 }, [0, 0, 1, 1], [-32, 0]],
  [{ w: 128, h: 120, fw: 2, fh: 2 }, [10, 10, 2, 2], [-64, 264]],
  [{ w: 224, h: 112, fw: 4, fh: 3 }, [5, 9, 4, 3], [-224, 224]],
  [{ w: 20, h: 10, fw: 0, fh: 0 }, [5, 3, 1, 1], [54, 139]],
]
test.each(standing)('a picture of %j on the tiles %j has its corner at %j', (sprite, [x, y, w, h], [left, top]) => {
  expect(spriteAnchor(sprite as IsoSprite, x, y, w, h)).toEqual({ x: left, y: top })
})

// Nearness goes by ratio, so 0.5 gives way to 1 near 0.707, not at 0.75.
test.each([
  [0.1, 0.25],
  [0.3, 0.25],
  [0.7, 0.5],
  [0.71, 1],
  [1.42, 2],
  [3, 2],
])('a zoom of %d comes to rest at %d', (zoom, step) => {
  expect(nearestZoomStep(zoom)).toBe(step)
})
