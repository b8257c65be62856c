// The army: its troops, their training, and the cities that they can march on.
import { useState } from 'react'
import { capitalised } from '#common/texts/short-text.ts'
import { modeRisksRaids } from '#games/nations/nation.ts'
import { Button } from '#ui/controls/button.tsx'
import { Figures } from '#ui/lists/figures.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { armyTotal, readyBases, troopCount } from '../../sim/army/army.ts'
import { troopStats } from '../../sim/army/troop-stats.ts'
import { CIVIC_BY_KIND } from '../../sim/rules/civic.ts'
import {
  MAX_BASES,
  MAX_TRAIN_BATCH,
  TROOP_KINDS,
  TROOPS_PER_BASE,
  type TroopKind,
  troopName,
  troopTrainCost,
  troopUpkeep,
} from '../../sim/rules/troops.ts'
import type { CityState } from '../../sim/state.ts'
import { withArticle } from '../../sim/texts.ts'
import { formatCityCount, formatCityMoney, inWeeks } from '../../words.ts'
import { closePanel, takeTool } from '../controls.ts'
import type { CityGame } from '../game.ts'
import styles from './army.module.css'
import { RaidBoard } from './raid-board.tsx'
import { RaidTargets } from './raid-targets.tsx'
import { Stepper } from './stepper.tsx'
import { TroopPortrait } from './troop-portrait.tsx'

/** The figures about bases and troops that the panel shows. */
function campOf(sim: CityState) {
  // Bases still going up are counted here too, so they use up the limit on bases before they hold
  // any troops.
  const bases = sim.buildings.filter(({ kind, state }) => kind === 'base' && state !== 'rubble')
  const ready = readyBases(sim)
  const all = troopCount(sim)
  const standing = armyTotal(sim.army)
  return {
    standing,
    training: all - standing,
    ready,
    kept: bases.length,
    goingUp: bases.filter(({ state }) => state === 'up'),
    room: Math.max(0, ready * TROOPS_PER_BASE - all),
    pay: TROOP_KINDS.reduce((sum, kind) => sum + sim.army[kind] * troopUpkeep(kind, sim.era), 0),
    base: CIVIC_BY_KIND.get('base')?.name(sim.era).toLowerCase() ?? 'base',
  }
}
type Camp = ReturnType<typeof campOf>

/**
 * The camp is worked out once for each render and handed to both the bases and the troops, so the
 * figures at the top, the text about room and the training buttons all rest on the same numbers.
 * The raid section appears only when `city` is set.
 */
export function ArmyPanel({ game }: { game: CityGame }) {
  const { sim, city, nation } = game
  const camp = campOf(sim)
  const { standing, training, room, pay } = camp
  // A player without a nation counts as being at peace. This only picks the text about stakes;
  // whether a given city can be raided is settled in the list of targets.
  const risks = modeRisksRaids(nation?.mode ?? 'peace')
  return (
    <>
      <div className={styles.figures}>
        <Figures
          rows={{
            [standing === 1 ? 'troop' : 'troops']: formatCityCount(standing),
            training: formatCityCount(training),
            'room left': formatCityCount(room),
            'pay a month': formatCityMoney(pay),
          }}
        />
      </div>
      <Bases game={game} camp={camp} />
      <h3>Troops</h3>
      <Troops game={game} camp={camp} />
      {sim.drill.length > 0 && (
        <>
          <h3>Training</h3>
          {sim.drill.map(({ kind, n, done }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: batches join in their order.
            <p key={at}>
              {formatCityCount(n)} {troopName(kind, sim.era, n).toLowerCase()} {n === 1 ? 'joins' : 'join'} the army{' '}
              {inWeeks(done - sim.tick)}
            </p>
          ))}
        </>
      )}
      {city && (
        <>
          <h3>Raid</h3>
          {standing === 0 && <p className="quiet">Train some troops, and they can march on a city near.</p>}
          <RaidTargets game={game} standing={standing} />
          <p className="quiet">
            Your army marches on the city as its holder last saved it. Practice stakes nothing and changes neither city.{' '}
            {risks
              ? 'A raid for stakes goes to a city of a nation in Geopolitics, and takes a tenth of its city money if its Town Hall falls; never its land.'
              : 'For raids with stakes, put your nation in Geopolitics; only cities of nations there can be raided, and raid you.'}
          </p>
          <h3>Board of wins</h3>
          <RaidBoard me={game.me} />
        </>
      )}
      <p className="quiet">
        Troops train for a month and are paid every month after. A city defends itself with its army, even while its
        holder is away.
      </p>
    </>
  )
}

/**
 * Has two forms: an invitation to build when there is no base ready or going up, and otherwise
 * lines about the room there is and the room to come. Without `city` the button to build is left
 * out.
 */
