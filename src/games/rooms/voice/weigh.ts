// How loud a voice is, and from which side it comes.

export interface VoicePlace {
  x: number
  z: number
}

/** A closer voice is louder, and nothing is heard at `range` or beyond. `pan` goes from -0.9 (left) to 0.9 (right). */
export function weigh(
  listener: VoicePlace & { yaw: number },
  speaker: VoicePlace,
  range: number,
): { gain: number; pan: number } {
  const dx = speaker.x - listener.x
  const dz = speaker.z - listener.z
  const distance = Math.hypot(dx, dz)
  const near = Math.max(0, 1 - distance / range)
  const side = Math.cos(listener.yaw) * dx - Math.sin(listener.yaw) * dz
  const pan = distance <= 0.5 ? 0 : side / Math.max(4, distance)
  return { gain: near ** 2, pan: Math.min(0.9, Math.max(-0.9, pan)) }
}
