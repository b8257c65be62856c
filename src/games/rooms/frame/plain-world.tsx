// The screen of a world: its view, where the player is and what they can do there. It rests whenever it can't be seen.

import { type ReactNode, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { listen } from '#common/events.ts'
import { isThumbed } from '#common/thumbed.ts'
import { useBackKey } from '#ui/page/use-back-key.ts'
import type { HeadsetState } from '../../world3d/headset.ts'
import type { ViewOptions } from '../../world3d/view.ts'
import { useOnScreen } from '../use-on-screen.ts'
import { HintList } from './hint-list.tsx'
import { type OpenWorld, openWorld } from './open-world.ts'
import styles from './world.module.css'
import type { Kit, World } from './world.ts'
import { WorldKey } from './world-key.tsx'

export interface PlainWorldProps<State> extends ViewOptions {
  /** Makes the world, once. Later changes reach the world as `state`. */
  readonly build: (kit: Kit) => World<State>
  readonly state?: State
  /** The name of the place, and a line below it. */
  readonly title?: ReactNode
  readonly line?: ReactNode
  /** A few `WorldKey`s. */
  readonly tools?: ReactNode
  /** What the keys do, and what fingers do; hidden as soon as the player does something. */
  readonly hint?: { readonly keys: string; readonly touch: string }
  /** What the player can do just here: a `WorldKey`. */
  readonly prompt?: ReactNode
  /** One step back within the world; without it the back key closes the app. */
  readonly onBack?: (() => void) | undefined
  /** Whether another world lies over this one. */
  readonly rests?: boolean
  /** Whether a headset can be used here. */
  readonly vr?: boolean
  /** Whatever else lies over the view. */
  readonly children?: ReactNode
}

interface InnerProps {
  readonly root: RefObject<HTMLDivElement | null>
  /** Who else is here, and what they say. */
  readonly talk?: ReactNode
  /** What the player has in their hands. */
  readonly hands?: ReactNode
}

const HEADSET: Readonly<Record<HeadsetState, string>> = {
  asking: '…',
  ready: 'Enter VR',
  in: 'In VR',
  none: 'No headset here',
  'no browser': 'This browser has no VR',
}

/**
 * Keys that close "More" when pressed, so that their effect is seen. A rare key that stays pressed doesn't need that: it shows
 * its effect itself.
 */
const DONE = `.${styles.tools} button, [data-rare]:not([aria-pressed])`

/** Whether another world lies over this one, or the screensaver over everything. */
export function useIsUnder(rests: boolean): boolean {
  const [isSaving, setSaving] = useState(false)
  useEffect(() => listen('quenrix:screensaver', setSaving), [])
  return rests || isSaving
}

export function PlainWorld<State>(props: PlainWorldProps<State> & InnerProps) {
  const { root, build, state, title, line, tools, hint, prompt, talk, hands, ...rest } = props
  const { rests = false, vr = false, onBack, children, ...options } = rest
  const open = useRef<OpenWorld<State>>(null)
  const [isFlat, setFlat] = useState(false)
  const [isNew, setNew] = useState(true)
  const [hasAll, setAll] = useState(false)
  const [headset, setHeadset] = useState<HeadsetState>('asking')
  const isUnder = useIsUnder(rests)
  const isSeen = useOnScreen(root, 0)
  // A headset goes on showing the world while the page is out of sight.
  const isQuiet = isUnder || (!isSeen && headset !== 'in')
  useBackKey(onBack !== undefined && !isQuiet, () => onBack?.())

  const start = useEffectEvent((element: HTMLElement) => {
    const onInput = () => {
      setNew(false)
      setAll(false)
    }
    const opened = openWorld<State>(element, { ...options, build, onInput })
    open.current = opened
    setFlat(opened === null)
    if (!opened) return
    opened.view.headset.listen(setHeadset)
    if (vr) void opened.view.headset.ask()
    return () => {
      open.current = null
      opened.end()
    }
  })
  useEffect(() => (root.current ? start(root.current) : undefined), [root])
  useEffect(() => {
    if (state !== undefined) open.current?.update(state)
  }, [state])
  useEffect(() => open.current?.rest(isQuiet), [isQuiet])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it only hears that one of its keys was pressed.
    <div
      ref={root}
      className={styles.world}
      data-all={hasAll || undefined}
      onClick={({ target }) => target instanceof Element && target.closest(DONE) && setAll(false)}
    >
      <div className={styles.top}>
        <div className={styles.head}>
          {title && (
            <p className={styles.where}>
              <b>{title}</b>
              <small>{line}</small>
            </p>
          )}
          <WorldKey
            sign="more"
            aria-label="More"
            title="Everything else that can be done here"
            aria-expanded={hasAll}
            className={styles.more}
            onClick={() => setAll(!hasAll)}
          />
        </div>
        {(tools || vr) && (
          <div className={styles.tools}>
            {vr && (
              <WorldKey disabled={headset !== 'ready'} onClick={() => void open.current?.view.headset.enter()}>
                {HEADSET[headset]}
              </WorldKey>
            )}
            {tools}
          </div>
        )}
        {talk}
      </div>
      {isFlat && (
        <p role="alert" className={styles.flat}>
          This screen cannot draw in 3D.
        </p>
      )}
      <div className={styles.foot}>
        {/* Notes that a world's layers make without a component, such as the hunt's, stand here and nowhere else. */}
        <div data-notes />
        {hint && isNew && !isFlat && <HintList text={isThumbed() ? hint.touch : hint.keys} />}
        {prompt}
        {hands}
      </div>
      {!isFlat && children}
    </div>
  )
}
