import { sealTodValues } from '#people/sites/tod-values.ts'

export default function sealWhatIsOld(): () => void {
  // Without room on the device they stay as they are until the next opening.
  sealTodValues().catch(() => {})
  return () => {}
}
