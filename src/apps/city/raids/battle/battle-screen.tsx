// A raid, fought on the target's map: taps send the troops.
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { every, later, now } from '#common/clock.ts'
import { Button, Buttons, IconButton } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Dialog } from '#ui/dialogs/dialog.tsx'
import { useBackKey } from '#ui/page/use-back-key.ts'
import type { BattleResult } from '../../army/field.ts'
import { BATTLE_MAX_STEPS, BATTLE_STEPS_PER_SECOND } from '../../army/measures.ts'
import { foughtRaid, type RaidBody, raidLoot } from '../../army/raid.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import { type CityView, createCityView } from '../../map/city-view.ts'
import { raidLayer } from '../../map/troops/raid-layer.ts'
import { Meter } from '../../play/parts/meter.tsx'
import { isInSight } from '../../play/run-city.ts'
import { useInsets } from '../../play/use-layout.ts'
import { armyTotal } from '../../sim/army/army.ts'
import { TROOP_KINDS, troopName } from '../../sim/rules/troops.ts'
import { formatCityMoney } from '../../words.ts'
import type { OpenBattle } from '../set-out.ts'
import styles from './battle.module.css'
import { BattleOver } from './battle-over.tsx'
import { formatBattleClock, formatTicketClock } from './battle-words.ts'
import { Fight, type FightFigures, type Sent } from './fight.ts'
import { follower } from './follow.ts'

interface BattleScreenProps {
  battle: OpenBattle
  phone: boolean
  /** Called with the battle's first step. If the screen closes before that, a raid for stakes can be opened again. */
  onBegin: () => void
  /** Files a raid for stakes. If that fails, call this again. */
  onFile: (body: RaidBody) => Promise<{ txid: string | null }>
  onClose: () => void
}

/**
 * The key makes React throw the old `Round` away and mount a new one, so "Again" starts with a new
 * fight, no outcome and speed 1. No state has to be reset by hand.
 */
export function BattleScreen(props: BattleScreenProps) {
  const [round, setRound] = useState(0)
  return <Round key={round} {...props} round={round} onAgain={() => setRound(round + 1)} />
}

/** At most this many commands in a raid for stakes, so that its record does not get too long. */
const STAKES_COMMANDS = 1_500
/**
 * The map moves with each frame, but React draws the figures at most once in this time, about five
 * times a second.
 */
const FIGURES_MS = 200
/**
 * The most real time that one frame may add. After ten seconds without frames, the battle goes on
 * by 250 ms, or 500 ms at double speed, instead of leaping ahead.
 */
const LONGEST_FRAME_MS = 250
/**
 * Leaves the end of the battle on view for a moment before the outcome covers it.
 */
const END_MS = 900
const TICKET_SHOWN_MS = 5 * 60_000
const ZOOM = 2
/** The hint about taps goes away after this many steps, or once the player sends troops. */
const HINT_STEPS = 20 * BATTLE_STEPS_PER_SECOND

export interface Outcome {
  /** Null when the raid was called off. */
  result: BattleResult | null
  /** What is filed after a raid for stakes; null after practice. */
  body: RaidBody | null
}

interface RoundProps extends BattleScreenProps {
  round: number
  onAgain: () => void
}

/**
 * One fight from its first step to its outcome. The `Fight` lives outside React and is moved by
 * the frame loop; React only holds copies of its figures and what the player has chosen. The loop
 * is set up once and reads those choices through effect events.
 */
