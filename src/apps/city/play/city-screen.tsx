// One city: played by whoever holds its deed, looked at by everybody else.
import { useEffect, useEffectEvent, useReducer, useRef, useState } from 'react'
import { later, now } from '#common/clock.ts'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { useBackKey } from '#ui/page/use-back-key.ts'
import { useRead } from '#ui/use-read.ts'
import { type CityView, createCityView } from '../map/city-view.ts'
import { useRaids } from '../raids/use-raids.tsx'
import { fundsAdded } from '../saves/funds.ts'
import type { OwnCity, VisitedCity } from '../saves/open-city.ts'
import type { CityAction } from '../sim/actions/action.ts'
import { applyAction } from '../sim/actions/apply.ts'
import { LOG_TICK_LIMIT } from '../sim/saved/action-log.ts'
import type { CityEvent } from '../sim/state.ts'
import { formatCityMoney } from '../words.ts'
import { CityControls } from './city-controls.tsx'
import { lookAt, stepBack } from './controls.ts'
import { addFunds, foundCity } from './founding/found-city.ts'
import { FoundDialog } from './founding/found-dialog.tsx'
import { FoundingUnderWay } from './founding/founding-under-way.tsx'
import { useLateFunds } from './founding/use-late-funds.ts'
import { checkCityMoney } from './funds/money-check.ts'
import { shortOfMoney } from './funds/short-of-money.ts'
import type { CityGame, Over, OverOptions } from './game.ts'
import { newsSince } from './pace.ts'
import styles from './play.module.css'
import { hoverFeed } from './pointer/hover-feed.ts'
import { HoverTag } from './pointer/hover-tag.tsx'
import { runCity } from './run-city.ts'
import { isSaveDue, saveLineOf } from './saving/save-line.ts'
import { type Leaving, useLeaving } from './saving/use-leaving.ts'
import { useSaving } from './saving/use-saving.ts'
import { handToScripts } from './script-hook.ts'
import { BigBanner, useBanners } from './told/banners.tsx'
import { charterBanner, eventBanner } from './told/event-banner.ts'
import { useToasts } from './told/toast-list.ts'
import { Toasts } from './told/toasts.tsx'
import { reportsOf } from './top/reports.ts'
import { TitleBar } from './top/title-bar.tsx'
import { useRealm } from './top/use-realm.ts'
import { useCityKeys } from './use-city-keys.ts'
import { useControls } from './use-controls.ts'
import { useInsets, useNarrow } from './use-layout.ts'
import { useOtherDevices } from './use-other-devices.ts'

interface CityScreenProps {
  opened: VisitedCity | OwnCity
  me: string | null
  onLeave: (left: Leaving | null, next?: string) => void
  onNotKept: (text: string) => void
}

/**
 * How long a note stays on the screen, in milliseconds, unless the player dismisses it first.
 */
const NOTE_MS = 15_000
const AGE_MS = 20_000

