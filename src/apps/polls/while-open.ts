import { sealInvitations } from './data/unfinished.ts'

export default function sealWhatIsOld(): () => void {
  // If the device has no room, the invitations stay as they are until the next time.
  sealInvitations().catch(() => {})
  return () => {}
}
