// Joins a world room for a 3D screen. Passes the room's news on to the screen's layers, and keeps the chat.
import { type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { now } from '#common/clock.ts'
import type { FightLayer, FightView } from '../fights/fight-layer.ts'
import type { HuntLayer } from '../hunt/hunt-layer.ts'
import type { PeopleLayer } from '../people/people-layer.ts'
import type { ArenaState, BlockTournament, HuntPrize, WorldChatLine, WorldRank } from './events.ts'
import { joinWorldRoom } from './join-world-room.ts'
import { personLabel, type WorldPerson } from './people.ts'
import type { WorldRoom, WorldRoomHandlers } from './world-room.ts'

const LINES_KEPT = 30
const FINDING = 'Finding the others…'

export interface ShownLine extends WorldChatLine {
  /** Different for each message on the screen. */
  readonly key: number
}

/** What a screen shows of the room in which the player is. */
interface RoomNews {
  /** How many other people are here. */
  readonly others: number
  /** Whether the player's own voice is on. */
  readonly talking: boolean
  /** The names of the others who are talking now, in the order in which they began. */
  readonly speaking: readonly string[]
  /** What is wrong with the connection or with a voice, as a sentence to show; null if nothing is wrong. */
  readonly note: string | null
  /** Add `skew` to this device's time to get the time on the reader's clock. In milliseconds. */
  readonly arena: (ArenaState & { readonly skew: number }) | null
  /** The player's id; null until the room knows them. */
  readonly me: string | null
  /** Null for a visitor. Undefined in a room without ranks, and until the room knows the player. */
  readonly rank: WorldRank | null | undefined
  readonly tournament: BlockTournament | null
}

const ALONE: RoomNews = {
  others: 0,
  talking: false,
  speaking: [],
  note: null,
  arena: null,
  me: null,
  rank: undefined,
  tournament: null,
}

export interface WorldRoomHook extends RoomNews {
  readonly worldRef: RefObject<WorldRoom | null>
  readonly peopleRef: RefObject<PeopleLayer | null>
  readonly fightRef: RefObject<FightLayer | null>
  readonly lastPeople: RefObject<readonly WorldPerson[]>
  readonly chat: readonly ShownLine[]
  /** False for a visitor; null until the player has entered any room. */
  readonly signed: boolean | null
  /**
   * These set the layers that get the room's news; null for none. A new layer first gets the people, the player's state
   * or the prizes that are already known.
   */
  attach(layer: PeopleLayer | null): void
  attachFight(layer: FightLayer | null): void
  attachHunt(layer: HuntLayer | null): void
  /** `say` and `talk` return what went wrong, as a sentence to show, or null. */
  say(text: string): Promise<string | null>
  talk(on: boolean): Promise<string | null>
}

/** Joins the given room, and leaves it when another room or null is given, or when the screen closes. */
export function useWorldRoom(room: string | null, join: typeof joinWorldRoom = joinWorldRoom): WorldRoomHook {
  const worldRef = useRef<WorldRoom | null>(null)
  const peopleRef = useRef<PeopleLayer | null>(null)
  const fightRef = useRef<FightLayer | null>(null)
  const huntRef = useRef<HuntLayer | null>(null)
  const lastPeople = useRef<readonly WorldPerson[]>([])
  const view = useRef<FightView | null>(null)
  /**
   * The prizes that have come into sight, until somebody finds them. The room tells of each prize only once, so a hunt
   * layer that comes late gets them from here.
   */
  const prizes = useRef(new Map<string, HuntPrize>())
  const lines = useRef(0)
  const [news, setNews] = useState(ALONE)
  const [chat, setChat] = useState<readonly ShownLine[]>([])
  const [signed, setSigned] = useState<boolean | null>(null)

  /** Draws the screen again only if something has changed, because the list of people comes several times a second. */
  const show = (change: Partial<RoomNews>) =>
    setNews((old) =>
      Object.entries(change).every(([name, value]) => old[name as keyof RoomNews] === value)
        ? old
        : { ...old, ...change },
    )

  const handlersFor = (): WorldRoomHandlers => {
    const speaking = new Map<string, string>()
    return {
      onYou(you) {
        const { id, fights, hp, rank, hands, kit } = you
        view.current = { id, fights, hp, rank, hands, kit }
        setSigned(you.signed)
        show({ me: id, rank })
        fightRef.current?.you(view.current)
      },
      onRank(rank) {
        const { current } = view
        if (current) view.current = { ...current, rank, hands: current.kit ? current.hands : rank.open }
        show({ rank })
        fightRef.current?.rank(rank)
      },
      onHurt: (hurt) => fightRef.current?.hurt(hurt),
      onFx: (fx) => fightRef.current?.fx(fx),
      onSelf(self) {
        if (view.current) view.current = { ...view.current, hp: self.hp }
        fightRef.current?.self(self)
      },
      onPrize(prize) {
        prizes.current.set(prize.id, prize)
        huntRef.current?.prize(prize)
      },
      onFound(found) {
        prizes.current.delete(found.prize)
        huntRef.current?.found(found, view.current?.id ?? null)
      },
      onPrized: () => huntRef.current?.prized(),
      onArena: (arena) => show({ arena: { ...arena, skew: arena.now - now() } }),
      onTournament: (tournament) => show({ tournament }),
      onPeople(people) {
        lastPeople.current = people
        peopleRef.current?.people(people)
        show({ others: people.length })
      },
      onSay(line) {
        if (!line.mine) peopleRef.current?.say(line.id, line.text)
        lines.current = (lines.current + 1) % 100
        const key = now() * 100 + lines.current
        setChat((old) => [...old, { ...line, key }].slice(-LINES_KEPT))
      },
      onGone(id) {
        peopleRef.current?.gone(id)
        lastPeople.current = lastPeople.current.filter((person) => person.id !== id)
        show({ others: lastPeople.current.length })
      },
      onTalking(id, on) {
        if (id === 'me' || id === view.current?.id) {
          show({ talking: on })
          return
        }
        peopleRef.current?.talking(id, on)
        const person = lastPeople.current.find((one) => one.id === id)
        if (on) speaking.set(id, person ? personLabel(person) : 'someone')
        else speaking.delete(id)
        show({ speaking: [...speaking.values()] })
      },
      onTrouble: (note) => show({ note }),
    }
  }

  const enter = useEffectEvent((name: string) => {
    const joined = join(name, handlersFor())
    worldRef.current = joined
    return joined
  })
  const leave = useEffectEvent((joined: WorldRoom) => {
    joined.close()
    view.current = null
    fightRef.current?.left()
    huntRef.current?.left()
    prizes.current.clear()
    if (worldRef.current === joined) worldRef.current = null
    lastPeople.current = []
    peopleRef.current?.clear()
    setNews(ALONE)
  })
  useEffect(() => {
    if (room === null) return
    const joined = enter(room)
    return () => leave(joined)
  }, [room])

  const attach = useCallback((layer: PeopleLayer | null) => {
    peopleRef.current = layer
    layer?.people(lastPeople.current)
  }, [])
  const attachFight = useCallback((layer: FightLayer | null) => {
    fightRef.current = layer
    if (view.current) layer?.you(view.current)
  }, [])
  const attachHunt = useCallback((layer: HuntLayer | null) => {
    huntRef.current = layer
    for (const prize of prizes.current.values()) layer?.prize(prize)
  }, [])
  const say = useCallback(async (text: string) => (worldRef.current ? worldRef.current.say(text) : FINDING), [])
  const talk = useCallback(
    async (on: boolean) => (worldRef.current ? worldRef.current.talk(on) : on ? FINDING : null),
    [],
  )
  return {
    ...news,
    worldRef,
    peopleRef,
    fightRef,
    lastPeople,
    chat,
    signed,
    attach,
    attachFight,
    attachHunt,
    say,
    talk,
  }
}
