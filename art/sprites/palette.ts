// The colours of the first-person games: 29 ramps of eight tones.
import { INK, ramp, rgb } from '../light.ts'
import { Palette } from '../solid/picture.ts'

const MIDDLES = {
  skin: '#d98f62',
  leather: '#a8632e',
  canvas: '#2f7f86',
  orange: '#f07a1c',
  steel: '#93a3b4',
  iron: '#56607a',
  brass: '#dba032',
  wood: '#a06a3c',
  hair: '#b0482a',
  olive: '#7d7f3f',
  denim: '#4a70a6',
  boot: '#5a4636',
  red: '#cf2f2f',
  white: '#d9d2c4',
  stone: '#8b8794',
  green: '#5f9c3a',
  glass: '#46c3d8',
  black: '#3a3646',
  grey: '#8b8b92',
  blue: '#3a66d0',
  purple: '#8450b8',
  pink: '#dc6a90',
  yellow: '#dcbc2c',
  sand: '#cfa56a',
  ice: '#84bfe4',
  snow: '#c9d9ea',
  moss: '#566f38',
  flush: '#cf6244',
}
const FIRE = ['#5a1420', '#a3211c', '#dd4a14', '#f77d12', '#ffae22', '#ffd84a', '#fff09a', '#fffbe6']

export const PALETTE = new Palette(INK, {
  ...Object.fromEntries(Object.entries(MIDDLES).map(([name, hex]) => [name, ramp(hex)])),
  fire: FIRE.map(rgb),
})
