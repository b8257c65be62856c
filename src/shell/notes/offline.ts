import { NO_NETWORK, plainErrorText } from '#common/errors.ts'
import { useOnline } from '#ui/page/use-online.ts'

/** Whether the device has no network, or one of the failures says so: the shell tells it in one line, and nobody else again. */
export function useOffline(...failures: readonly (string | null)[]): boolean {
  const online = useOnline()
  return !online || failures.some((text) => text && plainErrorText(text) === NO_NETWORK)
}
