import type { Shape } from '#common/shape.ts'
import { askReader, jsonPost } from '#reader/answer.ts'

/** Asks only the reader's first host, because the second one has no data about the land. */
export const askLand = <Value>(path: string, shape: Shape<Value>): Promise<Value> =>
  askReader(path, shape, { first: true })

export const tellLand = <Value>(path: string, body: object, shape: Shape<Value>): Promise<Value> =>
  askReader(path, shape, { ...jsonPost(body), first: true })
