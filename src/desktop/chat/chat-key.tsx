import { Icon } from '#ui/icon.tsx'
import { Count } from '#ui/lists/badge.tsx'
import { useNotifications } from '#ui/notices/notices.ts'
import { changeChat, closeChatBox, openChatBox, useChat } from './chat.ts'
import styles from './chat-key.module.css'
import { CHAT_KEY_ID } from './key-id.ts'

/**
 * The button that opens and closes the chat. It shows how many of the chat's notices are unread. Set `phone` for the
 * button in the phone's bar.
 */
export function ChatKey({ phone }: { phone: boolean }) {
  const open = useChat((chat) => chat.open)
  const isInFront = useChat((chat) => chat.siteInFront)
  const { notes } = useNotifications()
  const news = notes.filter(({ app, read }) => app === 'varnok' && !read)
  const unread = news.length
  return (
    <button
      id={CHAT_KEY_ID}
      type="button"
      title={
        unread > 0 ? `Varnok: ${unread} new for you` : 'Varnok: the general chat, the members, and everything else'
      }
      aria-label={unread > 0 ? `Varnok, ${unread} new` : 'Varnok'}
      aria-expanded={open}
      data-front={open || isInFront || undefined}
      className={phone ? `${styles.key} ${styles.onPhone}` : styles.key}
      onClick={() => {
        if (open) return closeChatBox()
        // The tab has all rooms except those of public servers.
        if (news.some(({ go }) => !go?.isPublic)) changeChat({ tab: 'chats' })
        openChatBox()
      }}
    >
      <Icon name="chat" size={phone ? 22 : 16} />
      {unread > 0 && <Count of={unread} />}
    </button>
  )
}
