// Which rules a city lives under. A city may change them once, to the new charter.

export const FIRST_CHARTER_RULES = 'vivevizu-1'
export const NEW_CHARTER_RULES = 'vivevizu-2'
export type Rules = typeof FIRST_CHARTER_RULES | typeof NEW_CHARTER_RULES
