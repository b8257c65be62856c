import type { AskUser } from './manager.ts'

let prompt: AskUser | null = null

/** The browser brings the dialogs when it opens its first page. */
export function setPermissionPrompt(ask: AskUser): void {
  prompt = ask
}

/** Without a prompt nobody can say yes. */
export const askUser: AskUser = async (request, isThere) => (prompt ? prompt(request, isThere) : { approved: false })
