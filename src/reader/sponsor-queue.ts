// Sends records that the reader pays for. Records that had to wait for earlier ones are sent together.
import { parseJson, pick } from '#common/json.ts'

const BATCH_MAX = 20
const SENDERS_MAX = 2
const PAGE_PATH = '/api/sponsor/page'

interface Post {
  readonly body: string
  readonly answer: (response: Response | Promise<Response>) => void
  readonly fail: (error: unknown) => void
}

type Send = (path: string, init: RequestInit) => Promise<Response>

const json = (body: unknown, status: number) =>
  new Response(JSON.stringify(body), { status, headers: { 'Content-Type': 'application/json' } })

/** The response for one record of a batch, as if the record had been sent on its own. */
function answerOf(item: unknown): Response {
  if (pick(item, 'ok') === true) return json(item, 200)
  const status = pick(item, 'status')
  const fallback = pick(item, 'fallback') ? { fallback: true } : {}
  const body = { error: pick(item, 'error') || 'The record was not sent.', ...fallback }
  return json(body, Math.min(599, Math.max(400, typeof status === 'number' ? Math.trunc(status) : 500)))
}

export class SponsorQueue {
  private readonly send: Send
  private readonly path: string
  private readonly waiting: Post[] = []
  private senders = 0
  private pageMissing = false

  constructor(send: Send, path: string) {
    this.send = send
    this.path = path
  }

  /**
   * Sends a record and returns its answer. A request is always sent on its own if it has an abort signal, or if its
   * body is not a JSON object.
   */
  post(init: RequestInit): Promise<Response> {
    const body = typeof init.body === 'string' ? init.body.trim() : ''
    if (init.signal || !body.startsWith('{') || !body.endsWith('}')) return this.send(this.path, init)
    return new Promise((answer, fail) => {
      this.waiting.push({ body, answer, fail })
      if (this.senders < SENDERS_MAX) void this.drain()
    })
  }

  private async drain(): Promise<void> {
    this.senders++
    while (this.waiting.length > 0) {
      const posts = this.waiting.splice(0, this.pageMissing ? 1 : BATCH_MAX)
      await (posts.length === 1 ? this.alone(posts) : this.together(posts))
    }
    this.senders--
  }

  private deliver(path: string, body: string): Promise<Response> {
    return this.send(path, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body })
  }

  private async alone(posts: readonly Post[]): Promise<void> {
    await Promise.all(posts.map((post) => this.deliver(this.path, post.body).then(post.answer, post.fail)))
  }

  private async together(posts: readonly Post[]): Promise<void> {
    let items: unknown
    try {
      const page = await this.deliver(PAGE_PATH, `{"items":[${posts.map((post) => post.body).join(',')}]}`)
      if (page.status === 404) this.pageMissing = true
      if (page.ok) items = pick(parseJson(await page.text()), 'items')
    } catch (error) {
      for (const post of posts) post.fail(error)
      return
    }
    if (!Array.isArray(items) || items.length !== posts.length) return this.alone(posts)
    for (const [i, post] of posts.entries()) post.answer(answerOf(items[i]))
  }
}
