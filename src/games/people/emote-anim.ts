/**
 * Splits what a player reports: "emotewalk" (a gesture while walking) gives ["walk", true], "walk" gives ["walk",
 * false].
 */
export const parseEmoteAnim = (anim: string): readonly [anim: string, emoting: boolean] =>
  anim.startsWith('emote') ? [anim.slice('emote'.length) || 'stand', true] : [anim, false]
