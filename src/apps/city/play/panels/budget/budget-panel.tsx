// The city's money: the treasury, taxes, spending, loans and ordinances.
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { CityIcon } from '../../../icons/city-icon.tsx'
import { fundsAllowance } from '../../../sim/actions/treasury.ts'
import { isNewCharter } from '../../../sim/city.ts'
import { BUY_MIN, DEPARTMENTS, type Department, MAX_FUNDING, MAX_TAX } from '../../../sim/rules/money.ts'
import { ORDINANCES } from '../../../sim/rules/ordinances.ts'
import type { CityState } from '../../../sim/state.ts'
import { ERA_PHRASES, formatCityMoney } from '../../../words.ts'
import { CITY_DIALOGS } from '../../dialogs.tsx'
import type { CityGame } from '../../game.ts'
import styles from './budget.module.css'
import { DEPARTMENT_ICONS, departmentName, ledgerOf, ordinanceCost, TAX_ROWS } from './budget-words.ts'
import { Loans } from './loans.tsx'
import { RangeSlider } from './range-slider.tsx'

/**
 * Taxes, funding and ordinances change the city only through actions given to `act`. In somebody
 * else's city, where `city` is null, those controls are disabled, so its budget can be read but
 * not changed. `Money` gets just the state, because it changes nothing.
 */
export const BudgetPanel = ({ game }: { game: CityGame }) => (
  <>
    <Treasury game={game} />
    <h3>Taxes</h3>
    <p className="quiet">Under 9% draws people and business in; over it drives them off.</p>
    <Taxes game={game} />
    <h3>Funding</h3>
    <Funding game={game} />
    <h3>Money</h3>
    <Money sim={game.sim} />
    <h3>Loans</h3>
    <Loans game={game} />
    <h3>Ordinances</h3>
    <Ordinances game={game} />
  </>
)

/** Says how much more money the city can take in this year. */
function allowanceText(left: number): string {
  // A remainder smaller than `BUY_MIN` counts as nothing left. `Treasury` disables its button at
  // the same limit, so the text and the button agree.
  const now =
    left >= BUY_MIN
      ? `This year the city can take in ${formatCityMoney(left)} more.`
      : 'The city has taken in all the money it can this year.'
  // This only puts the rule into words. The sum comes from `fundsAllowance`, so the two have to be
  // kept in step.
  return `${now} Each year it can take in as much as its taxes brought in the year before, and at least $10,000.`
}

function Treasury({ game }: { game: CityGame }) {
  const { sim, city, checked, open } = game
  // There may be no such dialog; the button is then left out.
  const { funds } = CITY_DIALOGS
  // Null means that no yearly limit is shown here: the city is somebody else's, or isn't under the
  // new charter. That differs from 0, which disables the button and says that the year's allowance
  // is used up.
  const left = city && isNewCharter(sim) ? fundsAllowance(sim) : null
  const { bought } = sim.stats
  return (
    <>
      <div className={styles.purse}>
        <div>
          <b data-red={sim.funds < 0}>{formatCityMoney(sim.funds)}</b>
          <small>{bought ? `${formatCityMoney(bought)} added in sats so far` : 'nothing added yet'}</small>
        </div>
        {city && funds && (
          <Button
            kind="main"
            icon={<CityIcon name="plus" size={14} />}
            disabled={left !== null && left < BUY_MIN}
            onClick={() => open(funds)}
          >
            Add funds
          </Button>
        )}
      </div>
      {left !== null && <p className="quiet">{allowanceText(left)}</p>}
      {!city && bought > 0 && <Payments checked={checked} />}
    </>
  )
}

/** Says whether the money of somebody else's city was really paid in sats or won in raids. */
function Payments({ checked }: Pick<CityGame, 'checked'>) {
  // Only null hides the line, for a city that never bought or won money. Undefined means that the
  // check is still running and has to reach the spinner below, so a plain test for a missing value
  // would not do.
  if (checked === null) return null
  return (
    <p className={styles.checked} role="status">
      {checked ? <CityIcon name={checked.ok ? 'check' : 'alert'} size={18} /> : <Spinner />}
      {checked ? checked.text : 'Looking up its payments on chain…'}
    </p>
  )
}

function Taxes({ game: { sim, city, act } }: { game: CityGame }) {
  // All three rates as they stand while a slider is being dragged. Null means that nothing is
  // being dragged and the city's own rates are shown.
  const [draft, setDraft] = useState<CityState['tax'] | null>(null)
  const shown = draft ?? sim.tax
  // `with` returns a copy, so the city's own rates are not touched. From 9, 9, 9, a rate of 7 at
  // index 1 gives 9, 7, 9. The cast is needed because the copy has the type of a plain array.
  const withRate = (at: number, rate: number) => shown.with(at, rate) as CityState['tax']
  const commit = (at: number, rate: number) => {
    const [r, c, i] = withRate(at, rate)
    // Dropped whether or not the action is accepted. If it is refused, the sliders fall back to
    // the city's rates instead of showing ones that don't apply.
    setDraft(null)
    // The action carries all three rates, even though one slider moved. Nothing is sent if they
    // equal the city's, as when a slider goes from 9 to 7 and back to 9 before it is let go.
    if ([r, c, i].some((one, row) => one !== sim.tax[row])) act({ k: 'tax', r, c, i })
  }
  return (
    <div>
      {TAX_ROWS.map(([key, name], at) => (
        <div key={key} className={styles.line} data-zone={key}>
          <i className={styles.swatch} />
          <span>{name}</span>
          <RangeSlider
            label={`${name} tax`}
            value={shown[at] ?? 0}
            max={MAX_TAX}
            disabled={!city}
            tone="var(--zone)"
            onDraft={(rate) => setDraft(withRate(at, rate))}
            onCommit={(rate) => commit(at, rate)}
          />
          <output>{shown[at]}%</output>
        </div>
      ))}
    </div>
  )
}

