// The Arena: a game in rounds, in which players fight inside a closing ring.
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useThisRoom } from '#games/rooms/frame/this-room.ts'
import { WorldKey } from '#games/rooms/frame/world-key.tsx'
import type { joinWorldRoom } from '#games/rooms/join-world-room.ts'
import { WorldScreen } from '#games/rooms/world-screen.tsx'
import styles from './arena.module.css'
import { type ArenaNow, openArena } from './arena-world.ts'
import { FIRST_HUD, tournamentLine } from './hud.ts'

const HINT = {
  keys: [
    'Hands up (H) and signed in, you play the next round · W A S D to walk, W twice to run · Space to jump, Shift to crouch · click to',
    'take the mouse and fire · 1 to 9 or the wheel for another weapon · F to emote · stay inside the ring · out through the gate to leave',
    '· N for music',
  ].join(' '),
  touch:
    'Hands up to play the next round · the left side walks, the right side looks · tap to fire · stay inside the ring',
}

interface ArenaProps {
  readonly join: typeof joinWorldRoom | undefined
  readonly onLeave: () => void
}

export default function Arena({ join, onLeave }: ArenaProps) {
  const [now, setNow] = useState<ArenaNow>(null)
  const [hud, setHud] = useState(FIRST_HUD)
  const [hasMap, setMap] = useState(true)
  const map = useRef<HTMLCanvasElement>(null)
  const { title, line, ring, big, warn, banner } = hud
  return (
    <WorldScreen
      room="arena"
      join={join}
      onBack={onLeave}
      fov={72}
      far={900}
      music="magma"
      boards={{
        title: "Leaderboards: this block's tournament, and knockouts, wins, K/D and accuracy all time",
        start: 'block',
      }}
      title={title}
      line={
        <>
          {line}
          {ring && <span className={styles.line}>{ring}</span>}
          <Tournament />
        </>
      }
      hint={banner ? undefined : HINT}
      state={now}
      build={(kit) => openArena(kit, { map, onLeave, onHud: setHud, onMapKey: () => setMap((shown) => !shown) })}
      prompt={
        banner && (
          <div role="status" className={styles.banner}>
            <b>{banner.head}</b>
            <ul>
              {banner.rows.map((row) => (
                <li key={row}>{row}</li>
              ))}
            </ul>
          </div>
        )
      }
      tools={
        <>
          <WorldKey sign="map" pressed={hasMap} title="The floor from above (M)" onClick={() => setMap(!hasMap)}>
            Map
          </WorldKey>
          <WorldKey title="Back to the Ravid" onClick={onLeave}>
            Leave
          </WorldKey>
        </>
      }
    >
      <RoomNews onNews={setNow} />
      {warn && <div className={styles.storm} />}
      {warn && (
        <p role="alert" className={styles.warn}>
          {warn}
        </p>
      )}
      <p aria-live="assertive" className={styles.big}>
        {big}
      </p>
      {hasMap && (
        <canvas
          ref={map}
          width={360}
          height={360}
          role="img"
          aria-label="The floor from above"
          className={styles.map}
        />
      )}
    </WorldScreen>
  )
}

/** Tells the game what the server says about the round and the player. */
function RoomNews({ onNews }: { onNews: (news: ArenaNow) => void }) {
  const { arena, signed, me } = useThisRoom()
  const tell = useEffectEvent(onNews)
  useEffect(() => tell({ arena, signed, me }), [arena, signed, me])
  return null
}

function Tournament() {
  const { tournament } = useThisRoom()
  return tournament && <span className={styles.line}>{tournamentLine(tournament)}</span>
}
