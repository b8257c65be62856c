// The colour themes. "violet" has the same colours as tokens.css.

const violet = {
  ground: '#120e1a',
  sunk: '#0b0812',
  raised: '#221a30',
  panel: '#1a1426',
  'raised-hi': '#2c2340',
  line: '#2e2540',
  'line-hi': '#45375f',
  'bevel-light': '#5b4a7d',
  'bevel-dark': '#0a0710',
  bone: '#ebe5f4',
  muted: '#9589ac',
  faint: '#6a5f80',
  desk: '#100c18',
}

/**
 * The keys come from `violet`, so a colour added there is a type error in the other themes until
 * they define it too. The values are plain strings: a mistyped hex code still compiles.
 */
type ThemeVars = Readonly<Record<keyof typeof violet, string>>

interface Theme {
  id: string
  name: string
  vars: ThemeVars
}

/**
 * `Object.keys` returns `string[]`, so the cast restores the key names; it holds because
 * `ThemeVars` is derived from this same object. The order is that of `violet`, from "ground" to
 * "desk", and the names have no leading dashes.
 */
export const THEME_VARS = Object.keys(violet) as (keyof ThemeVars)[]

/**
 * The first entry holds the `violet` object itself, not a copy, so an edit to that constant
 * changes this theme, `THEME_VARS` and the type together. Nothing in the types stops two themes
 * from having the same `id`.
 */
export const THEMES: readonly Theme[] = [
  { id: 'violet', name: 'Violet', vars: violet },
  {
    id: 'charcoal',
    name: 'Charcoal',
    vars: {
      ground: '#131315',
      sunk: '#0b0b0c',
      raised: '#222225',
      panel: '#1a1a1c',
      'raised-hi': '#2c2c30',
      line: '#2f2f34',
      'line-hi': '#46464d',
      'bevel-light': '#5c5c66',
      'bevel-dark': '#08080a',
      bone: '#ececef',
      muted: '#9b9ba6',
      faint: '#6c6c77',
      desk: '#0f0f11',
    },
  },
  {
    id: 'midnight',
    name: 'Midnight',
    vars: {
      ground: '#0c1220',
      sunk: '#070b15',
      raised: '#192238',
      panel: '#121a2c',
      'raised-hi': '#222d47',
      line: '#26304a',
      'line-hi': '#3a4768',
      'bevel-light': '#4d5e88',
      'bevel-dark': '#050810',
      bone: '#e6ebf6',
      muted: '#8e9bb8',
      faint: '#606c89',
      desk: '#0a0f1b',
    },
  },
  {
    id: 'forest',
    name: 'Forest',
    vars: {
      ground: '#0d1512',
      sunk: '#07100c',
      raised: '#19271f',
      panel: '#121d18',
      'raised-hi': '#21332a',
      line: '#25382e',
      'line-hi': '#395446',
      'bevel-light': '#4c6d5c',
      'bevel-dark': '#050a07',
      bone: '#e6f1ea',
      muted: '#8fa99b',
      faint: '#627a6d',
      desk: '#0b120f',
    },
  },
  {
    id: 'wine',
    name: 'Wine',
    vars: {
      ground: '#170d12',
      sunk: '#0f070b',
      raised: '#2a1820',
      panel: '#201219',
      'raised-hi': '#35202a',
      line: '#3a2530',
      'line-hi': '#553744',
      'bevel-light': '#774d5e',
      'bevel-dark': '#0b0508',
      bone: '#f5e9ee',
      muted: '#ae919d',
      faint: '#816571',
      desk: '#130a0f',
    },
  },
]
