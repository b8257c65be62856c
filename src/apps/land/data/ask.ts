import { hosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'
import type { Shape } from '#common/shape.ts'
import { bodyOf, jsonPost, readAnswer } from '#reader/answer.ts'

/** An answer of one host, asked once and given all the time that it needs. */
export const ask = async <Value>(url: string, shape: Shape<Value>, init?: RequestInit): Promise<Value> =>
  bodyOf(await readAnswer(await request(url, init)), shape)

export const askLand = <Value>(path: string, shape: Shape<Value>): Promise<Value> =>
  ask(`${hosts.reader}${path}`, shape)

export const tellLand = <Value>(path: string, body: object, shape: Shape<Value>): Promise<Value> =>
  ask(`${hosts.reader}${path}`, shape, jsonPost(body))
