/*
 * Lays out the panel for clicking: word field, counter, main button, speed, bursts, auto clicks,
 * the way to the chain and the costs. Counts come in through `state`, and what the user does goes
 * out through `clicking`, so no count is kept here. Effects take another path: `shown` gets the
 * elements to draw on after the first render and then works on them outside React, while its
 * message and its called word are read through a subscription.
 */
import { useEffect, useRef, useSyncExternalStore } from 'react'
import { now } from '#common/clock.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { type Clicking, type ClickState, inLine, totalOf } from './clicking.ts'
import { Counter } from './feel/counter.tsx'
import type { Shown, Toast } from './feel/feel.ts'
import styles from './machine.module.css'
import { BadgeMark, PlaceMark } from './marks/marks.tsx'
import { Path } from './path.tsx'
import { clickLevel, landingRate } from './rules/game.ts'
import { countText, usdText } from './rules/words.ts'
import { SpeedMeter } from './speed-meter.tsx'
import { WordButton } from './word-button.tsx'
import { WordField } from './word-field.tsx'

interface MachineProps {
  state: ClickState
  clicking: Clicking
  shown: Shown
  /**
   * While this is empty, the burst buttons are disabled. Auto clicks can then be turned off, but
   * not on.
   */
  word: string
  /**
   * The meter gets the higher of this and `state.best`, so that the best is never below the speed
   * shown: with a speed of 12 and a best of 9, it gets 12.
   */
  speed: number
}

const RATES = { 0: 'Off', 2: '2 a second', 5: '5 a second', 10: '10 a second' } as const
/**
 * The keys of `RATES` as strings, since object keys are strings at run time. The value passed to
 * `Choices` is cast to this type without a check, so `state.auto` must be 0, 2, 5 or 10.
 */
type Rate = '0' | '2' | '5' | '10'

/**
 * The section with the button to click. Messages and errors appear in place of the hint, so that the button never moves
 * while somebody clicks it.
 */
export function Machine({ state, clicking, shown, word, speed }: MachineProps) {
  const sky = useRef<HTMLCanvasElement>(null)
  const pops = useRef<HTMLSpanElement>(null)
  // The canvas is attached in this component, but `pops` and `hops` are filled by `WordButton` and
  // `Path`.
  const hops = useRef<SVGGElement>(null)
  // Refs are set before effects run, so all three elements are there if the children attach theirs
  // in the first render. Later renders do not try again unless `shown` changes. Until `drawOn` is
  // called, sounds and messages work, but nothing is drawn.
  useEffect(() => {
    if (sky.current && pops.current && hops.current) shown.drawOn(sky.current, pops.current, hops.current)
  }, [shown])
  // React compares each result with the last one by identity. `shown.toast` returns the stored
  // message itself; if it built a new object for each call, React would render again and again.
  const toast = useSyncExternalStore(shown.subscribe, shown.toast)
  const call = useSyncExternalStore(shown.subscribe, shown.call)
  const waiting = inLine(state)
  const total = totalOf(state)
  // The average over the clicks that have landed: 50 sats for 100 clicks give 0.5, so the +1,000
  // button announces about 500 sats. 0 stands for "not known yet", which leaves out that title and
  // shows a dash in the figures.
  const perClick = state.onChain > 0 ? state.sats / state.onChain : 0
  // Clicks still in line and clicks already sent count together here: 30 waiting and 20 flying
  // read as 50 on the way. `Path` gets the two numbers separately.
  const onWay = waiting + state.flying.n
  return (
    <section className={styles.machine} aria-label="Your clicks">
      <canvas ref={sky} className={styles.sky} />
      <WordField typed={state.typed} onChange={clicking.setWord} />
      <div className={styles.counter}>
        <span>LVL {clickLevel(state.life).level}</span>
        <span className={state.row > 1 ? styles.lit : undefined}>ROW ×{state.row > 1 ? state.row : 0}</span>
        <Counter value={total} className={styles.total} />
        <small className="quiet">
          {total === 0
            ? 'your clicks, counted as you make them'
            : `${countText(state.onChain)} on the chain${onWay > 0 ? ` · ${countText(onWay)} on the way` : ''}`}
        </small>
      </div>
      <WordButton word={word} row={state.row} call={call} clicking={clicking} pops={pops} />
      <div className={styles.said} aria-live="polite">
        {toast ? <News {...toast} /> : <Hint error={state.error} />}
      </div>
      <SpeedMeter speed={speed} best={Math.max(speed, state.best)} />
      <div className={styles.bursts}>
        {[10, 100, 1000].map((count) => (
          <Button
            key={count}
            disabled={!word}
            title={perClick > 0 ? `About ${countText(perClick * count)} sats` : undefined}
            onClick={() => clicking.add(count, 'many')}
          >
            +{countText(count)}
          </Button>
        ))}
      </div>
      <div className={styles.auto}>
        <Choices
          label="Auto"
          options={RATES}
          value={String(state.auto) as Rate}
          disabled={!word && state.auto === 0}
          onChange={(rate) => clicking.setAuto(Number(rate))}
        />
        <div>
          <small className="quiet">
            {state.auto > 0
              ? `${countText(state.autoLeft)} to go, then it stops.`
              : 'Clicks for you: 1,000 at most, then it stops.'}
          </small>
          {(waiting > 0 || state.auto > 0) && (
            <Button kind="quiet" onClick={clicking.stop}>
              Stop
            </Button>
          )}
        </div>
      </div>
      <Path
        waiting={waiting}
        flying={state.flying.n}
        onChain={state.onChain}
        hops={hops}
        landedAt={state.landings.at(-1)?.at}
      />
      <Figures state={state} perClick={perClick} />
    </section>
  )
}

