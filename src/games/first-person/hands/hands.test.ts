// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { SPRITE_ATLAS } from '../../pixels/atlas.ts'
import { handItems } from '../../pixels/hands.ts'
import { Sheet } from '../../pixels/sheet.ts'
import { placeHand } from './hand-motion.ts'
import { HandsView } from './hands-view.ts'

/** The pictures drawn in the last frame. */
let drawn: string[] = []

// Each picture carries its sprite's name as its title, so that the pen below can record what was
// drawn.
beforeEach(() => {
  vi.spyOn(Sheet.prototype, 'picture').mockImplementation((name) =>
    Object.assign(document.createElement('canvas'), { title: name }),
  )
})

function openHands(weapon: string) {
  const ignore = () => {}
  const pen = { save: ignore, restore: ignore, translate: ignore, rotate: ignore, scale: ignore, setTransform: ignore }
  const canvas = document.createElement('canvas')
  // The constructor of `HandsView` asks for the pen, so the replacement has to be in place before
  // the view is made.
  vi.spyOn(canvas, 'getContext').mockReturnValue({
    ...pen,
    // Every frame clears the view before it draws, so `drawn` never mixes the pictures of two
    // frames.
    clearRect: () => {
      drawn = []
    },
    drawImage: ({ title }: HTMLElement) => drawn.push(title),
  } as never)
  const hands = new HandsView(canvas)
  hands.resize(800, 600, 0, 1)
  hands.hold(weapon)
  hands.show(true)
  const step = (seconds: number, revving = false) => {
    hands.frame(seconds, 0, false, revving)
    return drawn[0]
  }
  step(1)
  return { hands, step }
}

test('punches in a row come from both fists in turn', () => {
  const { hands, step } = openHands('fists')
  // Each punch comes 0.01 seconds later than the listed pause. The first has none before it and is
  // a right; 0.51 seconds is within the 0.7 for a combo, so the fists alternate; after 0.81
  // seconds the right one starts again.
  const left = [0, 0.5, 0.5, 0.5, 0.8].map((since) => {
    step(since)
    hands.use('punch', 0.4)
    step(0.01)
    return drawn.includes('fist-left')
  })
  expect(left).toEqual([false, true, false, true, false])
})

test('another weapon only appears after the hands went down with the old one', () => {
  const { hands, step } = openHands('pistol')
  hands.use('shoot', 0.05)
  // Equipping the weapon that is already in hand must not lower the hands or cut off the shot.
  hands.equip('pistol')
  expect([hands.busy, hands.doing?.use]).toEqual([false, 'shoot'])
  hands.equip('rifle')
  // After 0.1 of 0.17 seconds the hands are about 0.59 of the way down, still with the pistol.
  expect([hands.busy, hands.doing, step(0.1)]).toEqual([true, null, 'fp-pistol'])
  step(0.1)
  // The weapons are swapped in the first frame that starts with the hands fully down. It takes no
  // time, but the hands only rise from the frame after it.
  step(0)
  expect([step(0.1), hands.busy]).toEqual(['fp-rifle', true])
  step(0.1)
  expect(hands.busy).toBe(false)
})

test('an emote is shown instead of the hands for a moment', () => {
  const { hands, step } = openHands('pistol')
  hands.emote('no-such-picture')
  expect(hands.emoteAt).toBeNull()
  hands.emote('emote-finger')
  step(0.5)
  // A second emote is ignored while one is shown. So after 0.7 of 1.4 seconds the progress is 0.5;
  // with the new length of 9 seconds it would be about 0.02.
  hands.emote('emote-finger', 9)
  step(0.2)
  expect([drawn.includes('fp-pistol'), drawn.includes('emote-finger'), hands.emoteAt]).toEqual([false, true, 0.5])
  step(0.7)
  step(0.17)
  expect([hands.emoteAt, drawn[0]]).toEqual([null, 'fp-pistol'])
})

test('the flamethrower ignites, burns and then smokes', () => {
  const { step } = openHands('flamethrower')
  const frames = [
    step(0.1),
    ...[0.05, 0.05, 0.1, 0.05, 0.1, 0.1].map((dt) => step(dt, true)),
    ...[0.3, 0.2, 0.2].map((dt) => step(dt)),
  ]
  // Picture 1 is at rest, 3 and 4 are the ignition, and 5 to 7 repeat 12 times a second: 0.2
  // seconds after ignition, 5 + floor(2.4) % 3 gives 7. Picture 8 stays until 0.6 seconds after
  // the last burning frame, so it shows at 0.3 and 0.5 but not at 0.7.
  expect(frames.map((name) => name?.slice(-1)).join('')).toBe('1334756881')
})

test('a game can bring its own pictures for the hands', () => {
  const { hands, step } = openHands('pistol')
  const sheet = document.createElement('canvas')
  // The pistol isn't on the second sheet, so its picture stays the same until the first sheet is
  // handed over.
  hands.setSecond(sheet)
  expect(step(0.01)).toBe('fp-pistol')
  hands.setImage(sheet)
  // An empty name means that the picture was cut out of the sheet that the game brought along.
  expect(step(0.01)).toBe('')
})

test('a fist is as large as the view allows', () => {
  const item = handItems('fists')[1]
  const rect = SPRITE_ATLAS['fist-right']
  if (!item || !rect) throw new Error('The fist has no picture.')
  const still = { sink: 0, bob: Math.PI / 2, sway: 0, jitter: 0, crouch: false, act: null }
  const { w, h } = placeHand(item, 1, rect, 0, 0.48, { ...still, w: 800, tall: 600 })
  expect([Math.round(w), Math.round(h)]).toEqual([275, 288])
  // In a narrow view the width limit decides: 0.48 of 200 is 96. At 800 the limit would be 384,
  // which the fist doesn't reach.
  expect(placeHand(item, 1, rect, 0, 0.48, { ...still, w: 200, tall: 600 }).w).toBeCloseTo(96)
})
