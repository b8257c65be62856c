import { useEffect, useState } from 'react'
import type { Tint } from './egg.ts'
import { tintedPictureUrl } from './tinted-picture.ts'

interface Tinted {
  urls: readonly string[]
  /** The tinted picture is still being made: show nothing yet. */
  waiting: boolean
}

/** The addresses of a piece's picture or, if it has a glow, the address of the tinted picture. */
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
