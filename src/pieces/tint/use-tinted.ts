import { useEffect, useState } from 'react'
import type { Tint } from './egg.ts'
import { tintedPictureUrl } from './tinted-picture.ts'

interface Tinted {
  urls: readonly string[]
  /** Whether the recoloured picture is still being made. Meanwhile, `urls` is empty. */
  waiting: boolean
}

/**
 * Returns the address of a piece's picture, recoloured if the piece has a colour of its own (`glow`). Without such a
 * colour, or if the recolouring fails, the `urls` stay as they are.
 */
export function useTintedImageUrls(urls: readonly string[], glow: Tint | null | undefined): Tinted {
  const question = glow && urls.length > 0 ? `${glow}|${urls.join('|')}` : null
  const [answer, setAnswer] = useState<{ question: string; url: string | null } | null>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the question is all that the work depends on.
  useEffect(() => {
    if (!question || !glow) return
    let isWanted = true
    const tell = (url: string | null) => isWanted && setAnswer({ question, url })
    tintedPictureUrl(urls, glow).then(tell, () => tell(null))
    return () => {
      isWanted = false
    }
  }, [question])

  if (!question) return { urls, waiting: false }
  if (answer?.question !== question) return { urls: [], waiting: true }
  return { urls: answer.url ? [answer.url] : urls, waiting: false }
}
