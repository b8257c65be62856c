let activity = ''

/** What the app is doing, for the note that the next start reads; empty while it does nothing that takes long. */
export const runActivity = (): string => activity

export function setRunActivity(text: string): void {
  activity = text
}
