// The screen of a world: its 3D view, with the title, the buttons and the hints over it. The world rests whenever it
// can't be seen.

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
  /** Makes the world. This is called only once; later changes reach the world through `state`. */
  readonly build: (kit: Kit) => World<State>
  readonly state?: State
  /** The name of the place, and a line below it. */
  readonly title?: ReactNode
  readonly line?: ReactNode
  /** The controls at the top, mostly buttons. Use `WorldKey` for these. */
  readonly tools?: ReactNode
  /** What the keys do, and what fingers do. The hint is hidden as soon as the player does something. */
  readonly hint?: { readonly keys: string; readonly touch: string }
  /** At the lower edge: what the player can do at this place, or news such as the result of a round. */
  readonly prompt?: ReactNode
  /** Called for the back key. Without it, the key closes what the world is shown in, such as the app. */
  readonly onBack?: (() => void) | undefined
  /** Set this while another world covers this one, so that this one rests. */
  readonly rests?: boolean
  /** Whether a headset can be used here. */
  readonly vr?: boolean
  /** Anything else to show over the view. */
  readonly children?: ReactNode
}

interface InnerProps {
  readonly root: RefObject<HTMLDivElement | null>
  /** The chat, and who else is here. */
  readonly talk?: ReactNode
  /** The buttons for the player's hands and weapon. */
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
 * Pressing one of these buttons closes "More", so that the player sees what happens: all buttons in `tools`, and every
 * `rare` button that doesn't stay pressed.
 */
const DONE = `.${styles.tools} button, [data-rare]:not([aria-pressed], form), [data-rare] button`

/** Whether this world is covered by another one or by the screensaver. */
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
  // While a headset is in use, the world has to go on even if the page can't be seen.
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
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: this only notices that a button inside was pressed.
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
        {/* Notes that are made without a component, such as those of the hunt, are shown here. */}
        <div data-notes />
        {hint && isNew && !isFlat && <HintList text={isThumbed() ? hint.touch : hint.keys} />}
        {prompt}
        {hands}
      </div>
      {!isFlat && children}
    </div>
  )
}