function Funding({ game: { sim, city, act } }: { game: CityGame }) {
  // Names its department, so that one value is enough for all the sliders.
  const [draft, setDraft] = useState<{ dept: Department; pct: number } | null>(null)
  const commit = (dept: Department, pct: number) => {
    setDraft(null)
    // A slider let go where it started sends no action.
    if (pct !== sim.funding[dept]) act({ k: 'fund', dept, pct })
  }
  return (
    <div>
      {DEPARTMENTS.map((dept) => {
        // Only the department being dragged shows the draft; the others keep the city's figures.
        // The dollars beside the percentage come from the monthly figures, so dragging doesn't
        // move them.
        const pct = draft?.dept === dept ? draft.pct : sim.funding[dept]
        return (
          <div key={dept} className={styles.line}>
            <CityIcon name={DEPARTMENT_ICONS[dept]} size={20} />
            <span>{departmentName(dept)}</span>
            <RangeSlider
              label={`${departmentName(dept)} funding`}
              value={pct}
              max={MAX_FUNDING}
              step={5}
              disabled={!city}
              onDraft={(next) => setDraft({ dept, pct: next })}
              onCommit={(next) => commit(dept, next)}
            />
            <output>
              {pct}%<small>{formatCityMoney(sim.stats.month.spend[dept])}</small>
            </output>
          </div>
        )
      })}
    </div>
  )
}

/**
 * The keys are also the fields of `sim.stats` that `Money` reads, and `NET_NAMES` needs the same
 * ones. A new period has to be added in all three places.
 */
const PERIODS = { month: 'Last month', year: 'This year', lastYear: 'Last year' } as const
const NET_NAMES = {
  month: 'Net for the month',
  year: 'Net for the year so far',
  lastYear: 'Net for last year',
} as const

function Money({ sim }: { sim: CityState }) {
  const [period, setPeriod] = useState<keyof typeof PERIODS>('month')
  // Only the ledger follows the chosen period. The row "Funds now" shows the treasury as it
  // stands, whichever tab is open.
  const { income, spending, net } = ledgerOf(sim.stats[period])
  // Each part gets its own table body. The names of its lines are used as React keys, so they must
  // differ within a part.
  const parts = [
    ['Income', income],
    ['Spending', spending],
  ] as const
  return (
    <>
      <Tabs label="Which money" small options={PERIODS} value={period} onChange={setPeriod} />
      <table className={styles.ledger}>
        {parts.map(([head, lines]) => (
          <tbody key={head}>
            <tr>
              <th colSpan={2}>{head}</th>
            </tr>
            {lines.map(([name, dollars]) => (
              <tr key={name}>
                <td>{name}</td>
                <td>{formatCityMoney(dollars)}</td>
              </tr>
            ))}
            {lines.length === 0 && (
              <tr>
                <td colSpan={2}>Nothing yet.</td>
              </tr>
            )}
          </tbody>
        ))}
        <tfoot>
          <tr>
            <td>{NET_NAMES[period]}</td>
            <td data-red={net < 0} data-green={net >= 0}>
              {formatCityMoney(net)}
            </td>
          </tr>
          <tr>
            <td>Funds now</td>
            <td data-red={sim.funds < 0}>{formatCityMoney(sim.funds)}</td>
          </tr>
        </tfoot>
      </table>
    </>
  )
}

function Ordinances({ game: { sim, city, act } }: { game: CityGame }) {
  // Ordinances marked `charter` are offered only to a city under the new charter. The rest are
  // offered to every city, including those whose era has not come; these are disabled further down
  // and say when they come.
  const offered = ORDINANCES.filter(({ charter }) => !charter || isNewCharter(sim))
  return (
    <div className={styles.ordinances}>
      {offered.map((one) => {
        const { id, era, name, about } = one
        // Depends on the population, so it can change while the panel is open. A negative cost is
        // income: -200 is shown as a gain of 200, with a plus sign and marked green.
        const cost = ordinanceCost(one, sim.stats.pop)
        const isOn = sim.ordinances.includes(id)
        return (
          <div key={id}>
            <Check
              label={<b>{name}</b>}
              hint={era > sim.era ? `Comes with ${ERA_PHRASES[era]}.` : about}
              checked={isOn}
              disabled={!city || era > sim.era}
              onChange={(on) => act({ k: 'ord', id, on })}
            />
            <small data-green={cost < 0}>
              {cost < 0 ? `+${formatCityMoney(-cost)}` : formatCityMoney(cost)}
              <br />a month
            </small>
          </div>
        )
      })}
    </div>
  )
}
