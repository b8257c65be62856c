import { type SetStateAction, useCallback, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { useAction } from './use-action.ts'
import { useIsShown } from './use-is-shown.ts'

/** How the last press went. `Told` shows it. */
export interface News {
  tone: 'good' | 'bad'
  text: string
}

export interface Work {
  busy: boolean
  /** Runs a task, unless one is still running. If it fails, the user is told why. */
  run: (task: () => Promise<void>) => void
}

/**
 * Returns a function that tells the user how a press went: it passes the news to `show`. If the component is gone by
 * then, the app shows the news instead, so that the user doesn't press again.
 */
export function useTell<Said extends SetStateAction<News | null>>(show: (said: Said) => void): (said: Said) => void {
  const isShown = useIsShown()
  return useCallback(
    (said) => (typeof said === 'object' && said && !isShown() ? announce('quenrix:told', said) : show(said)),
    [show, isShown],
  )
}

/**
 * Returns a function that tells the user how a task ended, but only if they have left its screen by then. If they are
 * still there, the screen itself tells them.
 */
export function useTellWhoLeft(): (news: News) => void {
  const isShown = useIsShown()
  return (news) => {
    if (!isShown()) announce('quenrix:told', news)
  }
}

/**
 * Lets a page do one thing at a time: all its buttons and forms pass their tasks to the same `run`. If a task fails,
 * `show` gets the reason. If it goes well, call `tell` to say so.
 */
export function useWork(show: (news: News | null) => void): Work & { tell: (news: News | null) => void } {
  const tell = useTell(show)
  const { busy, run } = useAction(async (task: () => Promise<void>) => {
    tell(null)
    await task().catch((error) => tell({ tone: 'bad', text: messageOf(error) }))
  })
  return { busy, run: (task) => void run(task), tell }
}

/**
 * Like `useWork`, but also keeps the news for `Told`: `const { tell, news, ...work } = useToldWork()`, and at the
 * bottom of the window, `<Told {...news} />`.
 */
export function useToldWork() {
  const [last, setLast] = useState<News | null>(null)
  const tell = useTell(setLast)
  const news = { tone: last?.tone ?? 'good', text: last?.text, onClear: () => tell(null) }
  return { ...useWork(tell), tell, news }
}
