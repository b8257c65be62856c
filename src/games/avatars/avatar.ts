// Turns a look into a figure that walks, fights and feels. The whole body is one shape on bones; what the hand holds is
// a second one.
import {
  CanvasTexture,
  Group,
  type Material,
  Matrix4,
  Object3D,
  Skeleton,
  SkinnedMesh,
  Sphere,
  SRGBColorSpace,
  Vector3,
} from 'three'
import { loadPicture } from '#common/picture.ts'
import { type AvatarLook, normalizeAvatarLook } from '../looks/avatar-look.ts'
import { Detail, type Levels } from './detail.ts'
import { drawFace, FACE_PICTURE_SIZE, type Mood } from './face/draw-face.ts'
import { bodyGeometry, heldGeometry } from './figure-geometry.ts'
import { type Bones, bonesInOrder, type FigureFrame, figureFrame, makeBones, placeOf } from './frame.ts'
import { hairPicture } from './hair/picture.ts'
import { bodyMaterial, fitInk, INK, SURFACES } from './material.ts'
import { bendBones } from './pose/bend-bones.ts'
import { createMover, type PoseState } from './pose/mover.ts'
import { fewerTriangles } from './solids/fewer.ts'

export interface AvatarFigure {
  /** The caller adds this to a scene, places it and turns it. The feet stand at its y = 0, the face looks along +z. */
  readonly group: Group
  readonly look: AvatarLook
  /** About how high the top of the head is, without the hair. */
  readonly height: number
  /** How high the seat is under this figure when it sits. */
  readonly seat: number
  /** Without `faceUrl`, the photograph on the face stays; null removes it. */
  setLook(look: unknown, faceUrl?: string | null): void
  /** Sets the photograph, which shows if the look's face is a photo. */
  setFace(url: string | null): void
  setMood(mood?: string): void
  /** Call this once for each frame. Times are in ms on the page's steady clock. */
  pose(state?: PoseState, now?: number): void
  /** Starts a move with the arms: "shot", "flame", "throw" or "swing". Any other kind is a punch. */
  act(now?: number, kind?: string): void
  hurt(now?: number): void
  dispose(): void
}

interface AvatarOptions {
  faceUrl?: string | null
}

/** Nothing that a figure does or holds reaches beyond this sphere. */
const REACH = new Sphere(new Vector3(0, 0.9, 0), 2)
const FLASH = 0.45

export function buildAvatar(input: unknown, { faceUrl = null }: AvatarOptions = {}): AvatarFigure {
  const group = new Group()
  // Falling tips this inner object, so that the position and turn that the caller gave the group stay as they are.
  const figure = new Object3D()
  group.add(figure)
  const face = createFace()
  const { material, setHairPicture } = bodyMaterial(face.texture)
  const mover = createMover()
  let look = normalizeAvatarLook(input)
  let frame = figureFrame(look)
  let body = makeBody(look, frame, material)

  const wear = () => {
    setHairPicture(hairPicture(look.hair))
    figure.add(body.root)
  }
  wear()
  face.wear(look)
  face.setPhoto(faceUrl)

  return {
    group,
    get look() {
      return look
    },
    get height() {
      return frame.hipY + frame.torsoL + frame.neckL + 2.2 * frame.headR + 0.08
    },
    get seat() {
      return frame.hipY - 0.95 * frame.thighL - 0.07 * frame.k
    },
    setLook(next, url) {
      body.dispose()
      look = normalizeAvatarLook(next)
      frame = figureFrame(look)
      body = makeBody(look, frame, material)
      wear()
      face.wear(look)
      if (url !== undefined) face.setPhoto(url)
    },
    setFace: face.setPhoto,
    setMood: face.setMood,
    pose(state = STANDING, now = performance.now()) {
      mover.move(state, now, frame)
      const { pose } = mover
      figure.rotation.x = pose.rootX.now
      figure.position.y = pose.rootY.now
      bendBones(body.bones, pose, frame)
      body.hold(mover.held)
      material.emissive.r = mover.flashing ? FLASH : 0
    },
    act: (now = performance.now(), kind = 'swing') => mover.act(now, kind),
    hurt: (now = performance.now()) => mover.hurt(now),
    dispose() {
      body.dispose()
      face.dispose()
      material.dispose()
      group.removeFromParent()
    },
  }
}

const STANDING: PoseState = {}

