import { type MouseEvent, type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { dmRoom, GENERAL } from '#people/chat/rooms.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { draftFor } from '#ui/controls/draft.ts'
import { AppFrame, AppTop } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Icon } from '#ui/icon.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useSteady } from '#ui/use-steady.ts'
import { endWait, waitFor } from '../../opening/waiting.ts'
import { followPointer } from '../../windows/follow-pointer.ts'
import { safeAt } from '../../windows/room.ts'
import { type ChatTab, changeChat, closeChatBox, useChat } from '../chat.ts'
import { Chats } from '../chats/chats.tsx'
import { General } from '../general/general.tsx'
import { CHAT_KEY_ID } from '../key-id.ts'
import { Members } from '../members/members.tsx'
import { MemeFinder } from '../memes/finder.tsx'
import styles from './box.module.css'
import { closeTopLayer, useLayer } from './layers.ts'
import { type BoxPlace, clampPlace, loadPlace, placeOverKey, savePlace, usualSize } from './place.ts'
import { moveToastsAside } from './toasts-aside.ts'

const TABS: Readonly<Record<ChatTab, string>> = {
  general: 'General',
  chats: 'Chats',
  members: 'Members',
  memes: 'Memes',
}

interface ChatBoxProps {
  phone: boolean
  /**
   * Opens the whole chat, which is a site on chain, at a room if one is given. If there is no such site, the room opens
   * in this box.
   */
  onFull: (room?: string) => void
}

/**
 * The chat, on top of whatever is open. On a phone it is a sheet, on a wide screen a box that the user can move and
 * resize.
 */
export default function ChatBox({ phone, onFull }: ChatBoxProps) {
  const tab = useChat((chat) => chat.tab)
  const me = useChat((chat) => chat.me)
  const knowsMe = useChat((chat) => chat.knowsMe)
  const hasSite = useChat((chat) => chat.hasSite)
  const [picture, setPicture] = useState<string | null>(null)
  const box = useRef<HTMLDialogElement>(null)
  const { style, handle, grip, isPlaced } = usePlace(box, phone)

  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented && !closeTopLayer()) closeChatBox()
    }
    document.addEventListener('keydown', onKey)
    return () => document.removeEventListener('keydown', onKey)
  }, [])
  // For people who use the keyboard: moves the focus into the chat, and back to the chat button when the chat closes.
  useLayoutEffect(() => {
    const element = box.current
    element?.focus()
    return () => {
      if (element?.contains(document.activeElement)) document.getElementById(CHAT_KEY_ID)?.focus()
    }
  }, [])

  const calls = useSteady({
    /** Opens the conversation with one person. `who` is their address, or their number as "#12". */
    openDirect: async (who: string) => {
      const found = await waitFor('Varnok', () => dmRoom(who).catch((failure: Error) => failure))
      if (found instanceof Error) throw found
      if (found) onFull(found.room)
    },
    onName: (address: string) => {
      // If this fails, open the whole chat, which may find the person.
      calls.openDirect(address).catch(() => onFull())
    },
    onPicture: (src: string) => setPicture(src),
  })

  /** Shows another tab. If a conversation is still being looked up, it will not open any more. */
  const goTo = (next: ChatTab) => {
    endWait()
    changeChat({ tab: next, wanted: null })
  }

  return (
    <>
      {phone && <div aria-hidden="true" className={styles.veil} onPointerDown={closeChatBox} />}
      <dialog
        ref={box}
        open
        tabIndex={-1}
        aria-label="Varnok Light"
        className={phone ? styles.sheet : styles.box}
        style={style}
        // Called by the phone's back key.
        onCancel={(event) => {
          event.preventDefault()
          if (!closeTopLayer()) closeChatBox()
        }}
        {...handle}
      >
        <AppFrame>
          <AppTop
            mark={<img src="./brand/varnok-icon.png" alt="" width={24} height={24} />}
            tabs={
              <div
                className={styles.tabs}
                title={
                  phone
                    ? undefined
                    : isPlaced
                      ? 'Drag to move it. Double-click to put it back over its key.'
                      : 'Drag to move it anywhere.'
                }
              >
                <Tabs label="Chat" small options={TABS} value={tab} onChange={goTo} />
              </div>
            }
            tools={
              <>
                {hasSite && (
                  <IconButton
                    label="The whole of Varnok"
                    title="The whole of Varnok: your servers, conversations and rooms"
                    onClick={() => onFull()}
                  >
                    <Icon name="out" size={20} />
                  </IconButton>
                )}
                <IconButton label="Close" onClick={closeChatBox}>
                  <Icon name="close" size={20} />
                </IconButton>
              </>
            }
          />
          {tab === 'general' && <General onName={calls.onName} onPicture={calls.onPicture} />}
          {/* Show the chats only once the user's identity is known. If another identity signs, the open room closes, because that
              identity may not be allowed to read it. */}
          {tab === 'chats' && !knowsMe && <Spinner label="Reading your chats…" />}
          {tab === 'chats' && knowsMe && <Chats key={me} onFull={onFull} onPicture={calls.onPicture} />}
          {tab === 'members' && <Members onName={calls.openDirect} />}
          {tab === 'memes' && (
            <MemeFinder
              me={me}
              to="the general chat"
              onPick={(meme) => {
                draftFor(me, GENERAL).change({ meme })
                changeChat({ tab: 'general' })
              }}
            />
          )}
        </AppFrame>
        {!phone && <div title="Drag to size it" className={styles.grip} {...grip} />}
      </dialog>
      {picture && <Bigger src={picture} onClose={() => setPicture(null)} />}
    </>
  )
}

