// The calls of pages that the open wallet has answered or refused. The names of the Yours interface's methods start
// with "yours.".
import { newListeners } from '#common/listeners.ts'
import type { AppCall } from '#common/types/facade-services.ts'

export const { subscribe: onCall, tell: tellCall } = newListeners<AppCall>()
