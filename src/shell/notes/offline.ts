import { NO_NETWORK, plainErrorText } from '#common/errors.ts'
import { useOnline } from '#ui/page/use-online.ts'

/**
 * Whether the device has no network, or one of these failures says that it has none. The shell then tells the user in
 * one line, so other notes need not repeat it.
 */
export function useOffline(...failures: readonly (string | null)[]): boolean {
  const online = useOnline()
  return !online || failures.some((text) => text && plainErrorText(text) === NO_NETWORK)
}
