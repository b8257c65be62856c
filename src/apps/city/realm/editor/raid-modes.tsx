/*
 * Offers the three raid modes and warns about what a choice leads to. `RaidModes` works out the
 * mode the nation is in and whether party mode is open, and `modeWarning` compares that with the
 * value picked in the editor. The choice is only reported through `onChange`; nothing is saved
 * here.
 */
import type { Nation, NationMode } from '#games/nations/nation.ts'
import { Options } from '#ui/controls/options.tsx'
import type { PartyConfig } from '../party/party.ts'

interface RaidModesProps {
  nation: Nation | null
  /** The state of party mode; undefined until it has been read. */
  party: PartyConfig | undefined
  /**
   * The mode picked in the draft, which may differ from the nation's saved one.
   */
  value: NationMode
  onChange: (mode: NationMode) => void
}

const PARTY_OPEN =
  'Deeds at stake: every deed you hold is locked, with the house as referee, and a raid won on one of your cities takes its deed. Only nations in party mode raid you for it.'
const PARTY_CLOSED =
  "Deeds at stake, raided for by other nations in party mode. Not open yet: it waits on a lawyer's read."

/** Returns a warning about choosing this mode, or "" if there is nothing to warn of. */
export function modeWarning(now: NationMode | null, chosen: NationMode, isOpen: boolean): string {
  // Modes rank peace, geo, hard, and a step back is any move down: hard to geo counts, geo to hard
  // does not. `now` is null while a nation is being founded, so there is nothing to step back
  // from.
  const isStepBack = now !== null && now !== 'peace' && (chosen === 'peace' || (chosen === 'geo' && now === 'hard'))
  if (isStepBack) return 'Stepping back takes a day: until then your cities can still be raided as they are now.'
  // A nation already in party mode gets no reminder when it stays there.
  if (chosen === 'hard' && isOpen && now !== 'hard')
    return "Next, lock your deeds on your nation's card. Your wallet pays the fees: one transaction for every few hundred deeds."
  return ''
}

export function RaidModes({ nation, party, value, onChange }: RaidModesProps) {
  // Party mode counts as closed until its state has been read, so its option starts out disabled.
  const isOpen = party?.open === true
  // Prefers the mode the player last chose to the one in force, so a nation with `mode` "hard" and
  // `chosen` "geo" is compared as "geo". Without a nation this passes null.
  const warning = modeWarning(nation && (nation.chosen ?? nation.mode), value, isOpen)
  return (
    <section>
      <h3>Raids</h3>
      <Options
        label="Raids"
        value={value}
        onChange={onChange}
        options={[
          { id: 'peace', title: 'Peaceful', note: 'Nobody can raid your cities. Your army can still practice.' },
          {
            id: 'geo',
            title: 'Geopolitics',
            note: 'Your cities raid, and can be raided by, other nations in Geopolitics: a raid won takes a tenth of the city money. Never deeds.',
          },
          { id: 'hard', title: 'Party mode', note: isOpen ? PARTY_OPEN : PARTY_CLOSED, disabled: !isOpen },
        ]}
      />
      {warning && <p role="status">{warning}</p>}
    </section>
  )
}
