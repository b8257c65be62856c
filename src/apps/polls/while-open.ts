import { sealInvitations } from './data/unfinished.ts'

export default function sealWhatIsOld(): () => void {
  // If this fails, the old invitations stay unencrypted, and the next unlock tries again.
  sealInvitations().catch(() => {})
  return () => {}
}
