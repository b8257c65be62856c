/** The world from above the North Pole: the pole is the middle, the South Pole the rim at 1, longitude 0 points down. */
export function polarPoint(longitude: number, latitude: number): [x: number, y: number] {
  const far = (90 - latitude) / 180
  const angle = (longitude * Math.PI) / 180
  return [far * Math.sin(angle), far * Math.cos(angle)]
}
