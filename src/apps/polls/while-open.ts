import { sealInvitations } from './data/unfinished.ts'

export default function sealWhatIsOld(): () => void {
  // Without room on the device they stay as they are until the next opening.
  sealInvitations().catch(() => {})
  return () => {}
}
