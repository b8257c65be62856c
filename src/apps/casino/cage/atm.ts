// The ATM: play chips for who has nearly none, out of its tray.

import { atmHandout } from '../chips/chips.ts'
import type { Pen } from '../draw/base/pen.ts'
import { type BankFace, type BankTray, drawBankScreen } from '../draw/games/bank.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { Game, House, Spot, View } from '../game.ts'
import { CHIP_UNITS_PER_DOLLAR, formatDollars } from '../rules/money.ts'

export const CHIPS_NOTE = "Chips are for play only. They can't be cashed out, sent or sold."

export const atm: Game = (house) => ({ views: { bank: new Atm(house) } })

type Page = 'main' | 'cash' | 'msg'

class Atm implements View {
  private readonly house: House
  private page: Page = 'main'
  private amount = 0
  private note = ''
  private tray: BankTray | null = null
  private hits: readonly Spot[] = []

  constructor(house: House) {
    this.house = house
  }

  enter(): void {
    this.page = 'main'
    this.tray = null
    this.hits = []
  }

  private face(): BankFace {
    const done = { side: 'r', row: 1, label: 'DONE', id: 'done' } as const
    const pages: Readonly<Record<Page, () => BankFace>> = {
      main: () => ({
        title: 'WELCOME',
        lines: ['Your chips', formatDollars(this.house.available())],
        buttons: [{ side: 'l', row: 0, label: 'PLAY CHIPS', id: 'play' }, done],
        small: CHIPS_NOTE,
      }),
      cash: () => ({
        title: 'TAKE YOUR CASH',
        lines: [`${formatDollars(this.amount)} in play chips`, 'from the tray'],
        buttons: [{ side: 'l', row: 1, label: 'MORE', id: 'main' }, done],
        small: CHIPS_NOTE,
      }),
      msg: () => ({
        title: 'VELMORA BANK',
        lines: [this.note],
        buttons: [{ side: 'r', row: 1, label: 'BACK', id: 'main' }],
        small: CHIPS_NOTE,
      }),
    }
    return pages[this.page]()
  }

  private press(id: string): void {
    const { house } = this
    house.sound(id === 'tray' ? 'chip' : 'tick')
    if (id === 'play') this.handOut()
    else if (id === 'main' || id === 'keyX') this.page = 'main'
    else if (id === 'done') house.leave()
    else if (id === 'tray') this.takeCash()
  }

  private handOut(): void {
    const { house } = this
    const { given, why = '' } = atmHandout(house.identity)
    this.page = given ? 'cash' : 'msg'
    this.note = why
    this.amount = given / CHIP_UNITS_PER_DOLLAR
    if (!given) return
    this.tray = { notes: true, t0: house.now() }
    house.sound('win')
  }

  private takeCash(): void {
    const tray = this.hits.find(({ id }) => id === 'tray')
    if (!this.tray || !tray) return
    this.tray = null
    this.house.hand.show('cash', tray.x + tray.w / 2 - 20, tray.y - 30, 800)
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    const { hits } = drawBankScreen(pen, area, this.face(), now, this.house.pressed(), this.tray)
    this.hits = hits.map((hit) => ({ ...hit, press: () => this.press(hit.id) }))
  }

  spots(): readonly Spot[] {
    return this.hits
  }

  leave(): void {}
}
