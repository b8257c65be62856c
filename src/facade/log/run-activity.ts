let activity = ''

/** What the app is busy with, for the note of this run: "saving" or "reading (auto)", for example. Otherwise empty. */
export const runActivity = (): string => activity

export function setRunActivity(text: string): void {
  activity = text
}
