/** Phones choose no folders. */
export const CAN_CHOOSE_FOLDERS =
  'webkitdirectory' in HTMLInputElement.prototype && !/android/i.test(navigator.userAgent)

/** Lets the user choose several files, or a whole folder; nothing happens when they choose none. */
export function chooseFiles(folder: boolean, onFiles: (files: File[]) => void): void {
  const input = document.createElement('input')
  input.type = 'file'
  input.multiple = true
  input.webkitdirectory = folder
  input.onchange = () => onFiles([...(input.files ?? [])])
  input.click()
}
