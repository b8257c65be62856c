import { NO_NETWORK, plainErrorText } from '#common/errors.ts'
import { useOnline } from '#ui/page/use-online.ts'

/**
 * Whether the device has no network, or one of the failures says so. The shell then says so in one line, so other notes
 * need not repeat it.
 */
export function useOffline(...failures: readonly (string | null)[]): boolean {
  const online = useOnline()
  return !online || failures.some((text) => text && plainErrorText(text) === NO_NETWORK)
}
