// Reads avatar codes, which people copy from the sibling town game and paste here.
import { fromBase64, fromUtf8 } from '#common/bytes.ts'
import { parseJson, printed } from '#common/json.ts'
import { type CleanAvatarLook, cleanAvatarLook } from './avatar-look.ts'

const CODE = /brevhold-avatar:([\w-]{8,4000})/

/** Returns the look of the first code in the text, or null if there is none or it can't be read. */
export function parseAvatarCode(text: unknown): CleanAvatarLook | null {
  const payload = CODE.exec(printed(text))?.[1]
  if (!payload) return null
  try {
    return cleanAvatarLook(parseJson(fromUtf8(fromBase64(payload))))
  } catch {
    return null
  }
}
