import { useEffect, useState } from 'react'
import { tamePicture } from '#common/strangers-pictures/tame-picture.ts'

/** Where a stranger's picture may be shown from, for what is no `StrangersPicture`; undefined until it was looked at. */
export function useTamePicture(src: string | undefined): string | undefined {
  const [tame, setTame] = useState<{ src: string; address: string } | null>(null)
  useEffect(() => {
    if (!src) return
    let isWanted = true
    void tamePicture(src).then((address) => isWanted && setTame({ src, address }))
    return () => {
      isWanted = false
    }
  }, [src])
  return tame && tame.src === src ? tame.address : undefined
}
