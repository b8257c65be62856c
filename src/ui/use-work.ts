import { type SetStateAction, useCallback, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { useAction } from './use-action.ts'
import { useIsShown } from './use-is-shown.ts'

/** What the last press came to; `Told` shows it. */
export interface News {
  tone: 'good' | 'bad'
  text: string
}

export interface Work {
  busy: boolean
  /** Does nothing while something runs; a failure is told. */
  run: (task: () => Promise<void>) => void
}

/** Tells by `show` what a press came to. Whoever closed its place hears it from the shell: they would do it again. */
export function useTell<Said extends SetStateAction<News | null>>(show: (said: Said) => void): (said: Said) => void {
  const isShown = useIsShown()
  return useCallback(
    (said) => (typeof said === 'object' && said && !isShown() ? announce('quenrix:told', said) : show(said)),
    [show, isShown],
  )
}

/** Tells the end of a payment to whoever closed its place meanwhile: the others see it there. */
export function useTellWhoLeft(): (news: News) => void {
  const isShown = useIsShown()
  return (news) => {
    if (!isShown()) announce('quenrix:told', news)
  }
}

/** One thing at a time on a page: its buttons, forms and files share this. What went well is told by `tell`, as `useTell` does. */
export function useWork(show: (news: News | null) => void): Work & { tell: (news: News | null) => void } {
  const tell = useTell(show)
  const { busy, run } = useAction(async (task: () => Promise<void>) => {
    tell(null)
    await task().catch((error) => tell({ tone: 'bad', text: messageOf(error) }))
  })
  return { busy, run: (task) => void run(task), tell }
}

/**
 * The same with its news: `const { tell, news, ...work } = useToldWork()`, and `<Told {...news} />` at the window's foot. What
 * is told otherwise, such as an outcome, goes through `tell`.
 */
export function useToldWork() {
  const [last, setLast] = useState<News | null>(null)
  const tell = useTell(setLast)
  const news = { tone: last?.tone ?? 'good', text: last?.text, onClear: () => tell(null) }
  return { ...useWork(tell), tell, news }
}
