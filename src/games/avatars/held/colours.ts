// The colours of the materials that weapons are made of.
export const GUNMETAL = '#2a2b30'
export const STEEL = '#9aa0a8'
export const BLADE = '#dfe3e8'
export const WOOD = '#7a4a2a'
export const DARK_WOOD = '#4a2c18'
export const BLACK = '#1c1c20'
export const BRASS = '#c9a54a'
export const RED = '#c8202a'
