import type { MemeEntry, MemePick } from '#people/chat/memes/library.ts'
import { refOf } from '#people/chat/memes/references.ts'
import { picUrl } from '#people/pictures/references.ts'

/** What is sent when the user picks a meme; null if the meme names no picture. */
export function pickOf({ image, title }: Pick<MemeEntry, 'image' | 'title'>): MemePick | null {
  const ref = refOf(image)
  return ref === null ? null : { ref, title: title || 'a meme', src: picUrl(ref) }
}
