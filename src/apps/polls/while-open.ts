import { sealInvitations } from './data/unfinished.ts'

export default function sealWhatIsOld(): () => void {
  // If this fails, the invitations stay unsealed, and the next start of the app tries again.
  sealInvitations().catch(() => {})
  return () => {}
}
