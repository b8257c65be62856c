// Questions that pages and small apps ask the user. They are shown one at a time, so that an answer always belongs to
// the question that was read.
import { useSyncExternalStore } from 'react'
import { newListeners } from '#common/listeners.ts'
import type { Question } from '#ui/strangers/requests/request.ts'

interface Waiting extends Question {
  readonly id: number
  /** The id of the window that asks. */
  readonly window: number
  readonly answer: (yes: boolean) => void
}

let waiting: readonly Waiting[] = []
let ids = 0
const listeners = newListeners()

function change(next: readonly Waiting[]): void {
  waiting = next
  listeners.tell()
}

/** The question that the user has to answer now. */
export const useQuestion = (): Waiting | undefined => useSyncExternalStore(listeners.subscribe, questionNow)
const questionNow = (): Waiting | undefined => waiting[0]

/** Asks the user a question that comes from the window with this id. */
export const ask = (window: number, question: Question): Promise<boolean> =>
  new Promise((answer) => {
    const id = ++ids
    if (question.gone?.aborted) return answer(false)
    question.gone?.addEventListener('abort', () => answerQuestion(id, false), { once: true })
    change([...waiting, { ...question, id, window, answer }])
  })

export function answerQuestion(id: number, yes: boolean): void {
  const question = waiting.find((one) => one.id === id)
  if (!question) return
  change(waiting.filter((one) => one !== question))
  question.answer(yes)
}

/** Answers the questions of closed windows with a no. */
export function answerForClosed(isOpen: (windowId: number) => boolean): void {
  for (const { id, window } of waiting) if (!isOpen(window)) answerQuestion(id, false)
}