/** Builds the bones and the body on them. A new look needs a new body. */
function makeBody(look: AvatarLook, frame: FigureFrame, material: Material) {
  const bones: Bones = makeBones(frame)
  const handPlace = placeOf(bones.hand)
  const skeleton = new Skeleton(bonesInOrder(bones))
  const root = new Detail()
  root.add(bones.hips)

  const put = (levels: Levels) => {
    const solid = new SkinnedMesh(levels[0], material)
    const line = new SkinnedMesh(levels[0], INK)
    const piece = { solid, line, levels }
    line.onBeforeRender = fitInk
    for (const mesh of [solid, line]) {
      mesh.bind(skeleton, new Matrix4())
      mesh.boundingSphere = REACH
    }
    root.add(solid, line)
    root.pieces.push(piece)
    return () => {
      for (const geometry of levels) geometry.dispose()
      root.pieces.splice(root.pieces.indexOf(piece), 1)
      solid.removeFromParent()
      line.removeFromParent()
    }
  }
  const body = bodyGeometry(look, frame, bones)
  const fewer = (size: number) => fewerTriangles(body, size, SURFACES.face)
  const takeOff = put([body, fewer(0.03), fewer(0.045)])
  let held = ''
  let letGo: (() => void) | null = null
  return {
    root,
    bones,
    /** Called for each frame, so it builds a new model only when the hand holds something else. */
    hold(id: string) {
      if (id === held) return
      held = id
      letGo?.()
      const item = heldGeometry(id, handPlace)
      letGo = item && put([item, item, item])
    },
    dispose() {
      letGo?.()
      takeOff()
      skeleton.dispose()
      root.removeFromParent()
    },
  }
}

/** Sizes of the pictures that the graphics card uses when a face is small on the screen. */
const SMALLER_FACES = [128, 64, 32, 16, 8]
/** How much the features are enlarged. Faces far away need more, so that eyes and mouth can still be made out. */
const BOLD = { near: 1.2, far: 1.6 }
let far: HTMLCanvasElement | null = null

function faceCanvas(size: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = size
  return canvas
}

/** The picture on the face, drawn again whenever the look, the mood or the photograph changes. */
function createFace() {
  const canvas = faceCanvas(FACE_PICTURE_SIZE)
  const smaller = SMALLER_FACES.map(faceCanvas)
  const texture = new CanvasTexture(canvas)
  texture.mipmaps = [canvas, ...smaller]
  texture.generateMipmaps = false
  texture.colorSpace = SRGBColorSpace
  texture.anisotropy = 2
  let look: AvatarLook | null = null
  let mood: Mood = ''
  let photoUrl = ''
  let photo: HTMLImageElement | null = null

  const draw = () => {
    if (!look) return
    drawFace(canvas, look, photo, mood, BOLD.near)
    paintUnder(canvas, look)
    far ??= faceCanvas(FACE_PICTURE_SIZE)
    drawFace(far, look, photo, mood, BOLD.far)
    paintUnder(far, look)
    // Each picture is half the size of the one before.
    smaller.reduce((larger, next) => {
      next.getContext('2d')?.drawImage(larger, 0, 0, next.width, next.height)
      return next
    }, far)
    texture.needsUpdate = true
  }
  return {
    texture,
    wear(next: AvatarLook) {
      look = next
      draw()
    },
    setMood(next = '') {
      const known = isMood(next) ? next : ''
      if (known === mood) return
      mood = known
      draw()
    },
    setPhoto(url: string | null) {
      const wanted = url ?? ''
      if (wanted === photoUrl) return
      photoUrl = wanted
      photo = null
      if (!wanted) return draw()
      const show = (picture: HTMLImageElement) => {
        if (photoUrl !== wanted) return
        photo = picture
        draw()
      }
      // If the photograph can't be loaded, the face stays as it is until it is drawn again.
      loadPicture(wanted, { anonymous: true }).then(show, () => {})
    },
    dispose() {
      photoUrl = ''
      look = null
      texture.dispose()
    },
  }
}

const GLOWS = [
  [64, 166, 50, 'rgba(214,70,56,.17)'],
  [192, 166, 50, 'rgba(214,70,56,.17)'],
  [128, 150, 26, 'rgba(214,70,56,.12)'],
  [82, 116, 44, 'rgba(120,40,50,.3)'],
  [174, 116, 44, 'rgba(120,40,50,.3)'],
] as const

const isMood = (text: string): text is Mood => text === 'hurt' || text === 'ko' || text === 'happy'

/**
 * Fills the picture with skin behind the features, because the picture covers the head's own skin. Also adds red cheeks
 * and shadows round the eyes, unless the look's face is a photo.
 */
function paintUnder(canvas: HTMLCanvasElement, { skin, face }: AvatarLook): void {
  const pen = canvas.getContext('2d')
  if (!pen) return
  pen.globalCompositeOperation = 'destination-over'
  if (face !== 'photo')
    for (const [x, y, wide, colour] of GLOWS) {
      const glow = pen.createRadialGradient(x, y, 0, x, y, wide)
      glow.addColorStop(0, colour)
      glow.addColorStop(1, 'rgba(190,60,50,0)')
      pen.fillStyle = glow
      pen.fillRect(0, 0, canvas.width, canvas.height)
    }
  pen.fillStyle = skin
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.globalCompositeOperation = 'source-over'
}
