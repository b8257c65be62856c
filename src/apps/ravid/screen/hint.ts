/** The help text for keys and touch. */
export const CITY_HINT = {
  keys: [
    'W A S D to walk, W twice to run · Space to jump, Shift to crouch · click to take the mouse, then look around and click to punch',
    'or fire at the crosshair (Esc gives the mouse back; hands up, you fight whoever has theirs up) · E at a door to go in · hands away',
    '(H), a click opens the building you stand by · 1 to 9 or the wheel for another weapon · F to emote · T to say something, hold V to',
    'talk · M for the map · R to rise · N for music',
  ].join(' '),
  touch: [
    'The left side walks (all the way runs), the right side looks · tap to punch or fire at the crosshair · at a door, Go in · hands',
    'away, tap the building you stand by to open it',
  ].join(' '),
}
