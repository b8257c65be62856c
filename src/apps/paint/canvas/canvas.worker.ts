/*
 * Decodes canvas answers in a worker and posts back the changes or a failure mark; one reader
 * serves all messages, as it compares each answer with the last.
 */
import { answerReader } from './answer.ts'

const read = answerReader()

self.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => {
  try {
    self.postMessage({ news: read(new TextDecoder().decode(data)) })
  } catch {
    self.postMessage({ failed: true })
  }
}
