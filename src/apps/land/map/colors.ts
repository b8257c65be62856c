/** Colours with a meaning, the same on the map, in its key and in its texts. */
export const COLORS = {
  night: '#0b0a06',
  unread: '#17150f',
  free: '#4aa860',
  held: '#f0b81a',
  mine: '#ffffff',
  sale: '#2fd8c5',
  saleInk: '#06201d',
  runner: '#ff4d4d',
  runnerAway: '#c4433f',
  skier: '#4fc3f7',
  skierInk: '#0b2a3a',
} as const
