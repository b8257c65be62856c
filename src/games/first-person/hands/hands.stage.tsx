// Every weapon in the hands: at rest, and at four moments of its use. ?w= and ?h= give the size of each view.
import { useEffect, useRef } from 'react'
import { WEAPONS, type Weapon } from '../../arms/weapons.ts'
import { spriteReady } from '../../pixels/atlas.ts'
import { handItems } from '../../pixels/hands.ts'
import { HandsView } from './hands-view.ts'

/**
 * Each number is a share of the use that has gone by, not a time in seconds; null leaves the hands
 * at rest.
 */
const MOMENTS = [null, 0.05, 0.3, 0.5, 0.75]

function Held({ weapon, at }: { weapon: Weapon; at: number | null }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const asked = new URLSearchParams(location.search)
  const w = Number(asked.get('w') ?? 300)
  const h = Number(asked.get('h') ?? 200)
  useEffect(() => {
    void draw(canvas.current, weapon, at, w, h)
  }, [weapon, at, w, h])
  return <canvas ref={canvas} style={{ width: w, height: h, background: 'linear-gradient(#4a4458, #2b2735)' }} />
}

async function draw(canvas: HTMLCanvasElement | null, weapon: Weapon, at: number | null, w: number, h: number) {
  // `HandsView` skips an item whose picture isn't there, and nothing here draws again later, so
  // the pictures have to be waited for first.
  await Promise.all(handItems(weapon.id).map(({ sprite }) => spriteReady(sprite)))
  if (!canvas) return
  const hands = new HandsView(canvas)
  hands.resize(w, h, 0, devicePixelRatio)
  hands.hold(weapon.id)
  hands.show(true)
  // The hands start out of sight and need 0.17 seconds to come up, so one frame of a whole second
  // raises them fully before the use begins.
  hands.frame(1, 0, false, false)
  if (at === null) return
  // These are the limits that `ArmsController` sets when it fires: a weapon that is ready every
  // 0.1 seconds is shown for 0.16 seconds, not 0.09.
  const seconds = Math.min(0.6, Math.max(0.16, 0.9 * weapon.every))
  hands.use(weapon.use, seconds, weapon.kick)
  hands.frame(at * seconds, 0, false, weapon.use === 'saw')
}

export const WeaponsInHand = () => (
  <main style={{ display: 'grid', gap: 4, padding: 8 }}>
    {WEAPONS.map((weapon) => (
      <div key={weapon.id} style={{ display: 'flex', gap: 4 }}>
        {MOMENTS.map((at) => (
          <Held key={at} weapon={weapon} at={at} />
        ))}
      </div>
    ))}
  </main>
)
