import { ConeGeometry, DoubleSide, Matrix4, MeshLambertMaterial, SphereGeometry } from 'three'
import { TONES } from '#games/world3d/evening.ts'
import { placeAt } from '#games/world3d/merge.ts'
import { UI_FONT } from '#games/world3d/painting.ts'
import type { CivicKit } from './kit.ts'

/** The internet cafe: a wall of lit screens, a neon sign, and a dish on the roof. */
export function net(kit: CivicKit): void {
  const wall = { color: '#46506e', foot: 0.7 }
  const roof = { color: '#39405a' }
  const screens = kit.unlit(1024, 512, (pen) => {
    pen.scale(2, 2)
    const room = pen.createLinearGradient(0, 0, 0, 256)
    room.addColorStop(0, '#3c4f86')
    room.addColorStop(1, '#1d2444')
    pen.fillStyle = room
    pen.fillRect(0, 0, 512, 256)
    const colors = ['#6fe3f0', '#8ee89a', '#ffe08a', '#c39bff']
    for (let row = 0; row < 2; row++)
      for (let k = 0; k < 8; k++) {
        const x = 14 + 62 * k
        const y = 40 + 110 * row
        const color = colors[(k + row) % 4] ?? ''
        const glow = pen.createRadialGradient(x + 25, y + 17, 4, x + 25, y + 17, 46)
        glow.addColorStop(0, `${color}66`)
        glow.addColorStop(1, `${color}00`)
        pen.fillStyle = glow
        pen.fillRect(x - 22, y - 30, 94, 94)
        pen.fillStyle = '#10142a'
        pen.fillRect(x, y, 50, 34)
        pen.fillRect(x + 22, y + 34, 6, 8)
        pen.globalAlpha = 0.85
        pen.fillStyle = color
        pen.fillRect(x + 3, y + 3, 44, 28)
        pen.globalAlpha = 1
        pen.fillStyle = 'rgb(16 20 42 / 0.5)'
        for (let line = 0; line < 3; line++) pen.fillRect(x + 7, y + 8 + line * 7, 18 + ((k * 7 + line * 11) % 18), 3)
        pen.fillStyle = '#5b4636'
        pen.fillRect(x - 8, y + 42, 66, 5)
      }
    pen.fillStyle = '#11162c'
    for (let bar = 0; bar < 9; bar++) pen.fillRect(bar * 64 - 2, 0, 4, 256)
  })
  const neon = kit.unlit(1024, 200, (pen, width, height) => {
    pen.fillStyle = '#120d20'
    pen.fillRect(0, 0, width, height)
    pen.shadowBlur = 22
    pen.shadowColor = '#ff5fb4'
    pen.strokeStyle = '#ff9ad0'
    pen.lineWidth = 6
    pen.strokeRect(15, 15, width - 30, height - 30)
    pen.shadowBlur = 28
    pen.shadowColor = '#3fd8f5'
    pen.fillStyle = '#d8fbff'
    pen.textAlign = 'center'
    pen.textBaseline = 'middle'
    pen.font = `800 120px ${UI_FONT}`
    pen.fillText('INTERNET CAFE', width / 2, height / 2 + 6, width - 70)
  })
  kit
    .block(-9, 0, -7, 9, 7.2, 6.4, wall, roof)
    .block(-9.2, 7.2, -7.2, 9.2, 7.6, 6.6, roof)
    .panel(16.8, 4.6, 0, 2.6, 6.43, screens)
    .panel(11.5, 2.25, 0, 5.8, 6.45, neon)
    .panel(11, 3, 9.03, 3.2, -0.3, screens, Math.PI / 2)
    .panel(11, 3, -9.03, 3.2, -0.3, screens, -Math.PI / 2)
    .doorway(2.2, 3, { color: '#222841' }, 6.42)
    .block(-5.1, 7.6, -3.1, -4.9, 8.6, -2.9, { color: TONES.stoneDark })
    .block(5, 7.6, -3.05, 5.1, 11.6, -2.95, { color: TONES.stoneDark })
  const dish = kit.track(new MeshLambertMaterial({ color: TONES.stone, side: DoubleSide }))
  const cap = new SphereGeometry(1.4, 16, 6, 0, Math.PI * 2, 0, Math.PI / 3)
  kit.pieces.add(cap, dish, new Matrix4().makeRotationX((135 * Math.PI) / 180).setPosition(-5, 8.8, -3))
  kit.pieces.add(new ConeGeometry(0.09, 0.5, 6), { color: '#ff6a5c', glows: true }, placeAt(5.05, 11.8, -3))
}
