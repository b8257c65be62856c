import { sealTodValues } from '#people/sites/tod-values.ts'

export default function sealWhatIsOld(): () => void {
  // If this fails, for example because the device is full, the values stay unencrypted. The next unlock tries again.
  sealTodValues().catch(() => {})
  return () => {}
}
