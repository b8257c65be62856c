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
  /** The page as its maker wrote it. To show a different page, change the component's `key`, too. */
  html: string
  /** What the page may load, as a content security policy. */
  policy?: string
  /** What to add to the page's head, such as scripts of ours. */
  head?: string
  /** The requests that the page may make, and which page it is. Without this, its requests get no answers. */
  asks?: { table: RequestTable; page: PageIdentity; ask: (question: Question) => Promise<boolean> }
  /** Gets the page's messages that are not requests in `asks`. */
  onMessage?: (message: unknown) => void
  ref?: Ref<StrangersPageHandle>
}

export interface StrangersPageHandle {
  /** Sends the page a message. */
  tell: (message: object) => void
}

const FENCE = `${import.meta.env.BASE_URL}strangers/fence.html`

/**
 * Shows a page that somebody else wrote. The page may run scripts, but it has no storage, can only reach the app by
 * messages, and only reaches servers that its policy names.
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
      // The frame is ready for the page, perhaps not for the first time. End what the page had started before.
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

  // Trusted types keep the page from adding frames to itself, through which it could reach any server.
  if (!('trustedTypes' in window))
    return <p>This browser is too old to show pages of strangers safely. Update it first.</p>
  return <iframe ref={frame} title={title} src={FENCE} className={styles.page} />
}
