interface Spot {
  x: number
  z: number
}

/** Returns where a move ends. The move goes in short steps, and slides along obstacles as far as it can. */
export function slide(
  isBlocked: (x: number, z: number) => boolean,
  { x, z }: Spot,
  [dx, dz]: readonly [number, number],
  step: number,
): Spot {
  const steps = Math.max(1, Math.ceil(Math.hypot(dx, dz) / step))
  const sx = dx / steps
  const sz = dz / steps
  const at = { x, z }
  for (let done = 0; done < steps; done++) {
    if (!isBlocked(at.x + sx, at.z + sz)) {
      at.x += sx
      at.z += sz
    } else if (!isBlocked(at.x + sx, at.z)) at.x += sx
    else if (!isBlocked(at.x, at.z + sz)) at.z += sz
    else break
  }
  return at
}
