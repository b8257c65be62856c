// Stands in for the services behind the coins' screens. Tests set the answers, and see what was asked.
import { useRequest as answerRequests } from '#common/request.ts'

type Answer = object | (() => object | Promise<object>)

export interface Services {
  /** The answer for each path. A path without an answer fails, as if its service were down. */
  answers: Record<string, Answer>
  /** Every path that was asked, with its query. */
  asked: string[]
  /** The bodies that were posted to a path. */
  posted(path: string): unknown[]
  stop(): void
}

export function playServices(answers: Services['answers']): Services {
  const asked: string[] = []
  const bodies: { path: string; body: unknown }[] = []
  const services: Services = {
    answers,
    asked,
    posted: (path) => bodies.filter((call) => call.path === path).map(({ body }) => body),
    stop: answerRequests(async (url, init) => {
      const { pathname, search } = new URL(url)
      asked.push(pathname + search)
      if (init?.body) bodies.push({ path: pathname, body: JSON.parse(String(init.body)) })
      const answer = services.answers[pathname]
      const found = typeof answer === 'function' ? await answer() : answer
      if (found instanceof Response) return found.clone()
      return found ? Response.json(found) : new Response('{}', { status: 503 })
    }),
  }
  return services
}
