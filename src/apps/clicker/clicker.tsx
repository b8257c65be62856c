// The click race: pick a word and click it. Every click is a transaction, and takes the word one step further.
import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { every, now } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { racersOf } from './board.ts'
import styles from './clicker.module.css'
import { type Clicking, startClicking, wordOf } from './clicking.ts'
import { Everyone } from './everyone.tsx'
import { makeFeel, type Shown } from './feel/feel.ts'
import { Machine } from './machine.tsx'
import { RaceLanes } from './race/race-lanes.tsx'
import { ThisWeek } from './race/this-week.tsx'
import { landingRate, pressRate } from './rules/game.ts'
import { Trip } from './trip-band.tsx'
import { You } from './you.tsx'

export default function Clicker() {
  const [open, setOpen] = useState<{ clicking: Clicking; shown: Shown } | null>(null)
  // Starting the clicks sets off timers and requests, so it happens in an effect and not while
  // drawing. The page stays empty until the pair is in `open`.
  useEffect(() => {
    const shown = makeFeel()
    const clicking = startClicking(shown.feel)
    setOpen({ clicking, shown })
    return () => {
      // End the clicking first, because its timers call into the feel.
      clicking.end()
      shown.end()
    }
  }, [])
  return (
    <>
      <AppTop title="Clicker" />
      <Page>{open && <Race {...open} />}</Page>
    </>
  )
}

function Race({ clicking, shown }: { clicking: Clicking; shown: Shown }) {
  // `clicking.state` hands out the same object until a change replaces it, which this hook needs
  // to tell whether to draw again.
  const state = useSyncExternalStore(clicking.subscribe, clicking.state)
  const { word, mine, onWay, steps } = wordOf(state)
  const racers = racersOf(state.board, mine)
  // Automatic clicks are not recorded in `presses`, so adding their rate counts nothing twice.
  const speed = pressRate(state.presses, now()) + state.auto
  // The rates depend on the time as well as on the state, and passing time alone tells no
  // listener. The clock therefore runs until sending has ended and both rates are back at zero.
  useClock(state.isSending || speed > 0 || landingRate(state.landings, now()) > 0)
  const say = clicking.setWord
  return (
    <div className={styles.clicker}>
      <Trip
        word={word}
        steps={steps}
        onWay={onWay}
        place={mine?.place}
        speed={Math.min(40, speed + (state.flying.n ? 6 : 0))}
      />
      <Machine state={state} clicking={clicking} shown={shown} word={word} speed={speed} />
      <ThisWeek word={word} onSay={say} />
      <aside className={styles.beside}>
        <Everyone board={state.board} word={word} onSay={say} />
        <You life={state.life} badges={state.badges} recent={state.recent} />
        <small className="quiet">
          Each click pays the miners' fee and a satoshi each to #1 and #2. Your word is written on the chain for good.
        </small>
        <small className="quiet">
          <button type="button" className={styles.link} onClick={openFireworks}>
            Vyk Fireworks' own page
          </button>
          , for notes of your own.
        </small>
      </aside>
      <RaceLanes racers={racers} mine={mine} word={word} onSay={say} />
    </div>
  )
}

const openFireworks = () =>
  announce('quenrix:open', { url: `${hosts.socialSite}/fireworks.html`, title: 'Vyk Fireworks' })

/** Draws again four times a second while `isMoving`, because the speeds on the screen also fall when nobody clicks. */
function useClock(isMoving: boolean) {
  const [, tick] = useState(0)
  const count = useRef(0)
  // The ref gives `tick` a new number each time; React would skip the drawing if the value stayed
  // the same. `every` returns the function that stops it, which serves as the clean-up when
  // `isMoving` changes or the screen closes.
  useEffect(() => (isMoving ? every(250, () => tick(++count.current)) : undefined), [isMoving])
}
