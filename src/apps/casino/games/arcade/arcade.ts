// The arcade on the seventh floor: seven kinds of machines that take a chip and give tickets, and the counter that
// trades tickets for toys.
import type { Game } from '../../game.ts'
import { VykAlley } from './alley/alley.ts'
import { BugBop } from './bop/bop.ts'
import { CabinetView } from './cabinet/view.ts'
import { VelmoraHoops } from './hoops/hoops.ts'
import { CoinTide } from './luck/coin-tide.ts'
import { FireflyRing } from './luck/firefly-ring.ts'
import { PegTumble } from './luck/peg-tumble.ts'
import { TicketWheel } from './luck/ticket-wheel.ts'
import { PrizeCounter } from './prizes/prize-counter.ts'

export const arcade: Game = (house) => {
  // Kept under its own name because `outside` reads the wheel's angle.
  const wheel = new CabinetView(house, (cabinet) => new TicketWheel(cabinet))
  const machines = {
    alley: new CabinetView(house, (cabinet) => new VykAlley(cabinet)),
    bop: new CabinetView(house, (cabinet) => new BugBop(cabinet)),
    hoops: new CabinetView(house, (cabinet) => new VelmoraHoops(cabinet)),
    twheel: wheel,
    ring: new CabinetView(house, (cabinet) => new FireflyRing(cabinet)),
    peg: new CabinetView(house, (cabinet) => new PegTumble(cabinet)),
    tide: new CabinetView(house, (cabinet) => new CoinTide(cabinet)),
  }
  return {
    views: { ...machines, prizes: new PrizeCounter(house) },
    // Adds up what every machine would pay if the player left now. The prize counter is not among
    // `machines`, so it adds nothing. A machine may leave out `tickets`, as Bug Bop does when it
    // is not busy; without the default of 0 the sum would become NaN. For one game that has not
    // begun and one worth 8 tickets, the result is 1 dollar and 8 tickets.
    owed: () => {
      const owed = Object.values(machines).map(({ machine }) => machine.owed())
      return {
        dollars: owed.reduce((sum, { dollars }) => sum + dollars, 0),
        tickets: owed.reduce((sum, { tickets = 0 }) => sum + tickets, 0),
      }
    },
    outside: () => ({ ticketWheelAngle: wheel.machine.angle }),
  }
}
