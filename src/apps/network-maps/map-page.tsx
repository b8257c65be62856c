import { useEffect, useRef, useState } from 'react'
import { pick } from '#common/json.ts'
import { type At, openApp } from '#common/open-app.ts'
import { readInDravo } from '#people/sites/on-chain.ts'
import { useAt } from '#ui/use-at.ts'
import styles from './map-page.module.css'

const SUBJECT = /^[a-z0-9][a-z0-9_:%-]{0,120}$/i

/** Does what the map asks of the desktop: opens the Ravid (a city to walk in), or a page of the encyclopedia. */
async function answer(message: unknown): Promise<void> {
  const type = pick(message, 'type')
  if (type === 'sumaris-oasis') openApp('oasis')
  const subject = pick(message, 'subject')
  if (type === 'sumaris-dravo' && typeof subject === 'string' && SUBJECT.test(subject)) await readInDravo(subject)
}

interface MapPageProps {
  /** One of the pages that are served next to the app. */
  page: 'sumaris' | 'netmap'
  title: string
  /** The place to open the map at: "#at=posts/2026-12". If it changes, the open map goes there. */
  at?: At | null
}

/** A map in a frame that may run scripts and nothing else, so it can reach neither the app nor its storage. */
export function MapPage({ page, title, at = null }: MapPageProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  useEffect(() => {
    const hear = ({ source, data }: MessageEvent) => {
      if (source && source === frame.current?.contentWindow) void answer(data)
    }
    window.addEventListener('message', hear)
    return () => window.removeEventListener('message', hear)
  }, [])
  const addressAt = (place = '') => `./${page}.html${place.startsWith('#at=') ? place : ''}`
  const [first] = useState(() => addressAt(at?.place))
  const wanted = useRef(first)
  const isLoaded = useRef(false)
  const lead = () => {
    if (frame.current && isLoaded.current) frame.current.src = wanted.current
  }
  useAt(at, (place) => {
    wanted.current = addressAt(place)
    lead()
  })
  /** A frame may miss a new address while it is loading, so set the address again once it has loaded. */
  const onLoad = () => {
    if (isLoaded.current) return
    isLoaded.current = true
    if (wanted.current !== first) lead()
  }
  return (
    <iframe ref={frame} className={styles.page} title={title} src={first} sandbox="allow-scripts" onLoad={onLoad} />
  )
}
