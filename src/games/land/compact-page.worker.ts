/*
 * Reads one survey page per message and answers with the same `id`, handing over the arrays
 * uncopied.
 */
import { buffersOf, readCompactPage } from './compact-page.ts'

export interface PageToRead {
  readonly id: number
  readonly url: string
}

self.onmessage = async ({ data: { id, url } }: MessageEvent<PageToRead>) => {
  const page = await readCompactPage(url)
  self.postMessage({ id, page }, { transfer: page ? buffersOf(page) : [] })
}
