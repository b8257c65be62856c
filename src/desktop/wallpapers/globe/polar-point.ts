/**
 * Returns where a place is on a round map whose middle is the North Pole. The South Pole is the rim of the map, at a
 * distance of 1. Longitude 0 points down.
 */
export function polarPoint(longitude: number, latitude: number): [x: number, y: number] {
  const far = (90 - latitude) / 180
  const angle = (longitude * Math.PI) / 180
  return [far * Math.sin(angle), far * Math.cos(angle)]
}
