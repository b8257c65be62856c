import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { later, now } from '#common/clock.ts'
import { plainLine } from '#common/texts/quoted.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import styles from './banners.module.css'
import { type BannerText, withoutRepeats } from './event-banner.ts'
import { readingTime } from './toast-list.ts'

export interface Banner extends BannerText {
  id: number
}

const KEPT = 6
const LONGEST = 400

/**
 * Cleans the text: it can contain the name of a stranger's city, and that can hold characters that reverse the words
 * after them.
 */
const shown = (text: BannerText): BannerText => ({
  ...text,
  title: plainLine(text.title, LONGEST),
  sub: text.sub && plainLine(text.sub, LONGEST),
})

/** The news that is shown as banners, one after the other. */
export function useBanners() {
  const [banners, setBanners] = useState<readonly Banner[]>([])
  const last = useRef(new Map<string, number>())
  const tell = (news: readonly BannerText[]) => {
    const texts = withoutRepeats(news, last.current, now())
    if (texts.length === 0) return
    setBanners((all) => {
      const first = (all.at(-1)?.id ?? 0) + 1
      return [...all, ...texts.map((text, at) => ({ ...shown(text), id: first + at }))].slice(-KEPT)
    })
  }
  const drop = (id: number) => setBanners((all) => all.filter((one) => one.id !== id))
  return { banners, tell, drop }
}

const BIG_MS = 7_000
const SMALL_MS = 4_200

interface BannersProps {
  banners: readonly Banner[]
  onDone: (id: number) => void
}

/** The first piece of great news, across the whole screen, for as long as it takes to read. */
export function BigBanner({ banners, onDone }: BannersProps) {
  const big = banners.find((one) => one.big)
  useEnd(big?.id, Math.max(BIG_MS, readingTime(big?.sub ?? '')), onDone)
  if (!big) return null
  return (
    <button type="button" className={styles.big} onClick={() => onDone(big.id)}>
      <CityIcon name={big.icon} size={44} />
      <b>{big.title}</b>
      {big.sub && <span>{big.sub}</span>}
      <small>tap to go on</small>
    </button>
  )
}

/** The first piece of other news. It is hidden while great news is shown, and its time runs out all the same. */
export function SmallBanner({ banners, onDone }: BannersProps) {
  const small = banners.find((one) => !one.big)
  useEnd(small?.id, SMALL_MS, onDone)
  if (!small || banners.some((one) => one.big)) return null
  return (
    <button type="button" className={styles.small} onClick={() => onDone(small.id)}>
      <CityIcon name={small.icon} size={22} />
      <span>
        <b>{small.title}</b>
        {small.sub && <i>{small.sub}</i>}
      </span>
    </button>
  )
}

function useEnd(id: number | undefined, ms: number, onDone: (id: number) => void): void {
  const done = useEffectEvent(onDone)
  useEffect(() => (id === undefined ? undefined : later(ms, () => done(id))), [id, ms])
}
