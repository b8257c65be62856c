/** Returns the help text for keys and touch. With `together`, it also explains the keys for talking to other people. */
export const hallsHint = (together: boolean) => ({
  keys: [
    'W A S D or the arrows to walk, W twice to run · Space to jump, Shift to crouch · click to look with the mouse · click a frame',
    'to see it whole, anywhere else to punch or fire (hands up, you fight whoever has theirs up) · 1 to 9 or the wheel for another',
    `weapon, H to put them away · F to emote${together ? ' · T to say something, hold V to talk' : ''} · near the janitor, G or a`,
    'click on him to talk to him · M for the map · N for music',
  ].join(' '),
  touch: [
    'The left side walks (all the way runs), the right side looks · tap a frame to see it whole, anywhere else to punch or fire ·',
    'near the janitor, Talk to the janitor',
  ].join(' '),
})
