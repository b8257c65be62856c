import { type Ref, useEffect, useImperativeHandle, useRef } from 'react'
import { pick } from '#common/json.ts'
import { useSteady } from '../use-steady.ts'
import { intoHead, TOD_CSP } from './policies.ts'
import { type Channel, openChannel, type PageIdentity } from './requests/channel.ts'
import type { Question, RequestTable } from './requests/request.ts'
import styles from './strangers-page.module.css'

interface StrangersPageProps {
  /** For screen readers. */
  title: string
  /** The page as its maker wrote it. A page that changes gets another `key`. */
  html: string
  /** What it may load. */
  policy?: string
  /** More for its head, such as scripts of ours. */
  head?: string
  /** What it may ask for, and who it is; without them it only shows. */
  asks?: { table: RequestTable; page: PageIdentity; ask: (question: Question) => Promise<boolean> }
  /** Hears whatever else the page says. */
  onMessage?: (message: unknown) => void
  ref?: Ref<StrangersPageHandle>
}

export interface StrangersPageHandle {
  /** Sends the page a message. */
  tell: (message: object) => void
}

const FENCE = `${import.meta.env.BASE_URL}strangers/fence.html`

/**
 * A page that the app did not write, with scripts and without an origin: it has no storage, no way to the app but its
 * messages, and none to any server that its policy does not name.
 */
export function StrangersPage({ title, html, policy = TOD_CSP, head = '', asks, onMessage, ref }: StrangersPageProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const post = (message: object, transfer: readonly ArrayBuffer[] = []) =>
    frame.current?.contentWindow?.postMessage({ message, transfer }, location.origin, [...transfer])
  useImperativeHandle(ref, () => ({ tell: post }))
  const calls = useSteady({
    begin: () => {
      post({ strangersPage: intoHead(html, head), policy })
      return asks && openChannel({ ...asks, post })
    },
    onMessage: (message: unknown) => onMessage?.(message),
  })

  useEffect(() => {
    let channel: Channel | undefined
    const hear = ({ source, data }: MessageEvent) => {
      if (!source || source !== frame.current?.contentWindow) return
      // A page that loads itself anew begins anew.
      if (pick(data, 'type') === 'strangers-ready') {
        channel?.end()
        channel = calls.begin()
      } else if (!channel?.hear(data)) calls.onMessage(data)
    }
    addEventListener('message', hear)
    return () => {
      removeEventListener('message', hear)
      channel?.end()
    }
  }, [calls])

  // Without them the page could write itself frames, and call any server from there.
  if (!('trustedTypes' in window))
    return <p>This browser is too old to show pages of strangers safely. Update it first.</p>
  return <iframe ref={frame} title={title} src={FENCE} className={styles.page} />
}
