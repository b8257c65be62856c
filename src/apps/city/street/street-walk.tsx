// A walk through a city, shown over its map. The walker sees the city as it was when the walk began.
import { useRef, useState } from 'react'
import { Pad, PadButton } from '#games/pad/world-pad.tsx'
import { WorldKey } from '#games/rooms/frame/world-key.tsx'
import { WorldScreen } from '#games/rooms/world-screen.tsx'
import { useBackKey } from '#ui/page/use-back-key.ts'
import { CityIcon } from '../icons/city-icon.tsx'
import type { Spot } from '../map/projection.ts'
import type { CityPlot } from '../sim/ground/plot.ts'
import type { CityBuilding, CityState } from '../sim/state.ts'
import { BuildingCard } from './building-card.tsx'
import styles from './street.module.css'
import { openStreet } from './street-world.ts'

interface StreetWalkProps {
  readonly sim: CityState
  readonly plot: CityPlot
  /** The walk begins on the road nearest to this tile; null to begin by the town hall. */
  readonly near: Spot | null
  /**
   * Reached in three ways: the back key, the button for the map, and Esc within the world, which
   * arrives as `onLeave`.
   */
  readonly onClose: () => void
}

const HINT = {
  keys: 'W A S D to walk, W twice to run · Space to jump, Shift to crouch · drag to look · click a building · Esc for the map',
  touch: 'The left side walks (all the way runs), the right side looks · tap a building to see what it is',
}

/**
 * React draws the frame, and `openStreet` runs the world inside it. The world reports back through
 * the callbacks: the place and the picked building become state and are drawn here, while the
 * buttons on the pad reach the player through `press`.
 */
export default function StreetWalk({ sim, plot, near, onClose }: StreetWalkProps) {
  // Empty until the world's first frame, which reports the tile where the walk begins.
  const [place, setPlace] = useState('')
  const [picked, setPicked] = useState<CityBuilding | null>(null)
  const [crouches, setCrouches] = useState(false)
  // A ref, not state: the buttons read it only when pressed, so filling it need not draw the
  // screen again. Until the world hands over the real function, a press does nothing and returns
  // false.
  const press = useRef<(what: 'jump' | 'crouch') => boolean>(() => false)
  useBackKey(true, onClose)
  return (
    <div role="dialog" aria-label="The city at street level" className={styles.street}>
      <WorldScreen
        fov={70}
        near={0.1}
        far={700}
        title={sim.name || 'The city'}
        line={place}
        hint={HINT}
        build={(kit) =>
          openStreet(kit, {
            sim,
            plot,
            near,
            onPlace: setPlace,
            onPick: setPicked,
            onLeave: onClose,
            // Called once, while `openStreet` sets up the walk. The function's answer to 'crouch'
            // then decides whether that button looks pressed.
            onPlayer: (pressed) => {
              press.current = pressed
            },
          })
        }
        tools={
          <WorldKey title="Back to the map (Esc)" onClick={onClose}>
            <CityIcon name="back" size={18} />
            Map
          </WorldKey>
        }
        prompt={picked && <BuildingCard building={picked} era={sim.era} onClose={() => setPicked(null)} />}
      >
        <Pad label="Jump and crouch">
          <PadButton sign="jump" text="Jump" onPress={() => press.current('jump')} />
          <PadButton
            sign="crouch"
            text="Crouch"
            pressed={crouches}
            onPress={() => setCrouches(press.current('crouch'))}
          />
        </Pad>
      </WorldScreen>
    </div>
  )
}
