// Velmora Grand Casino.
import { OpenCasino } from './open-casino.ts'
import { CasinoScreen } from './screen/screen.tsx'

/**
 * Made outside the component, so the screen gets the same function at every render.
 */
const open = () => new OpenCasino()

export default function Casino() {
  return <CasinoScreen open={open} />
}
