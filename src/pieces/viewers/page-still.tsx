import { useEffect, useState } from 'react'
import { Spinner } from '#ui/spinner.tsx'
import { snapshotPage } from '../pictures/snapshot.ts'

/**
 * A stranger's page as a picture. A frame would fetch whatever the page names, and so tell its maker who is looking,
 * and from where.
 */
export function PageStill({ url, alt }: { url: string; alt: string }) {
  const [src, setSrc] = useState<string | null>(null)
  useEffect(() => {
    let isWanted = true
    const tell = (found: string) => isWanted && setSrc(found)
    snapshotPage(url).then(
      (picture) => tell(picture.src),
      () => tell(''),
    )
    return () => {
      isWanted = false
    }
  }, [url])
  return src === null ? <Spinner /> : <img src={src || undefined} alt={alt} />
}
