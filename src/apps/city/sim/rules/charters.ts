// The two sets of rules. A city begins under the first charter, and can take the new one later.

export const FIRST_CHARTER_RULES = 'vivevizu-1'
export const NEW_CHARTER_RULES = 'vivevizu-2'
export type Rules = typeof FIRST_CHARTER_RULES | typeof NEW_CHARTER_RULES
