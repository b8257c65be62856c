// Builds the janitor with his mop, his bucket and the sign that warns of the wet floor. He looks towards +z.
import { BoxGeometry, CylinderGeometry, Group, Matrix4, MeshLambertMaterial, SphereGeometry, Vector3 } from 'three'
import { Pieces, placeAt } from '#games/world3d/merge.ts'
import { paintedTexture } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'

const NAVY = 0x27457f
const SKIN = 0xc08556
const GREY = 0xc4c4be
const SHOE = 0x17151a
const WOOD = 0xb08a55
const MOP = 0xe9e4d6
const YELLOW = 0xf2c21a
const AMBER = 0xb98c0e
const RUBBER = 0x1c1a20

type Point = readonly [x: number, y: number, z: number]
type Box = readonly [color: number, size: Point, at: Point]

/**
 * Builds the janitor from simple solids, with the floor at y = 0. Legs, torso and arms stay
 * separate groups because the janitor's tick turns them on their own. The bucket and the sign are
 * returned beside the body, not inside it, so they don't turn with him.
 */
export function janitorFigure(track: Track) {
  // Hands back the same pieces that it was given, so that a caller can go on adding sticks and
  // balls before it calls group().
  const boxes = (pieces: Pieces, list: readonly Box[]) => {
    for (const [color, size, at] of list) pieces.add(new BoxGeometry(...size), { color }, placeAt(...at))
    return pieces
  }
  /** A stick from one point to another. */
  const stick = (pieces: Pieces, color: number, radius: number, from: Point, to: Point) => {
    // The direction has to be worked out before `a` is reused below: a.add(b) overwrites `a` with
    // the sum that becomes the middle of the stick.
    const a = new Vector3(...from)
    const b = new Vector3(...to)
    const way = b.clone().sub(a)
    // With the origin as target, lookAt points the z axis along the stick. The up vector leans by
    // 0.01 so that it isn't parallel to an upright stick.
    const place = new Matrix4()
      .lookAt(way, new Vector3(), new Vector3(0, 1, 0.01))
      .setPosition(a.add(b).divideScalar(2))
    // A cylinder stands along y, so it is first laid along z, the axis that `place` turns into the
    // stick's direction.
    pieces.add(new CylinderGeometry(radius, radius, way.length(), 10).rotateX(Math.PI / 2), { color }, place)
  }
  const ball = (pieces: Pieces, color: number, radius: number, at: Point, tall = 1) =>
    pieces.add(new SphereGeometry(radius, 16, 12).scale(1, tall, 1), { color }, placeAt(...at))

  // A leg hangs down from its own origin, the hip, so rotation.x swings it there. The shoe's sole
  // is at -0.8 - 0.04 = -0.84, and raising the leg by 0.84 puts it on the floor.
  const legs = [-0.105, 0.105].map((x) => {
    const leg = boxes(new Pieces(track), [
      [NAVY, [0.17, 0.78, 0.19], [0, -0.39, 0]],
      [SHOE, [0.18, 0.08, 0.29], [0, -0.8, 0.045]],
    ]).group()
    leg.position.set(x, 0.84, 0)
    return leg
  })

  // Heights here count from the hips, which is where the torso bends. It has to be raised by the
  // same 0.84 as the legs, or a gap opens between them.
  const trunk = boxes(new Pieces(track), [
    [NAVY, [0.44, 0.6, 0.25], [0, 0.3, 0]],
    [MOP, [0.1, 0.035, 0.012], [0.11, 0.47, 0.128]],
    [GREY, [0.1, 0.024, 0.03], [0, 0.7, 0.112]],
    [NAVY, [0.19, 0.014, 0.11], [0, 0.815, 0.125]],
  ])
  ball(trunk, SKIN, 0.112, [0, 0.74, 0.015], 1.1)
  // A band of a slightly larger sphere makes the hair. It sits 0.035 further back than the head,
  // so it shows behind and at the sides while the face covers it in front.
  trunk.add(new SphereGeometry(0.12, 16, 8, 0, 2 * Math.PI, 1.15, 0.95), { color: GREY }, placeAt(0, 0.745, -0.02))
  trunk.add(new CylinderGeometry(0.117, 0.121, 0.07, 16), { color: NAVY }, placeAt(0, 0.845, 0.008))
  const torso = trunk.group()
  torso.position.y = 0.84

  // Unlike the torso, these pieces are measured from the floor and the middle of the body. Turning
  // the group around y therefore sweeps arms, handle and mop together. The mop's 1.16 is the reach
  // that janitor.ts uses for the wet marks.
  const mop = boxes(new Pieces(track), [[MOP, [0.36, 0.05, 0.2], [0, 0.03, 1.16]]])
  stick(mop, NAVY, 0.055, [-0.25, 1.36, 0.1], [-0.07, 1.06, 0.4])
  stick(mop, NAVY, 0.055, [0.25, 1.36, 0.1], [0.07, 0.86, 0.5])
  ball(mop, SKIN, 0.058, [-0.06, 1.05, 0.41])
  ball(mop, SKIN, 0.058, [0.06, 0.85, 0.51])
  stick(mop, WOOD, 0.016, [0, 1.32, 0.2], [0, 0.05, 1.12])
  const arms = mop.group()

  const body = new Group()
  body.name = 'janitor'
  body.add(...legs, torso, arms)
  return { body, legs, torso, arms, bucket: bucket(), sign: sign() }

  function bucket(): Group {
    const pieces = boxes(new Pieces(track), [
      [YELLOW, [0.4, 0.34, 0.58], [0, 0.27, 0]],
      [AMBER, [0.42, 0.2, 0.22], [0, 0.5, -0.18]],
    ])
    stick(pieces, RUBBER, 0.014, [0.12, 0.6, -0.18], [0.12, 0.84, -0.3])
    // The wheels have a radius of 0.05 and their middle at 0.05, so they touch the floor, and the
    // tub starts at 0.27 - 0.17 = 0.1, right on top of them.
    for (const x of [-0.19, 0.19])
      for (const z of [-0.24, 0.24])
        pieces.add(
          new CylinderGeometry(0.05, 0.05, 0.035, 12).rotateZ(Math.PI / 2),
          { color: RUBBER },
          placeAt(x, 0.05, z),
        )
    return pieces.group()
  }

  function sign(): Group {
    const map = track(paintedTexture(128, 256, paintWarning))
    const board = track(new MeshLambertMaterial({ map, vertexColors: true, emissive: 0x3a2f08 }))
    const pieces = new Pieces(track)
    for (const side of [-1, 1]) {
      // The boards lean against each other. Half a board is 0.31 long, which at this angle reaches
      // 0.083 sideways and 0.299 up: the tops nearly meet at z = 0, and the feet stand on the
      // floor about 0.17 from the middle.
      const lean = new Matrix4().makeRotationX(-side * 0.27).setPosition(0, 0.3, side * 0.085)
      pieces.add(new BoxGeometry(0.3, 0.62, 0.018), board, lean)
    }
    return pieces.group()
  }
}

function paintWarning(pen: CanvasRenderingContext2D): void {
  pen.fillStyle = '#f2c21a'
  pen.fillRect(0, 0, 128, 256)
  pen.fillStyle = pen.strokeStyle = '#17151a'
  pen.textAlign = 'center'
  // `y` is the baseline of the text, in pixels from the top of the picture.
  const write = (text: string, size: number, y: number) => {
    pen.font = `700 ${size}px sans-serif`
    pen.fillText(text, 64, y)
  }
  write('CAUTION', 22, 46)
  pen.lineWidth = 7
  pen.lineJoin = 'round'
  pen.stroke(new Path2D('M64 70L102 136H26Z'))
  write('!', 44, 128)
  write('WET', 20, 180)
  write('FLOOR', 20, 206)
}
