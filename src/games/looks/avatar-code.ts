// Looks made in the sibling town game come as a code that people paste.
import { fromBase64, fromUtf8 } from '#common/bytes.ts'
import { parseJson, printed } from '#common/json.ts'
import { type CleanAvatarLook, cleanAvatarLook } from './avatar-look.ts'

const CODE = /brevhold-avatar:([\w-]{8,4000})/

/** The look that a code anywhere in the text holds, or null. */
export function parseAvatarCode(text: unknown): CleanAvatarLook | null {
  const payload = CODE.exec(printed(text))?.[1]
  if (!payload) return null
  try {
    return cleanAvatarLook(parseJson(fromUtf8(fromBase64(payload))))
  } catch {
    return null
  }
}