function Bigger({ src, onClose }: { src: string; onClose: () => void }) {
  useLayer(onClose)
  return (
    <div role="dialog" aria-label="The picture, bigger" className={styles.bigger}>
      {/* biome-ignore lint/a11y/noAutofocus: it covers everything, and Enter, Space or Escape closes it. */}
      <button type="button" autoFocus onClick={onClose}>
        <StrangersPicture src={src} alt="" referrerPolicy="no-referrer" />
        <span>Press anywhere or Escape to go back</span>
      </button>
    </div>
  )
}

const screenNow = () => ({ width: innerWidth, height: innerHeight - safeAt('bottom') })

function keyNow(): { from: number; to: number } | null {
  const key = document.getElementById(CHAT_KEY_ID)?.getBoundingClientRect()
  return key && key.width > 0 ? { from: key.left, to: key.right } : null
}

/** Places the box on a wide screen, and lets the user move and resize it. */
function usePlace(box: React.RefObject<HTMLDialogElement | null>, phone: boolean) {
  const [placed, setPlaced] = useState(loadPlace)
  const [room, setRoom] = useState(screenNow)
  useEffect(() => {
    const onResize = () => setRoom(screenNow())
    window.addEventListener('resize', onResize)
    return () => window.removeEventListener('resize', onResize)
  }, [])
  const place = placed ? clampPlace(placed, room) : placeOverKey(keyNow(), room)
  const whole = { ...usualSize(room), ...place }
  const { x, y, w, h } = whole
  useLayoutEffect(() => (phone ? undefined : moveToastsAside({ x, y, w, h }, room)), [phone, x, y, w, h, room])

  const keep = (next: BoxPlace | null) => {
    setPlaced(next)
    savePlace(next)
  }
  const follow = (press: PointerEvent<HTMLElement>, to: (dx: number, dy: number) => BoxPlace) => {
    const element = box.current
    if (!element) return
    const show = (next: BoxPlace) => {
      const { x: left, y: top, w: width, h: height } = { ...usualSize(room), ...next }
      Object.assign(element.style, { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` })
    }
    followPointer(press, { element, to, show, onEnd: keep })
  }
  /** Whether the pointer is on a top row, but not on one of its buttons, links or fields. */
  const isOnHead = ({ target }: { target: EventTarget }) =>
    target instanceof Element && target.closest('header') !== null && !target.closest('button, a, input, textarea')
  const isHeadOfBox = (event: { target: EventTarget }) =>
    isOnHead(event) && (event.target as Element).closest('header') === box.current?.querySelector('header')

  if (phone) return { style: undefined, handle: {}, grip: {}, isPlaced: false }
  return {
    style: { left: x, top: y, width: w, height: h },
    isPlaced: placed !== null,
    handle: {
      onPointerDown: (press: PointerEvent<HTMLElement>) => {
        if (isHeadOfBox(press)) follow(press, (dx, dy) => clampPlace({ ...place, x: x + dx, y: y + dy }, room))
      },
      onDoubleClick: (event: MouseEvent) => {
        if (isHeadOfBox(event)) keep(null)
      },
    },
    grip: {
      onPointerDown: (press: PointerEvent<HTMLElement>) =>
        follow(press, (dx, dy) => {
          const size = { w: Math.min(w + dx, room.width - x - 8), h: Math.min(h + dy, room.height - y - 8) }
          return clampPlace({ x, y, ...size }, room)
        }),
    },
  }
}