function Bases({ game, camp }: { game: CityGame; camp: Camp }) {
  const { sim, city, phone, change } = game
  const { base, ready, goingUp, kept } = camp
  // Undefined when nothing is going up, which the checks below rely on.
  const [first] = goingUp
  if (ready === 0 && !first) {
    const cost = formatCityMoney(CIVIC_BY_KIND.get('base')?.cost ?? 0)
    return (
      <div className={styles.none}>
        <CityIcon name="base" size={30} />
        <p>
          {city
            ? `Build ${withArticle(base)} to train an army: ${cost}, room for ${TROOPS_PER_BASE} troops.`
            : `No ${base} yet: the city has no army.`}
        </p>
        {city && (
          <Button
            wide
            kind="main"
            icon={<CityIcon name="base" size={16} />}
            onClick={() => change((now) => takeTool(closePanel(now), { k: 'build', kind: 'base' }, phone))}
          >
            Build {withArticle(base)}
          </Button>
        )}
      </div>
    )
  }
  // `kept` includes bases that are going up, so the offer of another one disappears as soon as the
  // last allowed base is started, not when it is finished.
  const more = city && kept < MAX_BASES ? ` Another ${base} holds ${TROOPS_PER_BASE} more (up to ${MAX_BASES}).` : ''
  return (
    <>
      {first && (
        <p className="quiet">
          {goingUp.length === 1
            ? `The ${base} is going up: ready ${inWeeks(first.done - sim.tick + 1)}.`
            : `Room for ${goingUp.length * TROOPS_PER_BASE} more troops is going up.`}
        </p>
      )}
      {ready > 0 && (
        <p className="quiet">
          Room for {ready * TROOPS_PER_BASE} troops.{more}
        </p>
      )}
    </>
  )
}

/**
 * Where the steppers start. A number here may be more than the room or the army allows, because it
 * is cut down wherever it is used.
 */
const FIRST_CHOICE: Readonly<Record<TroopKind, number>> = { militia: 5, archer: 5, brute: 2 }

/**
 * Shows a row for each kind of troop, with controls either to train it or to send it home. Both
 * sets of controls work through `act`, and they share one chosen number for each kind.
 */
function Troops({ game, camp }: { game: CityGame; camp: Camp }) {
  const { sim, city, act } = game
  const { era, army } = sim
  // This keeps what the player picked, not what is possible now. The limits are applied at each
  // render, so a choice of 5 shows as 3 while there is room for 3, and comes back as 5 when room
  // returns.
  const [chosen, setChosen] = useState(FIRST_CHOICE)
  // One kind at most is being sent home, so opening one row closes another. The row also goes back
  // to training once none of that kind are left.
  const [leaving, setLeaving] = useState<TroopKind | null>(null)
  const choose = (kind: TroopKind) => (n: number) => setChosen({ ...chosen, [kind]: n })

  // Used only while some of this kind are standing, so there is at least one to send. The controls
  // close only if `act` gives a truthy answer; otherwise they stay open for another try.
  const sendHome = (kind: TroopKind) => {
    const name = troopName(kind, era).toLowerCase()
    const standing = army[kind]
    const n = Math.min(chosen[kind], standing)
    return (
      <div className={styles.does}>
        <Stepper
          label={`How many ${name} to send home`}
          value={n}
          min={1}
          max={Math.max(1, standing)}
          onChange={choose(kind)}
        />
        <Button onClick={() => act({ k: 'disband', unit: kind, n }) && setLeaving(null)}>Send</Button>
        <Button onClick={() => setLeaving(null)}>Cancel</Button>
      </div>
    )
  }
  const train = (kind: TroopKind) => {
    // At least 1 even when there is no room, so that the stepper's maximum never falls below its
    // minimum. With room for 0, `n` is then 1, and the check below turns the button off for lack
    // of room.
    const most = Math.max(1, Math.min(MAX_TRAIN_BATCH, camp.room))
    const n = Math.min(chosen[kind], most)
    const cost = n * troopTrainCost(kind, era)
    // One value does two jobs: any reason disables the button and is shown as its title, and
    // undefined leaves it enabled.
    const why = whyNoTraining(camp, n, cost, sim.funds)
    return (
      <div className={styles.does}>
        <Stepper
          label={`How many ${troopName(kind, era).toLowerCase()} to train`}
          value={n}
          min={1}
          max={most}
          onChange={choose(kind)}
        />
        <Button disabled={why !== undefined} title={why} onClick={() => act({ k: 'train', unit: kind, n })}>
          Train {formatCityMoney(cost)}
        </Button>
        {army[kind] > 0 && <Button onClick={() => setLeaving(kind)}>Send home</Button>}
      </div>
    )
  }
  return TROOP_KINDS.map((kind) => {
    // Several batches of one kind can be under way at once. Batches of 5 militia, 2 brutes and 3
    // militia show 8 militia in training.
    const training = sim.drill.reduce((sum, batch) => sum + (batch.kind === kind ? batch.n : 0), 0)
    const [price, pay] = [troopTrainCost(kind, era), troopUpkeep(kind, era)].map(formatCityMoney)
    return (
      <article key={kind} className={styles.troop}>
        <TroopPortrait era={era} kind={kind} />
        <p>
          <b>
            {troopName(kind, era)} {formatCityCount(army[kind])}
          </b>
          {training > 0 && <small> +{formatCityCount(training)} training</small>}
          <small className={styles.about}>
            {capitalised(troopStats(kind, era).about)}. {price} to train, {pay} a month.
          </small>
        </p>
        {city && (leaving === kind && army[kind] > 0 ? sendHome(kind) : train(kind))}
      </article>
    )
  })
}

/**
 * The order of the checks matters. Without a ready base the room is 0 as well, so testing the room
 * first would hide the more useful advice to build a base or wait for it.
 */
function whyNoTraining({ ready, goingUp, base, room }: Camp, n: number, cost: number, funds: number) {
  if (ready === 0) return goingUp.length > 0 ? `The ${base} is still going up` : `Build ${withArticle(base)} first`
  // As `n` is already held to the room when there is any, this happens only when the room is 0.
  if (room < n) return 'There is no room for more'
  // Funds equal to the cost are enough, and spend the treasury down to nothing.
  return funds < cost ? 'Not enough money' : undefined
}
