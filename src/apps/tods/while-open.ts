import { sealTodValues } from '#people/sites/tod-values.ts'

export default function sealWhatIsOld(): () => void {
  // If the device has no room for this, the values stay unsealed, and the next start of the app tries again.
  sealTodValues().catch(() => {})
  return () => {}
}
