import { useEffect, useState } from 'react'
import { tamePicture } from '#common/strangers-pictures/tame-picture.ts'

/**
 * Returns an address from which a stranger's picture can safely be shown, for places where `StrangersPicture` can't be
 * used. Undefined until the picture has been checked.
 */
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
