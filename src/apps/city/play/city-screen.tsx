// One city: played by whoever holds its deed, looked at by everybody else.
import { useEffect, useEffectEvent, useReducer, useRef, useState } from 'react'
import { later, now } from '#common/clock.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { useBackKey } from '#ui/use-back-key.ts'
import { CityIcon } from '../icons/city-icon.tsx'
import { type CityView, createCityView } from '../map/city-view.ts'
import type { OwnCity, VisitedCity } from '../saves/open-city.ts'
import type { CityAction } from '../sim/actions/action.ts'
import { applyAction } from '../sim/actions/apply.ts'
import { LOG_TICK_LIMIT } from '../sim/saved/action-log.ts'
import { formatCityMoney } from '../words.ts'
import { CityBar } from './city-bar.tsx'
import { foundCity, settleIn } from './founding/found-city.ts'
import { FoundDialog } from './founding/found-dialog.tsx'
import styles from './play.module.css'
import { runCity } from './run-city.ts'
import { isSaveDue, saveLineOf } from './save-line.ts'
import { handToScripts } from './script-hook.ts'
import { useToasts } from './toast-list.ts'
import { Toasts } from './toasts.tsx'
import { useCityKeys } from './use-city-keys.ts'
import { type Leaving, useLeaving } from './use-leaving.ts'
import { useSaving } from './use-saving.ts'

interface CityScreenProps {
  opened: VisitedCity | OwnCity
  onLeave: (left: Leaving | null, next?: string) => void
  onNotKept: (text: string) => void
}

const NOTE_MS = 15_000
const AGE_MS = 20_000

export function CityScreen({ opened, onLeave, onNotKept }: CityScreenProps) {
  const city = opened.visiting ? null : opened.city
  const { sim, plot } = opened.visiting ? opened : opened.city
  const container = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const view = useRef<CityView>(null)
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  const { toasts, show, run } = useToasts()
  const [note, setNote] = useState(opened.note)
  const leave = useLeaving(city, onNotKept)
  /** Time stands still: money is on its way. */
  const isPaying = useRef(false)
  const [isSettled, setSettled] = useState(!city)
  const [mayFound, setMayFound] = useState(opened.visiting || opened.lost === null)

  const refresh = () => {
    view.current?.setSim(sim)
    redraw()
  }

  const { save, saveByHand, keep } = useSaving(city, show, redraw)

  const setSpeed = (speed: NonNullable<typeof city>['speed']) => {
    if (city) city.speed = speed
    redraw()
  }

  /** The one way by which what the player does reaches the city. */
  const act = (action: CityAction): boolean => {
    if (!city) {
      show('Visiting: only the holder of this deed builds here.', 'info')
      return false
    }
    const done = applyAction(sim, action)
    if (!done.ok) {
      const isShort = done.why === 'Not enough money.'
      show(isShort ? `Not enough money: that costs ${formatCityMoney(done.cost)}.` : done.why)
      return false
    }
    refresh()
    if (isSaveDue(city)) void save()
    return true
  }

  /** With the clock at a stand. */
  const paying = async <Result,>(pay: () => Promise<Result>): Promise<Result> => {
    isPaying.current = true
    try {
      return await pay()
    } finally {
      isPaying.current = false
      refresh()
    }
  }
  const settle = useEffectEvent(async () => {
    if (!city) return
    const { dollars, chartered } = await paying(() => settleIn(city))
    if (dollars) show(`Funds added: ${formatCityMoney(dollars)}.`, 'ok')
    if (chartered) show(`${sim.name || 'The city'} takes its new charter: people want things to do now.`, 'info')
    setSettled(true)
  })
  const found = async (name: string, dollars: number) => {
    if (!city) return
    await paying(() => foundCity(city, name, dollars))
    city.speed = 'normal'
    const next = 'Zone homes by the roads, build a power plant, and run power lines to them.'
    show(`${sim.name} is founded, with ${formatCityMoney(dollars)} in the treasury. ${next}`, 'ok')
    void keep(true)
    void save()
  }

  const acted = useEffectEvent(act)
  const refreshed = useEffectEvent(redraw)
  const kept = useEffectEvent(keep)
  const ended = useEffectEvent(() =>
    show(`After ${LOG_TICK_LIMIT / 48} years time stands still here. You can go on building.`, 'info'),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: a screen shows one city for its whole life.
  useEffect(() => {
    if (!canvas.current || !container.current) return
    const map = createCityView(canvas.current, { plot })
    view.current = map
    map.setSim(sim)
    map.center(32, 32)
    map.on('action', acted)
    void settle()
    map.on('query', ({ building }) => map.setSelected(building?.id ?? null))
    const takeAway = city && handToScripts(city, { view: map, act: acted, save, keep: kept, setSpeed })
    const stop =
      city &&
      runCity(city, {
        container: container.current,
        isHeld: () => city.isNew || isPaying.current,
        onWeek: () => map.setSim(sim),
        onFigures: refreshed,
        keep: (atOnce) => void kept(atOnce),
        onEnd: ended,
      })
    return () => {
      stop?.()
      takeAway?.()
      map.destroy()
    }
  }, [])

  useEffect(() => (note ? later(NOTE_MS, () => setNote('')) : undefined), [note])
  // "12 min ago" grows older by itself.
  useEffect(() => {
    const timer = setInterval(refreshed, AGE_MS)
    return () => clearInterval(timer)
  }, [])

  const speed = city?.speed ?? 'pause'
  useCityKeys(container, speed, city && !city.isNew ? setSpeed : null)
  const goHome = () => onLeave(leave())
  useBackKey(true, goHome)

  const line = saveLineOf(city, now())
  return (
    <>
      <AppTop
        onBack={goHome}
        back="Back to your cities"
        title={
          <span className={styles.name}>
            <b>{sim.name || `Plot ${sim.parcel}`}</b>
            <small data-tone={line.tone}>{line.text}</small>
          </span>
        }
        tools={
          city && (
            <IconButton label="Save to chain" disabled={city.saving !== null} onClick={saveByHand}>
              <CityIcon name="chain" size={22} />
            </IconButton>
          )
        }
      />
      <div ref={container} className={styles.city}>
        <canvas ref={canvas} aria-label={`${sim.name || 'The city'}, seen from above`} />
        <CityBar sim={sim} speed={speed} onSpeed={city ? setSpeed : null} />
        {note && (
          <p className={styles.note} role="status">
            <CityIcon name={city ? 'chain' : 'eye'} size={20} />
            <span>{note}</span>
            <IconButton label="Dismiss" onClick={() => setNote('')}>
              <Icon name="close" size={16} />
            </IconButton>
          </p>
        )}
        {city && speed === 'pause' && !city.isNew && (
          <span className={styles.paused} aria-hidden="true">
            Paused
          </span>
        )}
        <Toasts toasts={toasts} onAct={run} />
      </div>
      {city?.isNew && isSettled && mayFound && (
        <FoundDialog parcel={city.parcel} land={plot.land} onFound={found} onLeave={goHome} />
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
