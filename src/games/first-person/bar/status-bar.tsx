// The strip of painted panels along the lower edge of a first-person game. It has no state of its own.

import type { CSSProperties, ReactNode } from 'react'
import { counted } from '#common/texts/numbers.ts'
import { BOOSTS, type BoostId, SUPPLY_SPRITES } from '../../arms/supplies.ts'
import { AMMO_KINDS, type AmmoId, weaponById } from '../../arms/weapons.ts'
import { weaponIconSprite } from '../../pixels/hands.ts'
import { HUD_RECTS, HUD_STONE_URL } from '../../pixels/sheets.ts'
import { barLayout, FACE_SLOT, PIECE_GAP, type PieceId, PLATE_WIDTH } from './layout.ts'
import { AtlasSprite, HudNumber, HudPiece, PanelWindow } from './pictures.tsx'
import './status-bar.css'

export interface StatusBarState {
  /**
   * Can be below 0: the label then says the true value, while the digits stop at 0.
   */
  readonly health: number
  /**
   * At 0, neither the armour's picture nor its words appear.
   */
  readonly armor: number
  /** The id of the weapon in hand. */
  readonly weapon: string
  /** How many rounds the player has for the weapon; null for a weapon that needs none. */
  readonly ammo: number | null
  /** The kind of the weapon's rounds; null for a weapon that needs none. */
  readonly ammoKind: AmmoId | null
  /** The most rounds that the player can have; null for the usual limit. */
  readonly max: number | null
  /** The face's name, as `hudFaceFor` returns it. */
  readonly face: string
  /** The boosts that are active, with the whole seconds that are left. The one with the most time left comes first. */
  readonly boosts: readonly { readonly id: BoostId; readonly left: number }[]
  /**
   * Becomes part of a sprite's name, such as `key-red`. Only the `quad` piece draws it, so the row
   * for narrow screens has no key.
   */
  readonly key: 'blue' | 'red' | 'yellow' | null
}

interface StatusBarProps {
  readonly state: StatusBarState
  /** The bar's height, as `hudBarHeight` returns it. */
  readonly size: number
  /** The bar's width. */
  readonly width: number
  /** Whether the bar is in sight. */
  readonly up: boolean
  /** Called when the weapon's button is pressed. */
  readonly onWeapon: () => void
}

/**
 * `scale` is the page pixels for one sheet pixel. It comes from `barLayout`, and the pieces of a
 * row must share it or they no longer fit the width.
 */
type PieceProps = Pick<StatusBarProps, 'state' | 'onWeapon'> & { readonly scale: number }

/**
 * Lets `barLayout` choose the pieces and their scale, then draws each through PIECES. While the
 * bar is down it is inert, so its weapon button takes neither clicks nor focus.
 */
export function StatusBar({ state, size, width, up, onWeapon }: StatusBarProps) {
  const { health, armor, ammo, weapon, face, boosts } = state
  // The two flags matter only if no fixed row fits. A width of 360 with armour but no boosts then
  // gives health, face, weapon, armor, ammo.
  const { pieces, scale } = barLayout(width, size, { armor: armor > 0, boost: boosts.length > 0 })
  return (
    <div
      className={up ? 'maze-bar is-up' : 'maze-bar'}
      inert={!up}
      data-health={health}
      data-armor={armor}
      data-ammo={ammo ?? ''}
      data-name={weaponById(weapon).name}
      data-face={face}
      style={{ '--bar': `${size}px`, backgroundImage: `url(${HUD_STONE_URL})` } as CSSProperties}
    >
      <div className="maze-kit" style={{ gap: PIECE_GAP * scale }}>
        {pieces.map((id) => {
          // The capital letter makes JSX treat the variable as a component. The functions in
          // PIECES are made once, so React keeps the elements between renders.
          const Piece = PIECES[id]
          return <Piece key={id} state={state} scale={scale} onWeapon={onWeapon} />
        })}
      </div>
    </div>
  )
}

/**
 * The record type demands an entry for each PieceId, so a new piece in the layout doesn't compile
 * until it is drawn here. The helpers further down are constants that are read only on rendering,
 * when they have been set.
 */
