// The pause menu: its buttons, how the run is going, how to play, and what is new.
import { type ReactNode, type RefObject, useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { isThumbed } from '#common/thumbed.ts'
import { AtlasSprite } from '#games/first-person/bar/pictures.tsx'
import { weaponIconSprite } from '#games/pixels/hands.ts'
import { Button } from '#ui/controls/button.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import type { MazeSession, ScreenState } from '../play/session.ts'
import { bestWith } from '../runs/run.ts'
import { type ControlGroup, MAZE_CONTROLS } from './controls.ts'
import { MAZE_NEWS } from './news.ts'
import panels from './panel.module.css'
import styles from './pause-menu.module.css'
import { formatRunTime, type PauseSnapshot } from './snapshot.ts'
import { Standing } from './standing.tsx'

/**
 * The keys identify the tabs and the values are their labels. `Tab` is derived from the keys, so a
 * tab added here does not pass the type check until `pages` has an entry for it.
 */
const TABS = { you: 'You', controls: 'Controls', news: "What's new" }
type Tab = keyof typeof TABS

interface PauseMenuProps {
  /**
   * The type demands a snapshot, so the menu can only be rendered while `paused` is set.
   */
  readonly state: ScreenState & { readonly paused: PauseSnapshot }
  readonly session: RefObject<MazeSession | null>
}

export function PauseMenu({ state: { hasSound, hasMusic, paused }, session }: PauseMenuProps) {
  // Read once per render, so the handlers below keep the session that was there at that time. If
  // it is null, the buttons do nothing.
  const { current: maze } = session
  const [tab, setTab] = useState<Tab>('you')
  // These are functions, not elements, so that only the page of the chosen tab is built.
  const pages: Readonly<Record<Tab, () => ReactNode>> = {
    you: () => <You paused={paused} />,
    controls: () => <Controls />,
    news: () => <News />,
  }
  // The header stands outside the tabs, so its buttons stay in reach whichever page is open.
  return (
    <div className={`${panels.over} ${styles.veil}`}>
      <section role="dialog" aria-label="Paused" className={`${panels.panel} ${styles.menu}`}>
        <header>
          <h2>Paused</h2>
          <Button kind="main" autoFocus onClick={() => maze?.resume()}>
            Resume
          </Button>
          <Button onClick={() => maze?.saveAndExit()}>Save &amp; exit</Button>
          <Button onClick={() => maze?.switchSound()}>{hasSound ? 'Sound on' : 'Sound off'}</Button>
          <Button onClick={() => maze?.switchMusic()}>{hasMusic ? 'Music on' : 'Music off'}</Button>
          <Button onClick={() => maze?.switchView()}>Top view / first person</Button>
        </header>
        <Tabs label="About this run" options={TABS} value={tab} onChange={setTab} />
        {pages[tab]()}
      </section>
    </div>
  )
}

/**
 * Works only on the snapshot, in which `snapshotOf` has already rounded the health to percent and
 * sorted the boosts. `Standing` uses each line as a React key, so the three lines must never be
 * equal; their differing beginnings see to that.
 */
function You({ paused: { run, life, health, armor, keys, boosts, weapons } }: { readonly paused: PauseSnapshot }) {
  const lines = [
    `District ${groupDigits(run.district)} · furthest this run ${groupDigits(run.furthest)}`,
    `${counted(run.kills, 'kill')} · ${formatRunTime(run.seconds)}${run.cheated ? ' · a code was used, so this run is not ranked' : ''}`,
    `Best ever: district ${groupDigits(bestWith(life, run))} · ${counted(life.deaths, 'death')} · ${counted(life.runs, 'run')}`,
  ]
  // Joining an empty list gives an empty text, which counts as false, so "none" or "nothing"
  // appears instead. For a weapon that is not in hand, `undefined` leaves out `aria-current`
  // altogether. A weapon without ammunition has null `rounds`, which React renders as nothing.
  return (
    <>
      <Standing furthest={run.furthest} lines={lines} />
      <div className={styles.pair}>
        <section>
          <h3>You</h3>
          <p>
            Health {health}% · Armor {armor}
          </p>
          <p>Keys: {keys.join(', ') || 'none'}</p>
          <p>Running: {boosts.join(', ') || 'nothing'}</p>
        </section>
        <section>
          <h3>Weapons</h3>
          <ul className={styles.weapons}>
            {weapons.map(({ id, name: called, rounds, isInHand }) => (
              <li key={id} aria-current={isInHand || undefined}>
                <i>
                  <AtlasSprite name={weaponIconSprite(id)} box={34} sharp />
                </i>
                <b>
                  {called}
                  {isInHand && ' (in hand)'}
                </b>
                <span>{rounds}</span>
              </li>
            ))}
          </ul>
        </section>
      </div>
    </>
  )
}

/** The controls for this kind of device come first. */
const Controls = () => (
  <div className={styles.pair}>
    {[...MAZE_CONTROLS]
      .sort((a, b) => Number(isOwn(b)) - Number(isOwn(a)))
      .map(({ title, rows }) => (
        <section key={title}>
          <h3>{title}</h3>
          <dl className={styles.keys}>
            {rows.map(([key, action]) => (
              <div key={key}>
                <dt>{key}</dt>
                <dd>{action}</dd>
              </div>
            ))}
          </dl>
        </section>
      ))}
  </div>
)

/**
 * The comparison is strict, so a group without `byFinger` is never the device's own. `Controls`
 * turns the result into 1 or 0 and sorts by it in descending order; groups with equal values keep
 * their order, because the sort is stable. The constant may stand below `Controls`, since it is
 * first read when that renders.
 */
const isOwn = ({ byFinger }: ControlGroup): boolean => byFinger === isThumbed()

/**
 * Returns a bare array without an element around it, so every section needs its own key.
 */
const News = () =>
  MAZE_NEWS.map(({ version, title, changes }) => (
    <section key={version} className={styles.news}>
      <h3>
        {version} · {title}
      </h3>
      <ul>
        {changes.map((change) => (
          <li key={change}>{change}</li>
        ))}
      </ul>
    </section>
  ))
