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

/** One thing at a time on a page: its buttons, forms and files share this. */
export function useWork(tell: (news: News | null) => void): Work {
  const { busy, run } = useAction(async (task: () => Promise<void>) => {
    tell(null)
    await task().catch((error) => tell({ tone: 'bad', text: messageOf(error) }))
  })
  return { busy, run: (task) => void run(task) }
}

/**
 * The same with its news: `const { tell, news, ...work } = useToldWork()`, and `<Told {...news} />` at the window's foot. What
 * is told otherwise, such as an outcome, goes through `tell`.
 */
export function useToldWork() {
  const [last, setLast] = useState<News | null>(null)
  const isShown = useIsShown()
  /** Whoever closed the window hears it as well: they would do it again. */
  const tell = useCallback(
    (news: SetStateAction<News | null>) =>
      typeof news === 'object' && news && !isShown() ? announce('quenrix:told', news) : setLast(news),
    [isShown],
  )
  const news = { tone: last?.tone ?? 'good', text: last?.text, onClear: () => tell(null) }
  return { ...useWork(tell), tell, news }
}
