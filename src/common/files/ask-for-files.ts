/** Opens the device's chooser for files through this field; answers none when the user chose none. */
export async function askForFiles(input: HTMLInputElement): Promise<File[]> {
  input.type = 'file'
  input.hidden = true
  // Safari drops a field that stands nowhere in the page, and what is chosen with it never arrives.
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
