/** Opens the device's file chooser through this field; resolves with an empty list if the user chose nothing. */
export async function askForFiles(input: HTMLInputElement): Promise<File[]> {
  input.type = 'file'
  input.hidden = true
  // Safari drops a field that is not in the page, and then the chosen files never arrive.
  document.body.append(input)
  try {
    input.showPicker()
    return await new Promise((resolve) => {
      input.onchange = () => resolve([...(input.files ?? [])])
      input.oncancel = () => resolve([])
    })
  } finally {
    input.remove()
  }
}
