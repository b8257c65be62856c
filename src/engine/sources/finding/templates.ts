import { customTemplate, PATH_TEMPLATES, type PathTemplate } from '#chain/keys/templates.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/** Every place where keys may lie: the catalogue, then the user's own paths. */
export const everyTemplate = ({ settings }: MasterWallet): PathTemplate[] => [
  ...PATH_TEMPLATES,
  ...settings.customTemplates.map(({ pattern, label }) => customTemplate(pattern, label)),
]
