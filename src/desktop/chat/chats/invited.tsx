import { joinServer } from '#people/chat/settings/write.ts'
import type { JoinLink } from '#people/sites/join-link.ts'
import { Ask } from '#ui/dialogs/ask.tsx'
import { useAction } from '#ui/use-action.ts'

interface InvitedProps {
  to: JoinLink
  onJoined: () => void
  onClose: () => void
}

/**
 * Asks before the user joins a server or group through a link. Any page may contain such a link, and the people in the
 * group see who joins.
 */
export function Invited({ to: { slug, code }, onJoined, onClose }: InvitedProps) {
  const { busy, error, run } = useAction(async () => {
    await joinServer({ slug, ...(code && { code }) })
    onJoined()
  })
  return (
    <Ask
      question={`Join the chat ${slug}?`}
      line="The people there will see who you are."
      yes="Join"
      busy={busy}
      error={error}
      onYes={() => void run()}
      onClose={onClose}
    />
  )
}
