import { type ReactNode, useState } from 'react'
import { StrangersPicture } from './strangers-picture.tsx'

interface FallbackPictureProps {
  /** In the order in which to try them. */
  urls: readonly string[]
  alt: string
  className?: string
  /** Shown if none of the addresses gives a picture. */
  children?: ReactNode
  /** Called when the picture has loaded. */
  onShown?: (picture: HTMLImageElement) => void
}

/** A picture that may be found at several addresses. */
export const FallbackPicture = (props: FallbackPictureProps) => <Picture key={props.urls.join(' ')} {...props} />

function Picture({ urls, alt, className, children, onShown }: FallbackPictureProps) {
  const [tried, setTried] = useState(0)
  const url = urls[tried]
  if (!url) return children
  return (
    <StrangersPicture
      src={url}
      alt={alt}
      className={className}
      loading="lazy"
      decoding="async"
      referrerPolicy="no-referrer"
      onLoad={({ currentTarget }) => onShown?.(currentTarget)}
      onError={() => setTried(tried + 1)}
    />
  )
}
