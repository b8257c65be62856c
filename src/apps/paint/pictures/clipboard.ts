// Pictures in the system's clipboard.

/** Copies a picture to the clipboard, if the system lets a page do that. Returns whether it worked. */
export async function sharePicture(canvas: HTMLCanvasElement): Promise<boolean> {
  try {
    const picture = new Promise<Blob>((resolve, reject) =>
      canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('No picture.')))),
    )
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })])
    return true
  } catch {
    return false
  }
}

export async function clipboardPicture(): Promise<Blob | null> {
  try {
    for (const item of await navigator.clipboard.read()) {
      const type = item.types.find((one) => one.startsWith('image/'))
      if (type) return await item.getType(type)
    }
  } catch {
    // The app isn't allowed to read the clipboard. The caller then uses what was copied within the app.
  }
  return null
}
