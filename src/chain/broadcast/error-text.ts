import { messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'

const TOO_BIG = /transaction size in bytes is greater than \d+ bytes/i

/** Why a route failed, in words for the user. */
export function broadcastErrorText(error: unknown): string {
  const message = messageOf(error)
  const text = /\b474\b/.test(message)
    ? message.replace(TOO_BIG, 'transaction is bigger than the miners take (100,000,000 bytes)')
    : message
  const cause = pick(error, 'cause')
  const detail = String(pick(cause, 'code') || pick(cause, 'message') || '')
  return detail && !text.includes(detail) ? `${text} (${detail})` : text
}

/**
 * Why the explorer failed, in words for the user. It sometimes answers with a whole web page, of which only the title
 * is kept.
 */
export const explorerErrorText = (error: unknown): string =>
  broadcastErrorText(error)
    .replace(/<html[\s\S]*?<title[^>]*>([\s\S]*?)<\/title>[\s\S]*$/i, '$1')
    .replace(/\s+/g, ' ')
    .trim()

const sizeText = (bytes: number, kilo: number): string =>
  bytes >= kilo * kilo ? `${(bytes / (kilo * kilo)).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / kilo))} KB`

/** The size of a transaction in KB or MB, where 1 KB is 1000 bytes. */
export const txSizeText = (hex: string): string => sizeText(hex.length / 2, 1000)

/** The size of a transaction in KB or MB, where 1 KB is 1024 bytes. */
export const binarySizeText = (hex: string): string => sizeText(hex.length / 2, 1024)