/**
 * Takes the place of a message only when there is none, so an error that comes during a message
 * shows after it, if it is still set by then.
 */
const Hint = ({ error }: { error: string }) =>
  error ? (
    <ErrorLine text={error} />
  ) : (
    <small className="quiet">
      Click it, or hold it down for ten a second. Every click is a transaction of its own.
    </small>
  )

/**
 * The key that `mark` has decides the picture. Testing for the key, and not for its value, also
 * tells TypeScript which kind of mark it is.
 */
const News = ({ mark, title, sub }: Toast) => (
  <div className={styles.toast}>
    {'badge' in mark && <BadgeMark id={mark.badge} size={36} />}
    {'place' in mark && <PlaceMark of={mark.place} size={36} />}
    {'level' in mark && <b className={styles.level}>{mark.level}</b>}
    <span>
      <b>{title}</b>
      <small className="quiet">{sub}</small>
    </span>
  </div>
)

/**
 * The amount in dollars needs both a loaded price and some spending. For example, 5,000,000 sats
 * are 0.05 BSV, which is 2 dollars at a price of 40.
 */
function Figures({ state, perClick }: { state: ClickState; perClick: number }) {
  const price = useBsvPrice()
  // Worked out against the moment of rendering, so the rate moves on only when this component
  // renders again.
  const perSecond = landingRate(state.landings, now())
  return (
    <dl className={styles.figures}>
      <div>
        <dt>sats spent</dt>
        <dd>
          {countText(state.sats)}
          {price && state.sats > 0 && (
            <small className="quiet"> · {usdText((state.sats / SATS_PER_BSV) * price.usd)}</small>
          )}
        </dd>
      </div>
      <div>
        <dt>sats a click</dt>
        <dd>{perClick > 0 ? countText(perClick) : '—'}</dd>
      </div>
      <div>
        <dt>a second to the chain</dt>
        <dd>{perSecond > 0 ? perSecond.toFixed(1) : '0'}</dd>
      </div>
      {state.lost > 0 && (
        <div className={styles.lost}>
          <dt>did not go</dt>
          <dd>{countText(state.lost)}</dd>
        </div>
      )}
    </dl>
  )
}
