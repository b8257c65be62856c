import { useEffect, useState } from 'react'
import { tamePicture } from '#common/strangers-pictures/tame-picture.ts'

/** An address that is safe for showing a stranger's picture without `StrangersPicture`; undefined until it has been checked. */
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
