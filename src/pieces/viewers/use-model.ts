import { useEffect, useState } from 'react'
import { cleanErrorText } from '#common/errors.ts'

/** A 3D model, or why there is none: it is still being fetched, or can't be had. */
type ModelFound = { status: 'checking' } | { status: 'ok'; src: string } | { status: 'unavailable'; note: string }

const CHECKING: ModelFound = { status: 'checking' }

/** Fetches the model from the first address that has one. Its `src` is an object URL. */
export function useModel(urls: readonly string[]): ModelFound {
  const question = urls.join('|')
  const [found, setFound] = useState<{ question: string; model: ModelFound } | null>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the question is all that the work depends on.
  useEffect(() => {
    let isWanted = true
    let src = ''
    const look = async () => {
      let note = ''
      for (const url of urls) {
        if (!isWanted) return
        try {
          const made = URL.createObjectURL(await blobOf(await window.quenrix.assets.modelData(url)))
          if (!isWanted) return URL.revokeObjectURL(made)
          src = made
          return setFound({ question, model: { status: 'ok', src } })
        } catch (error) {
          note = cleanErrorText(error) || 'The model could not be fetched.'
        }
      }
      if (isWanted) setFound({ question, model: { status: 'unavailable', note } })
    }
    look()
    return () => {
      isWanted = false
      if (src) URL.revokeObjectURL(src)
      setFound(null)
    }
  }, [question])

  if (urls.length === 0) return { status: 'unavailable', note: '' }
  return found?.question === question ? found.model : CHECKING
}

const blobOf = async (dataUrl: string): Promise<Blob> => (await fetch(dataUrl)).blob()
