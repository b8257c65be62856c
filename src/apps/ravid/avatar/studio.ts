// Draws avatars for the avatar maker and the player's badge: one that turns, and pictures of heads.
import {
  CircleGeometry,
  DirectionalLight,
  HemisphereLight,
  Mesh,
  MeshLambertMaterial,
  PerspectiveCamera,
  Scene,
  WebGLRenderer,
} from 'three'
import { type Breathe, breather } from '#common/clock.ts'
import { buildAvatar } from '#games/avatars/avatar.ts'
import type { PoseState } from '#games/avatars/pose/mover.ts'
import type { AvatarLook } from '#games/looks/avatar-look.ts'
import { endRenderer } from '#games/world3d/track.ts'

const TURN = 0.004
const TURN_A_PIXEL = 0.012

function studio(): Scene {
  const scene = new Scene()
  const front = new DirectionalLight(0xffffff, 1.4)
  const back = new DirectionalLight(0xc9b8ff, 0.6)
  front.position.set(1.6, 3, 2.6)
  back.position.set(-2, 2, -2)
  return scene.add(new HemisphereLight(0xfff4e6, 0x3a3046, 1.8), front, back)
}

const openRenderer = (still: boolean): WebGLRenderer | null => {
  try {
    return new WebGLRenderer({ antialias: true, alpha: true, preserveDrawingBuffer: still })
  } catch {
    return null
  }
}

export interface Mirror {
  show(look: AvatarLook, pose: PoseState, isClose: boolean): void
  turn(pixels: number): void
  end(): void
}

/** Shows a turning avatar. Returns null if the device can't draw in 3D. */
export function openMirror(place: HTMLElement, first: AvatarLook): Mirror | null {
  const renderer = openRenderer(false)
  if (!renderer) return null
  place.prepend(renderer.domElement)
  const scene = studio()
  const figure = buildAvatar(first)
  figure.group.rotation.y = 0.35
  const floor = new Mesh(new CircleGeometry(0.6, 40), new MeshLambertMaterial({ color: 0x3a2d52 }))
  floor.rotation.x = -Math.PI / 2
  scene.add(figure.group, floor)
  const camera = new PerspectiveCamera(30, 1, 0.05, 30)
  let look = first
  let pose: PoseState = {}
  let isClose = false
  let held = 0
  const sizes = new ResizeObserver(() => {
    const { clientWidth, clientHeight } = place
    if (!clientWidth || !clientHeight) return
    renderer.setPixelRatio(Math.min(2, devicePixelRatio))
    renderer.setSize(clientWidth, clientHeight)
    camera.aspect = clientWidth / clientHeight
    camera.updateProjectionMatrix()
  })
  sizes.observe(place)
  renderer.setAnimationLoop((time) => {
    if (held < time) figure.group.rotation.y += TURN
    figure.pose(pose, time)
    const { height } = figure
    // Stand farther away from tall avatars: their heads would be cut off otherwise.
    const away = isClose ? 1.05 : Math.max(3.7, 2.15 * height)
    camera.position.set(0, isClose ? height - 0.18 : 0.62 * height, away)
    camera.lookAt(0, isClose ? height - 0.2 : 0.5 * height, 0)
    renderer.render(scene, camera)
  })
  return {
    show(next, nextPose, close) {
      if (next !== look) figure.setLook(next)
      look = next
      pose = nextPose
      isClose = close
    },
    turn(pixels) {
      // After the user has turned the avatar, it keeps still for a moment.
      held = performance.now() + 400
      figure.group.rotation.y += TURN_A_PIXEL * pixels
    },
    end() {
      renderer.setAnimationLoop(null)
      sizes.disconnect()
      figure.dispose()
      floor.geometry.dispose()
      floor.material.dispose()
      endRenderer(renderer)
      renderer.domElement.remove()
    },
  }
}

/**
 * Returns a picture of the head and shoulders for each look; fewer if `signal` ends the work, and none if the device
 * can't draw in 3D.
 */
export async function avatarHeads(looks: readonly AvatarLook[], side = 64, signal?: AbortSignal): Promise<string[]> {
  const [first] = looks
  const renderer = first && openRenderer(true)
  if (!renderer) return []
  const breathe: Breathe = breather()
  const scene = studio()
  const figure = buildAvatar(first)
  figure.group.rotation.y = 0.3
  scene.add(figure.group)
  renderer.setPixelRatio(2)
  renderer.setSize(side, side)
  const camera = new PerspectiveCamera(30, 1, 0.05, 20)
  const heads: string[] = []
  try {
    for (const look of looks) {
      figure.setLook(look)
      figure.pose({ anim: 'stand' }, 0)
      camera.position.set(0, figure.height - 0.25, 1.35)
      camera.lookAt(0, figure.height - 0.3, 0)
      renderer.render(scene, camera)
      heads.push(renderer.domElement.toDataURL('image/png'))
      await breathe()
      if (signal?.aborted) break
    }
    return heads
  } finally {
    figure.dispose()
    endRenderer(renderer)
  }
}