export function CityScreen({ opened, me, onLeave, onNotKept }: CityScreenProps) {
  // Null means visiting. Whatever changes, saves or pays for the city has to check this first.
  const city = opened.visiting ? null : opened.city
  const { sim, plot, holder } = opened.visiting ? opened : opened.city
  const container = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const view = useRef<CityView>(null)
  // The sim and the city are changed in place, which React can't notice. Counting up forces a
  // render that reads them anew.
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  const phone = useNarrow(container)
  const { controls, change } = useControls(view)
  const { toasts, show, run } = useToasts(phone && (controls.tray ?? controls.panel))
  const { banners, tell, drop } = useBanners()
  const [hover] = useState(hoverFeed)
  // reportsOf returns a function, which is called at each render below. The arrow around it is
  // needed: given the function directly, useState would call it and keep its result instead.
  const [reports] = useState(() => reportsOf(sim))
  const [note, setNote] = useState(opened.note)
  // What is open over the city, with its options. `alone` hides the map and its controls, and
  // `runs` lets the city's clock go on meanwhile.
  const [over, setOver] = useState<({ draw: Over } & OverOptions) | null>(null)
  const { nation, leader } = useRealm(holder)
  const { data: checked } = useRead(opened.visiting ? opened.parcel : null, () => checkCityMoney(sim), {
    isEmpty: () => false,
  })
  const leave = useLeaving(city, onNotKept)
  // False at first only for an own city with something in `lost`. The player must then agree, in
  // the dialog at the end, to found a new city in its place.
  const [mayFound, setMayFound] = useState(opened.visiting || opened.lost === null)

  // Call this after any change to the sim: the map is told separately from React. The view is
  // still null until the effect below has created it.
  const refresh = () => {
    view.current?.setSim(sim)
    redraw()
  }

  const { save, saveByHand, keep } = useSaving(city, show, redraw)

  // The speed lives on the city, not in React state, so the redraw is what brings a new value to
  // the bars.
  const setSpeed = (speed: NonNullable<typeof city>['speed']) => {
    if (city) city.speed = speed
    redraw()
  }

  // Events for which there is no banner become an empty list, so flatMap drops them.
  const tellNews = (news: readonly CityEvent[]) => tell(news.flatMap((event) => eventBanner(sim, event) ?? []))

  // While a payment is under way, null is passed in place of `add`, so that no second payment can
  // be started from this message.
  const tellTooDear = (cost: number) => show(...shortOfMoney(sim, cost, city?.paying ? null : add))

  /** Does something to the city. Returns false if it was refused, after telling the player why. */
  const act = (action: CityAction): boolean => {
    if (!city) {
      show('Visiting: only the holder of this deed builds here.', 'info')
      return false
    }
    // Remembers the newest event before the action, so that newsSince can tell which events the
    // action itself added.
    const last = sim.events.at(-1)
    const done = applyAction(sim, action)
    if (!done.ok) {
      // The reason is compared word for word with the text from the sim's rules. If that text is
      // reworded, players get the plain refusal without the message about funds.
      if (done.why === 'Not enough money.') tellTooDear(done.cost)
      else show(done.why)
      return false
    }
    tellNews(newsSince(sim.events, last, sim.tick))
    refresh()
    // The save isn't awaited, so `act` can answer its caller at once.
    if (isSaveDue(city)) void save()
    return true
  }

  /** Waits for a payment to end. Meanwhile, time in the city stands still. */
  const paid = async (payment: Promise<number>): Promise<number> => {
    // The payment was started by the caller when it made the promise, so this redraw already shows
    // the city with it under way.
    redraw()
    try {
      return await payment
    } finally {
      // Runs after a failure too, because foundCity may have named the city before the payment
      // failed. The error still reaches the caller.
      refresh()
    }
  }
  const found = async (name: string, dollars: number) => {
    // If the payment fails, `paid` throws and `begin` is skipped, so the city isn't announced as
    // founded.
    if (city) begin(await paid(foundCity(city, name, dollars)))
  }
  // Shared by a founding paid for just now and one whose payment arrived late, so both start the
  // clock, tell the player and store the city alike.
  const begin = (funds: number) => {
    setSpeed('normal')
    const next = 'Zone homes by the roads, build a power plant, and run power lines to them.'
    show(`${sim.name} is founded, with ${formatCityMoney(funds)} in the treasury. ${next}`, 'ok')
    void keep(true)
    void save()
  }
  const add = async (dollars: number) => {
    if (!city) return
    show(fundsAdded(await paid(addFunds(city, dollars))), 'ok')
    void save()
  }
  // Handles payments that arrive after they were cut off. A late founding goes through `begin`,
  // while other money only gets a message. Nothing is said about funds if the dollars are 0,
  // though a new charter still gets its banner.
  const late = useLateFunds(city, mayFound, ({ dollars, chartered, founded }) => {
    refresh()
    if (founded) begin(dollars)
    else if (dollars) show(fundsAdded(dollars), 'ok')
    if (chartered) tell([charterBanner(sim)])
  })
  // Passing null for `draw` closes whatever is open, because `draw && …` then gives null.
  const open: CityGame['open'] = (draw, options) => setOver(draw && { draw, ...options })
  const raid = useRaids({ city, act, tell, show, open, save })

  // The map and the clock are set up once, by an effect without dependencies. These effect events
  // let their callbacks reach the functions of the latest render. With plain functions, isOver
  // would see `over` as it was at the first render, null, and no dialog would stop the clock.
  const acted = useEffectEvent(act)
  const toldTooDear = useEffectEvent(tellTooDear)
  const told = useEffectEvent(tellNews)
  const refreshed = useEffectEvent(redraw)
  const kept = useEffectEvent(keep)
  const isOver = useEffectEvent(() => over !== null && !over.runs)
  const ended = useEffectEvent(() =>
    show(`After ${LOG_TICK_LIMIT / 48} years, time stands still here. You can go on building.`, 'info'),
  )
  const lookForOthers = useEffectEvent(useOtherDevices(city, redraw))
  // biome-ignore lint/correctness/useExhaustiveDependencies: a screen shows one city for its whole life.
  useEffect(() => {
    if (!canvas.current || !container.current) return
    const map = createCityView(canvas.current, { plot, labels: false })
    view.current = map
    map.setSim(sim)
    map.center(32, 32)
    map.on('action', acted)
    map.on('tooDear', toldTooDear)
    // Visitors get an empty handler, so nothing is fed to the hover tag in a city that isn't
    // theirs.
    map.on('hover', city ? hover.tell : () => {})
    // Takes the controls from the updater's argument, because those captured by this effect would
    // be the ones of the first render.
    map.on('query', (picked) => change((controls) => lookAt(controls, picked)))
    const takeAway = city && handToScripts(city, { view: map, act: acted, save, keep: kept, setSpeed })
    const stop =
      city &&
      runCity(city, {
        container: container.current,
        // Time stands still before the founding, once another device has overtaken this one,
        // during a payment, and behind a dialog that doesn't let the city run.
        isHeld: () => city.isNew || city.isOvertaken || city.paying !== null || isOver(),
        onWeek: (news) => {
          map.setSim(sim)
          told(news)
        },
        onFigures: refreshed,
        keep: (atOnce) => void kept(atOnce),
        onBack: () => void lookForOthers(),
        onEnd: ended,
      })
    // The clock stops first, because its weekly callback draws on the map. Scripts lose their hold
    // on the view before it is destroyed.
    return () => {
      stop?.()
      takeAway?.()
      map.destroy()
    }
  }, [])
  // The last argument is a key that changes with whatever covers the map. Opening the zones tray
  // over an empty screen turns "null null undefined" into "zones null undefined".
  useInsets(container, view, phone, `${controls.tray} ${controls.panel} ${over?.alone}`)

  // The check of a visited city's money takes a moment, so add its result to the note when it arrives.
  useEffect(() => {
    // The trim removes the leading space when the first note was empty or is gone already. The
    // longer note also starts its time on the screen afresh.
    if (checked) setNote((before) => `${before} ${checked.text}`.trim())
  }, [checked])
  // The function that `later` returns serves as the cleanup, so a changed note cancels the old
  // timer and gets its full 15 seconds.
  useEffect(() => (note ? later(NOTE_MS, () => setNote('')) : undefined), [note])
  // Draw again now and then, so that "12 min ago" stays true.
  useEffect(() => {
    const timer = setInterval(refreshed, AGE_MS)
    return () => clearInterval(timer)
  }, [])

  const speed = city?.speed ?? 'pause'
  const isPlayed = city !== null && !city.isNew
  // The speed keys are off for visitors, before the founding, and while a dialog has the screen to
  // itself. Stepping back works in all these cases.
  useCityKeys(container, speed, isPlayed && !over?.alone ? setSpeed : null, () => change(stepBack))
  const goTo = (next?: string) => onLeave(leave(), next)
  // Takes no argument, so that an event passed by a button isn't mistaken for the next plot.
  const goHome = () => goTo()
  useBackKey(true, goHome)

  // Built anew at each render, though `sim` and `city` stay the same objects. Compare their
  // contents, not their identity, to find out whether the city has changed.
  const game: CityGame = {
    sim,
    plot,
    city,
    holder,
    me,
    phone,
    view,
    nation,
    leader,
    checked,
    reports: reports(),
    act,
    addFunds: add,
    raid,
    show,
    tell,
    save: saveByHand,
    leave: goTo,
    controls,
    change,
    open,
  }
  const line = saveLineOf(city, now())
  return (
    <>
      {phone && !over?.alone ? <TitleBar game={game} save={line} /> : <AppTop title="Viv Evizu" />}
      <div ref={container} className={styles.city} data-wide={!phone}>
        <canvas
          ref={canvas}
          className={styles.map}
          hidden={over?.alone}
          aria-label={`${sim.name || 'The city'}, seen from above`}
        />
        {!over?.alone && (
          <>
            <CityControls
              game={game}
              speed={speed}
              banners={banners}
              save={line}
              note={note}
              onSpeed={city ? setSpeed : null}
              onReadNote={() => setNote('')}
              onReadBanner={drop}
            />
            <BigBanner banners={banners} onDone={drop} />
            <HoverTag feed={hover} sim={sim} phone={phone} view={view} container={container} />
          </>
        )}
        <Toasts toasts={toasts} onAct={run} />
        {over?.draw(game)}
      </div>
      {city?.isNew &&
        late.isSettled &&
        (late.founding ? (
          <FoundingUnderWay payment={late.founding} onSendAgain={found} onLeave={goHome} />
        ) : (
          <FoundDialog parcel={city.parcel} land={plot.land} onFound={found} onLeave={goHome} />
        ))}
      {city?.isOvertaken && !over?.alone && (
        <Ask
          question="Played on another device"
          line={`You have since played ${sim.name} there. What you did here cannot be saved.`}
          yes="Open it again"
          onYes={() => goTo(city.parcel)}
          onClose={goHome}
        />
      )}
      {!opened.visiting && !mayFound && (
        <Ask
          question="Found a new city here?"
          line={`${opened.lost} A new city would take its place.`}
          yes="Found a new one"
          danger
          onYes={() => setMayFound(true)}
          onClose={goHome}
        />
      )}
    </>
  )
}
