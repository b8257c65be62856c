// The screen of a world in which people meet: a `PlainWorld` with other people, the chat, weapons, buttons on the
// screen, the hunt and the leaderboards.
import { useEffect, useRef, useState } from 'react'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import type { FightLayer } from '../../fights/fight-layer.ts'
import { ArmsBar } from '../../fights/screen/arms-bar.tsx'
import { hasKeys } from '../../first-person/keys.ts'
import type { ArmsController, ArmsState } from '../../first-person/mount-arms.ts'
import { WorldPad } from '../../pad/world-pad.tsx'
import type { Track } from '../../sound/soundtrack.ts'
import { useWorldMusic } from '../../sound/world-music.ts'
import type { joinWorldRoom } from '../join-world-room.ts'
import { useOnScreen } from '../use-on-screen.ts'
import { useWorldRoom } from '../use-world-room.ts'
import { WorldChatBar } from '../world-chat-bar.tsx'
import { bringCompany, type CompanyOptions } from './company.ts'
import { HandsKeys } from './hands-keys.tsx'
import { PlainWorld, type PlainWorldProps, useIsUnder } from './plain-world.tsx'
import { ThisRoom } from './this-room.ts'
import type { Kit, Player, World } from './world.ts'
import { WorldKey } from './world-key.tsx'

const HuntPanel = lazyScreen(async () => ({ default: (await import('../../hunt/hunt-panel.tsx')).HuntPanel }))
const Leaderboards = lazyScreen(async () => ({
  default: (await import('../../leaders/leaderboards-dialog.tsx')).LeaderboardsDialog,
}))

export interface SharedWorldProps<State> extends PlainWorldProps<State>, Partial<CompanyOptions> {
  /**
   * The name of the room where the player meets others; null if the player is alone. If the name changes, the view
   * stays, and only the people change.
   */
  readonly room: string | null
  readonly music?: Track
  /**
   * `sayKey` ("t" by default) opens the input for a message. `talkKey` ("v" by default) has to be held while talking.
   */
  readonly sayKey?: string
  readonly talkKey?: string
  /** Whether the world is showing a menu of its own. The chat's keys then do nothing. */
  readonly hasMenu?: boolean
  /** Used instead of `joinWorldRoom`, for example to show made-up people on a test page. */
  readonly join?: typeof joinWorldRoom
  /** Adds a button for the leaderboards: its title, and the board that opens first. */
  readonly boards?: { readonly title: string; readonly start?: 'block' }
  /** Whether there is something to use just here. Set this only if the world shows a button of its own for it. */
  readonly canUse?: boolean
  /**
   * Whether to hide the status bar and the buttons on the screen, for example while the player looks on from above. To
   * hide the hands themselves, use `showsHands`.
   */
  readonly bodiless?: boolean
}

export default function SharedWorld<State>(props: SharedWorldProps<State>) {
  const {
    room: name,
    music,
    sayKey,
    talkKey,
    hasMenu = false,
    join,
    hunts = false,
    people,
    boards,
    canUse,
    bodiless = false,
    ...plain
  } = props
  const { build, tools, rests = false, vr = false, children } = plain
  const root = useRef<HTMLDivElement>(null)
  const armsRef = useRef<ArmsController>(null)
  const fightRef = useRef<FightLayer>(null)
  const [player, setPlayer] = useState<Player | null>(null)
  const [arms, setArms] = useState<ArmsState | null>(null)
  const [crouches, setCrouches] = useState(false)
  const [dialog, setDialog] = useState<'hunt' | 'leaders' | null>(null)
  const isUnder = useIsUnder(rests)
  const isShown = useOnScreen(root) && !isUnder
  const room = useWorldRoom(isShown ? name : null, join)
  useWorldMusic(music && isShown && !vr ? music : null)

  const buildShared = (alone: Kit): World<State> => {
    const { kit, end } = bringCompany(alone, room, { hunts, people }, (walking) => {
      armsRef.current = walking.arms
      fightRef.current = walking.fights
      setPlayer(walking)
    })
    const world = build(kit)
    return {
      frame: (dt, time) => world.frame(dt, time),
      update: (state) => world.update?.(state),
      rest: (on) => world.rest?.(on),
      end() {
        world.end?.()
        // Otherwise the status bar would keep listening to a fight that is over.
        armsRef.current = fightRef.current = null
        setPlayer(null)
        end()
      },
    }
  }
  useEffect(() => {
    setArms(player?.arms?.state ?? null)
    return player?.arms?.listen(setArms)
  }, [player])
  const open = (what: 'hunt' | 'leaders') => {
    player?.controls.freeMouse()
    setDialog(what)
  }
  const isTogether = name !== null
  // The buttons on the screen include one for the boards only if there is none at the top.
  const hasPadBoard = isTogether && !boards

  return (
    <ThisRoom value={room}>
      <PlainWorld
        {...plain}
        root={root}
        build={buildShared}
        tools={
          (tools || ((hunts || boards) && isTogether)) && (
            <>
              {tools}
              {boards && isTogether && (
                <WorldKey rare sign="leaders" title={boards.title} onClick={() => open('leaders')}>
                  Leaders
                </WorldKey>
              )}
              {hunts && isTogether && (
                <WorldKey
                  rare
                  sign="hunt"
                  title="The hunt: prizes hidden in the Ravid and rur Idezo"
                  onClick={() => open('hunt')}
                >
                  Hunt
                </WorldKey>
              )}
            </>
          )
        }
        hands={player?.arms && arms && !vr && !bodiless && <HandsKeys arms={player.arms} state={arms} />}
        talk={
          isTogether && (
            <WorldChatBar
              lines={room.chat}
              people={room.others}
              signed={room.signed}
              talking={room.talking}
              note={room.note}
              speaking={room.speaking}
              onSay={room.say}
              onTalk={room.talk}
              sayKey={sayKey}
              talkKey={talkKey}
              keysOn={() => !isUnder && !hasMenu && root.current !== null && hasKeys(root.current)}
            />
          )
        }
      >
        {player && !vr && !bodiless && (
          <WorldPad
            onJump={() => player.controls.press('jump')}
            onUse={player.controls.canUse ? () => player.controls.press('use') : undefined}
            canUse={canUse}
            crouched={crouches}
            onCrouch={() => setCrouches(player.controls.press('crouch'))}
            onEmote={player.arms ? () => player.arms?.emote() : undefined}
            {...(hasPadBoard && player.arms && { board: dialog === 'leaders', onBoard: () => open('leaders') })}
          />
        )}
        {arms && !vr && (
          <ArmsBar root={root} arms={arms} armsRef={armsRef} fightRef={fightRef} on={arms.up && isShown && !bodiless} />
        )}
        {dialog === 'leaders' && (
          <Leaderboards
            me={room.me}
            start={boards?.start}
            tournament={room.tournament}
            onClose={() => setDialog(null)}
          />
        )}
        {dialog === 'hunt' && (
          <HuntPanel place={name} where={() => player?.at ?? { x: 0, y: 0, z: 0 }} onClose={() => setDialog(null)} />
        )}
        {children}
      </PlainWorld>
    </ThisRoom>
  )
}
