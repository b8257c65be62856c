import { type ComponentProps, useEffect, useRef, useState } from 'react'
import { tamePicture } from '#common/strangers-pictures/tame-picture.ts'
import { startOf } from '../lists/start-of.ts'
import { followSight } from '../page/follow-sight.ts'

/**
 * An `img` for pictures made by strangers. A picture that could freeze the page counts as one that failed to load. The
 * app's own files ("./…") are not checked.
 */
export function StrangersPicture({ src, loading, alt, ...rest }: ComponentProps<'img'>) {
  const place = useRef<HTMLImageElement>(null)
  const isOwn = src?.startsWith('./')
  const [tame, setTame] = useState<{ src: string; address: string } | null>(null)
  useEffect(() => {
    if (!src || isOwn || !place.current) return
    let isWanted = true
    const look = () => void tamePicture(src).then((address) => isWanted && setTame({ src, address }))
    const stop = loading === 'lazy' ? followSight(place.current, (isInSight) => isInSight && look()) : null
    if (!stop) look()
    return () => {
      isWanted = false
      stop?.()
    }
  }, [src, isOwn, loading])
  const shown = isOwn ? src : tame?.src === src ? tame?.address : undefined
  // The browser lays out this text until the picture is there.
  return <img ref={place} alt={alt && startOf(alt)} {...rest} src={shown} />
}
