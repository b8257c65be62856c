/** "96.11" → [96, 11]: the district, and the plot's place in it. */
export function splitParcel(parcel: string): readonly [height: number, index: number] {
  const [height, index] = parcel.split('.').map(Number)
  return [height ?? 0, index ?? 0]
}
