// Explains the controls of the maze for each kind of device.
export interface ControlGroup {
  /**
   * Must differ from the other titles, because the pause menu uses it as the React key of the
   * group's section.
   */
  readonly title: string
  /** True for touch screens, false for keyboard and mouse. Left out for headsets and for cheat codes. */
  readonly byFinger?: boolean
  /**
   * The menu shows each pair as a term and its description. The first text is also the React key
   * of the row, so it must not occur twice within a group.
   */
  readonly rows: readonly (readonly [key: string, action: string])[]
}

/**
 * The order here is the order on screen, except that the pause menu moves the group whose
 * `byFinger` matches the device to the front. On a touch screen that gives Phone, Keyboard and
 * mouse, Headset, Codes. The last two have no `byFinger`, so they match neither kind of device and
 * stay behind. The list is shared by the whole module, so it has to be copied before it is sorted.
 */
export const MAZE_CONTROLS: readonly ControlGroup[] = [
  {
    title: 'Keyboard and mouse',
    byFinger: false,
    rows: [
      ['W S', 'walk; double-tap W to run'],
      ['A D', 'step aside'],
      ['Mouse', 'look (click first to take the mouse)'],
      ['Click', 'use your weapon'],
      ['Wheel or 1 to 9', 'change weapon'],
      ['E', 'press a switch in front of you'],
      ['Space', 'jump'],
      ['Shift', 'crouch'],
      ['F', 'emote: it enrages foes nearby'],
      ['Tab, held', 'the leaderboard'],
      ['V', 'first person or from above'],
      ['M', 'sound on or off'],
      ['N', 'music on or off'],
      ['Esc or P', 'this menu, and back'],
      ['Q', 'leave (your place is saved)'],
    ],
  },
  {
    title: 'Phone',
    byFinger: true,
    rows: [
      ['Left half', 'push to walk'],
      ['Right half', 'drag to look, tap to use your weapon'],
      ['The weapon below', 'tap it to change it'],
      ['Use', 'press a switch in front of you'],
      ['Jump, Duck', 'as they say'],
      ['Emote', 'enrages foes nearby'],
      ['Board', 'the leaderboard'],
      ['Sound, Music', 'on or off'],
      ['…', 'shows the keys that are rarely used'],
      ['Menu', 'this menu'],
    ],
  },
  {
    title: 'Headset',
    rows: [
      ['Left stick', 'walk and step aside'],
      ['Right stick', 'turn'],
      ['Right trigger', 'use your weapon, aimed with your right hand'],
      ['A', 'press a switch in reach, or jump'],
      ['Left trigger', 'jump'],
      ['B or right grip', 'next weapon'],
      ['Left grip', 'weapon before'],
      ['X', 'crouch or stand'],
      ['Y', 'the leaderboard'],
    ],
  },
  {
    title: 'Codes (a run with one is not ranked)',
    rows: [
      ['YYMXV', 'every weapon, full'],
      ['ALVBT', 'nothing can hurt you'],
      ['SKPQPK', 'walk through walls'],
      ['TIFMONDGX', 'night vision for a minute'],
    ],
  },
]
