// What was said so far. The view stays at the end while words arrive, unless the user has scrolled away from the end.

import { useLayoutEffect, useRef, useState } from 'react'
import { openApp } from '#common/open-app.ts'
import { desktopHost } from '#people/desktop-host.ts'
import { Button } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useSteady } from '#ui/use-steady.ts'
import { drawingsIn } from '../core/drawings.ts'
import { type AssistantState, mayAsk, selectedConvo } from '../core/state.ts'
import styles from './talk.module.css'
import { TurnView } from './turn.tsx'

interface SaidProps {
  state: AssistantState
  name: string
  onAgain: () => void
}

const NEAR_PX = 40

export function Said({ state, name, onAgain }: SaidProps) {
  const convo = selectedConvo(state)
  const log = useRef<HTMLDivElement>(null)
  const follows = useRef(true)
  /** The key of the turn that shows what was sent; "" if none does. */
  const [sent, setSent] = useState('')
  const { again } = useSteady({ again: onAgain })
  const isAnswering = state.answering !== null && state.answering === convo?.id

  // biome-ignore lint/correctness/useExhaustiveDependencies: another conversation is shown from its end.
  useLayoutEffect(() => {
    follows.current = true
  }, [convo?.id])
  // Follow a new answer from its first word on. Its end must not move a user who has scrolled up to read.
  useLayoutEffect(() => {
    if (isAnswering) follows.current = true
  }, [isAnswering])
  // biome-ignore lint/correctness/useExhaustiveDependencies: `convo` is a new object after every word that arrives.
  useLayoutEffect(() => {
    if (log.current && follows.current) log.current.scrollTop = log.current.scrollHeight
  }, [convo])

  if (!state.isReady)
    return (
      <div className={styles.still}>
        <Spinner label="Reading…" />
      </div>
    )
  if (!convo) return <Nothing state={state} name={name} />
  let drawn = 0
  return (
    <div
      ref={log}
      role="log"
      aria-label={convo.title}
      aria-live="off"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll this.
      tabIndex={0}
      className={styles.said}
      onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
        follows.current = scrollHeight - scrollTop - clientHeight < NEAR_PX
      }}
    >
      {convo.said.map((turn, at) => {
        const isLast = at === convo.said.length - 1
        const key = `${convo.id} ${at}`
        const before = drawn
        drawn += drawingsIn(turn, convo.swaps).length
        const looked = state.drawing?.convo === convo.id ? state.drawing.at : -1
        return (
          <TurnView
            key={key}
            id={key}
            convo={convo.id}
            turn={turn}
            swaps={convo.swaps}
            streaming={isLast && isAnswering}
            drawnBefore={before}
            drawn={drawn}
            looked={looked >= before && looked < drawn ? looked : null}
            showsSent={sent === key}
            onSent={setSent}
            onAgain={isLast && (mayAsk(state) || state.answering) ? again : null}
            isBusy={state.answering !== null}
            founder={state.founder}
          />
        )
      })}
    </div>
  )
}

const Nothing = ({ state: { live, profile }, name }: { state: AssistantState; name: string }) => (
  <div className={styles.still}>
    <Empty
      title={name}
      text={
        live?.lost
          ? `${name} could not be reached. Quenrix keeps trying.`
          : live && !live.up
            ? `${name} answers when a node is running its brain. None is on right now.`
            : `Ask anything.${profile.hide ? ' Your emails, phone numbers and addresses are swapped for made-up ones.' : ''}`
      }
      action={
        live &&
        !live.up &&
        !live.lost &&
        desktopHost().node && <Button onClick={() => openApp('crask')}>Run one on this computer: Crask</Button>
      }
    />
  </div>
)