const PIECES: Readonly<Record<PieceId, (props: PieceProps) => ReactNode>> = {
  health: ({ state: { health }, scale }) => (
    <Labelled text={`health ${health}`}>
      <HudPiece name="panel-health" scale={scale}>
        <PanelWindow panel="panel-health" scale={scale}>
          {({ w, h }) => <HudNumber text={`${Math.max(0, health)}%`} height={0.74 * h} width={0.88 * w} />}
        </PanelWindow>
      </HudPiece>
    </Labelled>
  ),
  'spacer-1': ({ scale }) => <HudPiece name="panel-spacer-1" scale={scale} />,
  'spacer-2': ({ scale }) => <HudPiece name="panel-spacer-2" scale={scale} />,
  // The slot has room for the widest and the tallest face, so the neighbours don't move when the
  // face changes.
  face: ({ state: { face }, scale }) => (
    <span className="hud-face" data-face={face} style={{ width: FACE_SLOT.w * scale, height: FACE_SLOT.h * scale }}>
      <HudPiece name={face} scale={scale} />
    </span>
  ),
  // The button carries its own label, because its content is only pictures. The icon's box is a
  // square based on the window's shorter side, so it fits in both directions.
  weapon: ({ state: { weapon }, scale, onWeapon }) => (
    <button
      type="button"
      className="hud-weapon"
      title="next weapon (or the wheel, or 1 to 9)"
      aria-label={`${weaponById(weapon).name}; next weapon`}
      onClick={onWeapon}
    >
      <HudPiece name="panel-weapon" scale={scale}>
        <PanelWindow panel="panel-weapon" scale={scale}>
          {({ w, h }) => <AtlasSprite name={weaponIconSprite(weapon)} box={0.86 * Math.min(w, h)} sharp />}
        </PanelWindow>
      </HudPiece>
    </button>
  ),
  plate: ({ state: { weapon }, scale }) => <Plate text={weaponById(weapon).name} scale={scale} />,
  // Uses window 0 for armour, 1 for the key, and 2 and 3 for boosts. As the boosts come with the
  // most time left first, a third one is left out until it moves up.
  quad: ({ state: { armor, key, boosts }, scale }) => {
    const shown = boosts.slice(0, 2)
    // Armour 40 and one boost give "armor 40; health regen, 9 seconds left". With neither, the
    // text is empty and `Labelled` leaves out the image role.
    const words = [...(armor > 0 ? [`armor ${armor}`] : []), ...shown.map(boostWords)]
    return (
      <Labelled text={words.join('; ')}>
        <HudPiece name="panel-quad" scale={scale}>
          <Armor panel="panel-quad" armor={armor} scale={scale} />
          {key && (
            <PanelWindow panel="panel-quad" at={1} scale={scale}>
              {({ h }) => <AtlasSprite name={`key-${key}`} box={0.78 * h} />}
            </PanelWindow>
          )}
          {shown.map((boost, at) => (
            <RunningBoost key={boost.id} panel="panel-quad" at={at + 2} boost={boost} scale={scale} />
          ))}
        </HudPiece>
      </Labelled>
    )
  },
  armor: ({ state: { armor }, scale }) => (
    <Labelled text={`armor ${armor}`}>
      <HudPiece name="frame-empty-1" scale={scale}>
        <Armor panel="frame-empty-1" armor={armor} scale={scale} />
      </HudPiece>
    </Labelled>
  ),
  // Shows only the boost with the most time left, and nothing if the list is empty.
  boost: ({ state: { boosts }, scale }) =>
    boosts[0] && (
      <Labelled text={boostWords(boosts[0])}>
        <HudPiece name="frame-empty-1" scale={scale}>
          <RunningBoost panel="frame-empty-1" at={0} boost={boosts[0]} scale={scale} />
        </HudPiece>
      </Labelled>
    ),
  // Compares `ammo` with null, so 0 rounds still show as "0". A weapon without rounds keeps the
  // empty panel, and the row keeps its width.
  ammo: ({ state: { ammo, ammoKind, max }, scale }) => {
    const kind = ammoKind && AMMO_KINDS[ammoKind]
    // A `max` in the state goes before the kind's own limit. With null, 12 bullets read "12 of 200
    // bullets" and are painted as "12" and "/200".
    const most = max ?? kind?.max
    const words = kind ? `${ammo} of ${most} ${kind.name}` : `${ammo}`
    return (
      <Labelled text={ammo === null ? 'no ammunition needed' : words}>
        <HudPiece name="panel-ammo" scale={scale}>
          {ammo !== null && (
            <PanelWindow panel="panel-ammo" scale={scale}>
              {({ w, h }) => (
                <span className="hud-rounds">
                  <HudNumber text={`${ammo}`} height={0.74 * h} width={0.56 * w} />
                  {kind && <HudNumber text={`/${most}`} height={0.36 * h} width={0.36 * w} />}
                </span>
              )}
            </PanelWindow>
          )}
        </HudPiece>
      </Labelled>
    )
  },
}

