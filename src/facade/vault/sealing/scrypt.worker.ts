import { messageOf } from '#common/errors.ts'
import { type KeyRecipe, runScrypt } from './scrypt.ts'

/** What the worker answers: the key, or why there is none. */
export type ScryptAnswer = { key: Uint8Array<ArrayBuffer> } | { error: string }

self.onmessage = async ({ data }: MessageEvent<KeyRecipe>) => {
  const answer: ScryptAnswer = await runScrypt(data).then(
    (key) => ({ key }),
    (error: unknown) => ({ error: messageOf(error) }),
  )
  self.postMessage(answer)
}
