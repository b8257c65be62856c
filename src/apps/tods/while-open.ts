import { sealTodValues } from '#people/sites/tod-values.ts'

export default function sealWhatIsOld(): () => void {
  // If the device has no room, the values stay as they are until the next time.
  sealTodValues().catch(() => {})
  return () => {}
}