/** A picture with words for those who can't see it. */
const Labelled = ({ text, children }: { text: string; children: ReactNode }) =>
  text ? (
    <span role="img" aria-label={text}>
      {children}
    </span>
  ) : (
    <span>{children}</span>
  )

/** How wide each end of the name plate is. The part between the ends stretches. */
const CAP = 26

/**
 * Draws the strip in three parts so that only the middle stretches: 26 + 278 + 26 makes the 330
 * sheet pixels that the layout reserves.
 */
function Plate({ text, scale }: { text: string; scale: number }) {
  const strip = HUD_RECTS['strip-5']
  if (!strip) return null
  // The size is in sheet pixels and is scaled below. A name of 10 letters gets at most 264 / 6.8,
  // about 38.8. Names under 4 letters count as 4, and the strip's height sets another limit.
  const size = Math.min(0.36 * strip.h, (0.8 * PLATE_WIDTH) / (0.68 * Math.max(4, text.length)))
  return (
    <span className="hud-plate">
      <HudPiece name="strip-5" scale={scale} part={[0, CAP]} />
      <HudPiece name="strip-5" scale={scale} part={[CAP, strip.w - CAP]} width={(PLATE_WIDTH - 2 * CAP) * scale} />
      <HudPiece name="strip-5" scale={scale} part={[strip.w - CAP, strip.w]} />
      <span className="hud-name" style={{ fontSize: size * scale }}>
        {text}
      </span>
    </span>
  )
}

type Holder = 'panel-quad' | 'frame-empty-1'

/**
 * The picture must come before the number, because `corner` moves the second child. The window's
 * size is already in page pixels, so the icon's scale is worked out from it: 0.72 of the window's
 * height, whatever the icon's own height.
 */
const Armor = ({ panel, armor, scale }: { panel: Holder; armor: number; scale: number }) =>
  armor > 0 && (
    <PanelWindow panel={panel} at={0} scale={scale} corner>
      {({ w, h }) => (
        <>
          <HudPiece name="icon-armor" scale={(0.72 * h) / (HUD_RECTS['icon-armor']?.h ?? h)} />
          <HudNumber text={`${armor}`} height={0.36 * h} width={0.6 * w} />
        </>
      )}
    </PanelWindow>
  )

type Running = StatusBarState['boosts'][number]

const boostWords = ({ id, left }: Running): string => `${BOOSTS[id].name}, ${counted(left, 'second')} left`

/**
 * `at` is 2 or 3 in the shared panel and 0 in a frame of its own. A boost whose `seconds` in
 * BOOSTS is 0 shows its picture without a countdown.
 */
const RunningBoost = ({ panel, at, boost, scale }: { panel: Holder; at: number; boost: Running; scale: number }) => (
  <PanelWindow panel={panel} at={at} scale={scale} corner>
    {({ w, h }) => (
      <>
        <AtlasSprite name={SUPPLY_SPRITES[boost.id]} box={0.74 * h} />
        {BOOSTS[boost.id].seconds > 0 && <HudNumber text={`${boost.left}`} height={0.34 * h} width={0.6 * w} />}
      </>
    )}
  </PanelWindow>
)
