import type { AskUser } from './manager.ts'

let prompt: AskUser | null = null

/** Sets how the user is asked. The browser calls this when it opens its first page. */
export function setPermissionPrompt(ask: AskUser): void {
  prompt = ask
}

/** Asks the user. Without a prompt, the answer is no. */
export const askUser: AskUser = async (request, isThere) => (prompt ? prompt(request, isThere) : { approved: false })
