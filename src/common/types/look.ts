// How the app looks and sounds on this device.

export interface LookSettings {
  wall: Wallpaper
  fit: 'fill' | 'fit' | 'center' | 'tile' | 'stretch'
  /** How much the wallpaper is darkened, 0 to 0.8. */
  dim: number
  /** Id of a colour theme. */
  theme: string
  /** "#" and six hex digits. */
  accent: string
  icons: 'small' | 'medium' | 'large'
  corners: 'square' | 'round'
  glass: boolean
  clock: 'off' | '12' | '24'
  /** Whether the home screen shows headings above its icons. */
  legend: boolean
  scale: number
  /** Whether the taskbar shows how much money the user has. */
  money: boolean
  chatStart: boolean
  chatBar: 'words' | 'names' | 'off'
  chatSound: boolean
  /** Ids of the widgets on a wide desktop. */
  things: string[]
  sounds: boolean
  /** The picture of the mascot that walks on the taskbar; null if there is none. */
  vyk: { url: string; name?: string } | null
}

export type Wallpaper =
  | { kind: 'preset' | 'live'; id: string }
  | { kind: 'color'; color: string }
  /** A picture kept on the device, and when it was stored. */
  | { kind: 'picture'; v: number }
  /** A picture that the user holds on chain. */
  | { kind: 'held'; url: string; name?: string }
