// While a city is played: writes the city's raids into its log, and sends its army on new ones.
import { useEffect, useEffectEvent, useRef } from 'react'
import { every, later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { Spinner } from '#ui/spinner.tsx'
import type { RaidBody } from '../army/raid.ts'
import type { CityGame } from '../play/game.ts'
import { hasUnsavedChanges, type SaveResult } from '../saves/city-in-play.ts'
import styles from './battle/battle.module.css'
import { BattleScreen } from './battle/battle-screen.tsx'
import { noteBegun } from './raids-out.ts'
import { type OpenBattle, type RaidTarget, setOut } from './set-out.ts'
import { takeInRaids } from './take-in.ts'
import { fileFoughtRaid } from './unfiled.ts'

type RaidHost = Pick<CityGame, 'city' | 'act' | 'tell' | 'show' | 'open'> & {
  /** Saves on chain. The player is told only if that fails. */
  save(): Promise<SaveResult | null>
}

/**
 * The first look at the raids comes 2.5 seconds after mounting, the later ones five minutes apart.
 */
const FIRST_MS = 2_500
const EVERY_MS = 300_000

/** Returns the function that sends the army out to raid. */
export function useRaids({ city, act, tell, show, open, save }: RaidHost): (target: RaidTarget) => Promise<void> {
  // Belongs to the current mount. Its signal ends a running round and a march when the screen goes
  // away.
  const life = useRef<AbortController>(null)
  // A ref changes at once, without waiting for a render, so a second press during the march is
  // ignored. It stays true until the battle closes or setting out fails.
  const isOut = useRef(false)

  const takeIn = async () => {
    if (city && !city.isNew && life.current) await takeInRaids({ city, act, tell }, life.current.signal)
  }
  const takeInAndSave = async () => {
    await takeIn()
    // Saves only if something is unsaved after the round, and not once the screen has gone.
    if (city && hasUnsavedChanges(city) && !life.current?.signal.aborted) await save()
  }
  // The effect below runs once per mount, so its timers need an effect event to reach the newest
  // city and host functions.
  const look = useEffectEvent(takeIn)
  useEffect(() => {
    const run = new AbortController()
    life.current = run
    const stopFirst = later(FIRST_MS, () => void look())
    const stop = every(EVERY_MS, () => void look())
    return () => {
      run.abort()
      stopFirst()
      stop()
    }
  }, [])

  const fight = (battle: OpenBattle) => {
    const { ticket } = battle
    const file = async (body: RaidBody) => {
      // A failed filing throws to the battle screen before any round starts. The screen may call
      // again, since the raid is found by its ticket.
      const filed = await fileFoughtRaid(city?.parcel ?? '', ticket?.id ?? '', body)
      // Not awaited, so the screen gets its result without waiting for the log or the save.
      void takeInAndSave()
      return filed
    }
    const close = () => {
      isOut.current = false
      open(null)
      if (ticket) void takeInAndSave()
    }
    const begin = () => noteBegun(battle)
    open(({ phone }) => <BattleScreen battle={battle} phone={phone} onBegin={begin} onFile={file} onClose={close} />, {
      alone: true,
    })
  }

  return async (target) => {
    // The signal is taken once, at the start, so this march stays tied to the mount it began in,
    // even if a remount replaces the controller.
    const { signal } = life.current ?? {}
    if (!city || !signal || isOut.current) return
    isOut.current = true
    const onStep = (text: string) => {
      if (!signal.aborted) open(() => <Marching text={text} />)
    }
    onStep(`Marching on ${target.name}…`)
    try {
      const battle = await setOut(city, target, { onStep, takeIn, signal })
      if (!signal.aborted) fight(battle)
    } catch (error) {
      // Released only on failure. After success the battle's close does it, so no second army can
      // leave during a fight.
      isOut.current = false
      if (signal.aborted) return
      open(null)
      show(`The raid could not set out: ${messageOf(error)}`)
    }
  }
}

const Marching = ({ text }: { text: string }) => (
  <div className={styles.marching}>
    <p role="status">
      <Spinner /> {text}
    </p>
  </div>
)
