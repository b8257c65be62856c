// What an advisor says, and how urgent it is.

export type Advisor =
  'finance' | 'utilities' | 'safety' | 'health' | 'education' | 'transport' | 'planning' | 'environment' | 'culture'

export const LEVELS = ['alarm', 'warn', 'info'] as const
type Level = (typeof LEVELS)[number]

export interface AdvisorNote {
  who: Advisor
  level: Level
  text: string
}

export type Say = (who: Advisor, level: Level, text: string) => void
