// A cellar in which people meet, fight and find a prize. Alone it has people of its own. To meet others run `npm start`, open it
// with ?as=ann, and in another window with ?as=bob; &reader= names the reader of another network, &room= another room.
import { useEffect, useRef, useState } from 'react'
import { setHosts } from '#common/hosts.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { weaponById } from '../arms/weapons.ts'
import { type ArmsController, type ArmsState, mountArms } from '../first-person/mount-arms.ts'
import { openStageRoom } from '../first-person/stage-room.ts'
import { type StageWalk, walkAbout } from '../first-person/stage-walk.ts'
import { createHuntLayer } from '../hunt/hunt-layer.ts'
import { HuntPanel } from '../hunt/hunt-panel.tsx'
import { LeaderboardsDialog } from '../leaders/leaderboards-dialog.tsx'
import { RankBadge } from '../leaders/rank-badge.tsx'
import { WorldPad } from '../pad/world-pad.tsx'
import { createPeopleLayer } from '../people/people-layer.ts'
import { joinStagePeople } from '../people/stage-people.ts'
import { joinWorldRoom } from '../rooms/join-world-room.ts'
import { emoteAnim } from '../rooms/people.ts'
import { rankText } from '../rooms/ranks.ts'
import { useOnScreen } from '../rooms/use-on-screen.ts'
import { useWorldRoom, type WorldRoomHook } from '../rooms/use-world-room.ts'
import { WorldChatBar } from '../rooms/world-chat-bar.tsx'
import { ArmsBar } from './arms-bar.tsx'
import { createFightLayer, type FightLayer } from './fight-layer.ts'

const asked = new URLSearchParams(location.search)
const name = asked.get('as')
const place = asked.get('room') ?? 'oasis'
if (name) {
  const { pub, address, identityAddress, signRecord } = person(name)
  setHosts({ reader: asked.get('reader') ?? 'http://127.0.0.1:4701/reader' })
  fakeFacade({ wallet: { signer: { pub, address, via: 'quenrix' }, identityAddress, signRecord } })
} else fakeFacade()

export function Meeting() {
  const host = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const armsRef = useRef<ArmsController>(null)
  const fightRef = useRef<FightLayer>(null)
  const walkRef = useRef<StageWalk>(null)
  const [arms, setArms] = useState<ArmsState | null>(null)
  const [crouched, setCrouched] = useState(false)
  const [dialog, setDialog] = useState<'leaders' | 'hunt' | null>(null)
  const shown = useOnScreen(host)
  const room = useWorldRoom(shown ? place : null, name ? joinWorldRoom : joinStagePeople)
  const { attach, attachFight, attachHunt, worldRef, peopleRef } = room

  useEffect(() => {
    if (!host.current || !canvas.current) return
    const playing = play(host.current, canvas.current, { attach, attachFight, attachHunt, worldRef, peopleRef })
    armsRef.current = playing.arms
    fightRef.current = playing.fights
    walkRef.current = playing.walk
    setArms(playing.arms.state)
    const stopListening = playing.arms.listen(setArms)
    return () => {
      stopListening()
      // The bar would go on listening to a fight that is over.
      fightRef.current = null
      armsRef.current = null
      playing.stop()
    }
  }, [attach, attachFight, attachHunt, worldRef, peopleRef])

  const { rank } = room
  return (
    <div ref={host} style={{ position: 'fixed', inset: 0, overflow: 'hidden', touchAction: 'none' }}>
      <canvas ref={canvas} style={{ display: 'block', width: '100%', height: '100%' }} />
      <WorldChatBar
        {...{ lines: room.chat, people: room.others, signed: room.signed, talking: room.talking, note: room.note }}
        {...{ speaking: room.speaking, onSay: room.say, onTalk: room.talk, keysOn: () => dialog === null }}
      />
      <div style={{ position: 'absolute', zIndex: 5, right: 8, top: 56, display: 'grid', gap: 6, justifyItems: 'end' }}>
        {rank && <RankBadge badge={rank.badge} title={rankText(rank)} width={72} height={48} />}
        <button type="button" onClick={() => setDialog('leaders')}>
          Leaders
        </button>
        <button type="button" onClick={() => setDialog('hunt')}>
          Hunt
        </button>
      </div>
      <WorldPad
        onJump={() => walkRef.current?.jump()}
        onUse={() => armsRef.current?.use()}
        crouched={crouched}
        onCrouch={() => setCrouched(walkRef.current?.crouch() ?? false)}
        onEmote={() => armsRef.current?.emote()}
      />
      <ArmsBar root={host} arms={arms} armsRef={armsRef} fightRef={fightRef} on={arms?.up ?? false} />
      {dialog === 'leaders' && (
        <LeaderboardsDialog me={room.me} tournament={room.tournament} onClose={() => setDialog(null)} />
      )}
      {dialog === 'hunt' && (
        <HuntPanel
          place={place}
          where={() => walkRef.current?.at ?? { x: 0, y: 0, z: 0 }}
          onClose={() => setDialog(null)}
        />
      )}
    </div>
  )
}

type Links = Pick<WorldRoomHook, 'attach' | 'attachFight' | 'attachHunt' | 'worldRef' | 'peopleRef'>

function play(host: HTMLElement, canvas: HTMLCanvasElement, links: Links) {
  const room = openStageRoom(canvas)
  const arms = mountArms(host)
  const people = createPeopleLayer(room.scene, { el: host })
  const start = { x: Number(asked.get('x') ?? 0), z: Number(asked.get('z') ?? 2), yaw: Number(asked.get('yaw') ?? 0) }
  const me = () => walk.at
  const world = {
    ...{ scene: room.scene, camera: room.camera, surface: room.surface, me },
    blocked: (from: Parameters<typeof room.surface>[0], way: typeof from) => room.surface(from, way).t,
    respawn: () => void Object.assign(walk.at, start),
  }
  const currentRoom = () => links.worldRef.current
  const fights = createFightLayer(host, world, arms, currentRoom, () => links.peopleRef.current, weaponById)
  const hunt = createHuntLayer(host, { scene: room.scene, me }, currentRoom)
  const walk: StageWalk = walkAbout(canvas, room, arms, {
    frame(dt, { at, anim }) {
      room.camera.position.y -= 1.2 * fights.fallen
      room.camera.rotation.z = 0.9 * fights.fallen
      const { x, y, z, yaw } = at
      currentRoom()?.move({ x, y, z, yaw, anim: emoteAnim(anim, arms.emoting), ...fights.pose() })
      currentRoom()?.listener(at)
      people.tick(dt, room.camera.position)
      fights.frame(dt)
      hunt.frame(dt)
    },
  })
  Object.assign(walk.at, start)
  links.attach(people)
  links.attachFight(fights)
  links.attachHunt(hunt)
  return {
    ...{ arms, fights, walk },
    stop() {
      links.attach(null)
      links.attachFight(null)
      links.attachHunt(null)
      walk.stop()
      for (const part of [hunt, fights, people, arms, room]) part.dispose()
    },
  }
}
