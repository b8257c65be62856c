// Draws the particles that fall into the black hole. They glow brighter the closer they get.
import type { Scene } from './scene.ts'

interface Particle {
  radius: number
  angle: number
  speed: number
  size: number
  hue: number
}

const MANY = 480
const FEW = 240

const edgeOf = ({ width, height }: Scene): number => 0.62 * Math.hypot(width, height)

/**
 * The speed is in page pixels per second, 35 to 130; `drawParticles` multiplies it by `dpr`.
 */
const newParticle = (radius: number): Particle => ({
  radius,
  angle: Math.random() * 2 * Math.PI,
  speed: 35 + 95 * Math.random(),
  size: Math.random() < 0.12 ? 2 : 1,
  hue: 250 + 70 * Math.random(),
})

export const scatter = (scene: Scene): Particle[] =>
  Array.from({ length: scene.small ? FEW : MANY }, () => newParticle(Math.random() * edgeOf(scene)))

/** Moves every particle on by `seconds`, and draws it. */
export function drawParticles(
  pen: CanvasRenderingContext2D,
  scene: Scene,
  particles: Particle[],
  seconds: number,
): void {
  const { x, y, radius: hole, dpr } = scene
  for (const particle of particles) {
    const { radius } = particle
    // The pull grows near the hole: far away the factor is close to 1, at the hole's edge almost
    // 6. Both this and the turn use the radius from before the step.
    particle.radius -= particle.speed * dpr * seconds * (1 + (5 * hole) / (radius + 1))
    particle.angle += seconds * (0.2 + (3.2 * hole) / (radius + hole))
    // Starts a swallowed particle again far out, before it would be drawn over the hole. It
    // refills the same object, so the array keeps its length.
    if (particle.radius < 1.02 * hole)
      Object.assign(particle, newParticle(edgeOf(scene) * (0.85 + 0.3 * Math.random())))
    // 0 from six hole radii outwards, 0.5 at three. It makes a particle larger, lighter and less
    // transparent.
    const heat = Math.max(0, 1 - particle.radius / (6 * hole))
    const side = (particle.size + 2.2 * heat) * dpr
    pen.fillStyle = `hsla(${particle.hue - 225 * heat},100%,${55 + 35 * heat}%,${0.45 + 0.55 * heat})`
    pen.fillRect(
      x + Math.cos(particle.angle) * particle.radius,
      y + Math.sin(particle.angle) * particle.radius * 0.52,
      side,
      side,
    )
  }
}
