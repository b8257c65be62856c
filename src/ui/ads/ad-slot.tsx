import { useEffect, useState } from 'react'
import { laterInSight } from '#common/later-in-sight.ts'
import { openExternalUrl } from '../open-external.ts'
import { StrangersPicture } from '../pictures/strangers-picture.tsx'
import styles from './ad-slot.module.css'
import { type Ad, adContent, adLink, readAd } from './ads.ts'

interface AdSlotProps {
  style?: 'square' | 'banner'
  /** Where the ad stands, such as "chan-top". Nothing depends on this name: it only helps people who read the code. */
  slot: string
}

/** Shows the ad that the network runs now, or nothing if there is none. */
export function AdSlot({ style = 'banner' }: AdSlotProps) {
  const [ad, setAd] = useState<Ad | null>(null)
  useEffect(() => {
    let stop = () => {}
    let here = true
    const read = async () => {
      const { ad: next, again } = await readAd(style)
      if (!here) return
      setAd(next)
      stop = laterInSight(again * 1000, () => void read())
    }
    void read()
    return () => {
      here = false
      stop()
    }
  }, [style])
  if (!ad) return null
  const content = adContent(ad, hasThreadsForPages())
  const link = adLink(ad)
  const says = ad.alt || ad.url || ''
  return (
    <aside aria-label="Advertisement" className={`${styles.slot} ${styles[style]}`}>
      {content.kind === 'page' && (
        <iframe src={content.address} sandbox="allow-scripts" title={ad.alt || 'ad'} loading="lazy" tabIndex={-1} />
      )}
      {content.kind === 'picture' && <StrangersPicture src={content.address} alt={ad.alt ?? ''} loading="lazy" />}
      {content.kind === 'text' && <span>{content.text}</span>}
      <small aria-hidden="true">Ad</small>
      <button
        type="button"
        title={says}
        aria-label={`Open the ad${says && `: ${says}`}`}
        disabled={!link}
        onClick={() => link && openExternalUrl(link)}
      />
    </aside>
  )
}

/** Whether the browser probably runs a framed page in a thread of its own. The web views of phones don't. */
const hasThreadsForPages = (): boolean => globalThis.matchMedia?.('(hover: hover) and (pointer: fine)').matches ?? false
