export const loadedPicture = (address: string): Promise<HTMLImageElement> =>
  new Promise((resolve, reject) => {
    const picture = new Image()
    picture.onload = () => resolve(picture)
    picture.onerror = reject
    picture.src = address
  })

/** How many pixels a picture has. That is known before it is unpacked. */
export async function pixelsOf(address: string): Promise<number> {
  const { naturalWidth, naturalHeight } = await loadedPicture(address)
  return naturalWidth * naturalHeight
}
