import { askForFiles } from '#common/files/ask-for-files.ts'

/** Whether the user can choose a whole folder: not on Android, and not in a browser without `webkitdirectory`. */
export const CAN_CHOOSE_FOLDERS =
  'webkitdirectory' in HTMLInputElement.prototype && !/android/i.test(navigator.userAgent)

/** Lets the user choose several files, or a whole folder; nothing happens when they choose none. */
export function chooseFiles(folder: boolean, onFiles: (files: File[]) => void): void {
  const input = document.createElement('input')
  input.multiple = true
  input.webkitdirectory = folder
  void askForFiles(input).then((files) => files.length > 0 && onFiles(files))
}