function Round({ battle, phone, onBegin, onFile, onClose, round, onAgain }: RoundProps) {
  const { target, army, era, edge, seed, ticket, until } = battle
  // The initialiser runs on mounting, so all renders share one fight. A raid for stakes takes the
  // seed as it is; practice adds the round, so that "a/0" is followed by "a/1" and the next try is
  // not a repeat.
  const [fight] = useState(() => new Fight({ ...target, army, era, edge, seed: ticket ? seed : `${seed}/${round}` }))
  const container = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const view = useRef<CityView>(null)
  const [figures, setFigures] = useState<FightFigures>(() => fight.figures())
  const [isPaused, setPaused] = useState(false)
  const [speed, setSpeed] = useState<1 | 2>(1)
  const [sent, setSent] = useState<Sent>('all')
  const [isPast, setPast] = useState(false)
  const [isAsking, setAsking] = useState(false)
  const [outcome, setOutcome] = useState<Outcome | null>(null)
  const left = useTimeLeft(until)

  // The first ending counts: once there is an outcome, later calls do nothing, so the body handed
  // to `BattleOver` stays the same.
  const end = (isCalledOff: boolean) => {
    if (outcome) return
    const result = isCalledOff ? null : fight.battle.result
    setAsking(false)
    // Without a ticket the body is null, which is what makes `BattleOver` show practice and file
    // nothing.
    setOutcome({ result, body: ticket && foughtRaid(fight.battle, army, era, target.sim) })
  }
  const callOff = () => {
    // Between the last step and the outcome there is a result but no outcome yet. Calling off does
    // nothing then, so a decided battle keeps its result.
    if (outcome || fight.battle.result) return
    if (ticket) setAsking(true)
    else onClose()
  }
  useBackKey(true, callOff)

  // These wrappers let the loop, which is set up once, see the latest state and props. Read
  // directly, the values would stay those of the first render.
  const isStill = useEffectEvent(() => isPaused || isAsking || outcome !== null)
  const pace = useEffectEvent(() => speed)
  const begun = useEffectEvent(onBegin)
  const ended = useEffectEvent(() => end(false))
  /**
   * Files a raid for stakes as it stands if the screen closes in the middle of it. Otherwise, every troop that marched
   * would be lost.
   */
  const leave = useEffectEvent(() => {
    // With an outcome, `BattleOver` does the filing, so filing here too would do it twice. At step
    // 0 nothing has been fought yet.
    if (!ticket || outcome || fight.battle.t === 0) return
    // If this fails, the raid stays noted on this device, and is filed later.
    onFile(foughtRaid(fight.battle, army, era, target.sim)).catch(() => {})
  })
  const tapped = useEffectEvent((tap: Parameters<Fight['send']>[0]) => {
    // The limit is only for stakes; practice takes any number of commands. Taps while paused still
    // go through, as only an outcome stops them.
    if (outcome || (ticket && fight.battle.log.length >= STAKES_COMMANDS)) return
    fight.send(tap, sent, isPast, performance.now())
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a round is one fight from its start to its end.
  useEffect(() => {
    const box = container.current
    if (!canvas.current || !box) return
    const map = createCityView(canvas.current, { plot: target.plot, labels: false })
    view.current = map
    // The map shows the fight's own city and not `target.sim`, because buildings turn to rubble in
    // the former while the latter stays as it was.
    map.setSim(fight.city)
    map.setRaid(raidLayer(fight.view))
    const start = fight.middle()
    if (start) map.center(start.x, start.y)
    map.zoomTo(ZOOM)
    map.on('query', tapped)

    let pending = 0
    let last = performance.now()
    let shown = 0
    let inSight = true
    let hasBegun = false
    const follow = follower(map)
    let stopEnd = () => {}
    let isEnding = false
    const frame = (time: number) => {
      pending = requestAnimationFrame(frame)
      // A frame's time can lie slightly before the `performance.now()` read at the start, so a
      // negative difference is raised to 0.
      const ms = Math.min(LONGEST_FRAME_MS, Math.max(0, time - last))
      last = time
      if (inSight && !isStill()) fight.advance(ms * pace(), time)
      if (!hasBegun && fight.battle.t > 0) {
        // The step count leaves 0 only after an advance, so a screen closed or paused before that
        // has not begun the raid.
        hasBegun = true
        begun()
      }
      // `tearDown` returns true when buildings have newly fallen; only then does the map need the
      // city again.
      if (fight.tearDown()) map.setSim(fight.city)
      if (inSight && !isStill()) follow(fight.middle(), time, ms)
      // What follows runs at most every 200 ms: the check for being in sight, the figures and the
      // end. A hidden battle may therefore run on that long before it halts.
      if (time - shown < FIGURES_MS) return
      shown = time
      // The loop keeps asking for frames while the battle is out of sight, or it would not notice
      // the return.
      inSight = isInSight(box)
      setFigures(fight.figures())
      if (!fight.battle.result || isEnding) return
      // Frames go on after the result, so without this mark each later round of figures would
      // start another timer.
      isEnding = true
      stopEnd = later(END_MS, ended)
    }
    pending = requestAnimationFrame(frame)
    const takeAway = handToScripts(fight, map, ticket !== null)
    // The frame and the timer are stopped first, so that neither touches the map once it is
    // destroyed. If the screen closes between the result and the outcome, `ended` no longer comes
    // and `leave` files the raid instead.
    return () => {
      cancelAnimationFrame(pending)
      stopEnd()
      takeAway()
      map.setRaid(null)
      map.destroy()
      leave()
    }
  }, [])
  useInsets(container, view, phone, '')

  const { raiders } = figures
  const names = Object.fromEntries(TROOP_KINDS.map((kind) => [kind, `${troopName(kind, era)} ${raiders[kind]}`]))
  const stake = `For stakes: ${formatCityMoney(raidLoot('raider', target.sim.funds))} if its Town Hall falls`
  // Shown only in the last five minutes: 61,000 ms left reads "ticket 1:01". Without a time limit
  // `left` is infinite and the text stays empty.
  const clock = left < TICKET_SHOWN_MS && !outcome ? ` · ticket ${formatTicketClock(left)}` : ''
  return (
    <div ref={container} className={styles.battle} data-wide={!phone}>
      <canvas ref={canvas} aria-label={`${target.name}, seen from above`} />
      <header className={styles.top} data-covers={phone ? 'top' : undefined}>
        <IconButton label="Call the raid off" onClick={callOff}>
          <CityIcon name="back" size={22} />
        </IconButton>
        <div>
          <h2>Raid on {target.name}</h2>
          <small>{ticket ? stake + clock : 'Practice: nothing is staked'}</small>
        </div>
        <span className={styles.clock} role="timer" title="Time left">
          {formatBattleClock(BATTLE_MAX_STEPS - figures.t)}
        </span>
        <div className={styles.seat} title="The Town Hall">
          <CityIcon name="hall" size={20} />
          <Meter label="The Town Hall" value={figures.seat} tone="bad" />
        </div>
      </header>
      <footer className={styles.orders} data-covers={phone ? 'bottom' : undefined}>
        {fight.battle.log.length === 0 && figures.t < HINT_STEPS && !outcome && (
          <p className={styles.hint}>Tap a building or a place, and your troops go there</p>
        )}
        <Choices<Sent>
          label="Which troops your taps send"
          options={{ all: `All ${armyTotal(raiders)}`, ...(names as Record<Exclude<Sent, 'all'>, string>) }}
          value={sent}
          onChange={setSent}
          isOff={(kind) => kind !== 'all' && raiders[kind] === 0}
        />
        <div className={styles.keys}>
          <Button
            title="March past whatever is in the way instead of fighting it"
            aria-pressed={isPast}
            onClick={() => setPast(!isPast)}
          >
            March past
          </Button>
          <Button onClick={() => setPaused(!isPaused)}>{isPaused ? 'Go on' : 'Pause'}</Button>
          <Button aria-label="Twice as fast" aria-pressed={speed === 2} onClick={() => setSpeed(speed === 1 ? 2 : 1)}>
            ×2
          </Button>
          <small title="Defenders standing">{figures.defenders} defending</small>
        </div>
      </footer>
      {isAsking && (
        <Dialog
          title="Call the raid off?"
          onClose={() => setAsking(false)}
          actions={
            <Buttons>
              <Button kind="danger" onClick={() => end(true)}>
                Call it off
              </Button>
              <Button kind="main" onClick={() => setAsking(false)}>
                Keep fighting
              </Button>
            </Buttons>
          }
        >
          <p>It counts as a raid lost. The troops that fell stay fallen, and the rest come home.</p>
        </Dialog>
      )}
      {outcome && (
        <BattleOver
          outcome={outcome}
          left={left}
          onFile={onFile}
          onClose={onClose}
          onAgain={onAgain}
          name={target.name}
          seat={figures.seat}
        />
      )}
    </div>
  )
}

/** Counts down the milliseconds that are left until the time `until`, once a second. */
function useTimeLeft(until: number): number {
  const [left, setLeft] = useState(() => until - now())
  // Works out the rest anew from the clock each time; taking off 1,000 per tick would drift when
  // ticks come late. An infinite `until` needs no timer. Past the end the number turns negative,
  // and the ticket clock shows it as 0:00.
  useEffect(() => (until < Number.POSITIVE_INFINITY ? every(1_000, () => setLeft(until - now())) : undefined), [until])
  return left
}

/**
 * On a page that a test has marked, puts the battle into `__raid` for its scripts. The returned function removes it.
 */
function handToScripts(fight: Fight, view: CityView, stakes: boolean): () => void {
  const page = window as { __vivevizuTest?: unknown; __raid?: object }
  // Gives back a function here too, so that the clean-up can call it without asking.
  if (!page.__vivevizuTest) return () => {}
  const { battle, ids, city } = fight
  // These are the live objects of the fight on screen, so what a script changes in them shows in
  // the battle.
  page.__raid = { battle, view, ids, city, stakes, run: (steps: number) => fight.run(steps) }
  return () => {
    delete page.__raid
  }
}
