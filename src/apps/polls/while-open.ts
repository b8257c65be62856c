import { sealInvitations } from './data/unfinished.ts'

export default function sealWhatIsOld(): () => void {
  // If the device has no room for this, the invitations stay unsealed, and the next start of the app tries again.
  sealInvitations().catch(() => {})
  return () => {}
}
