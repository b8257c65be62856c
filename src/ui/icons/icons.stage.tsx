// Shows the apps' drawings, the player's icons, and the apps' home pages (?id=market).
import { AppFrame } from '../frame/app-frame.tsx'
import { APP_ICONS } from './app-drawings.ts'
import { AppIcon } from './app-icon.tsx'
import AppPage from './app-page.tsx'
import * as controls from './control-icons.tsx'
import { NowBars } from './now-bars.tsx'

const row = { display: 'flex', flexWrap: 'wrap', gap: 16, padding: 16 } as const
const tile = { display: 'grid', justifyItems: 'center', gap: 6, width: 108, fontSize: 12 } as const

/**
 * Each export of control-icons is drawn as a component, so anything else exported there would
 * break this page. All get a level, though only VolumeIcon reads it. Among the apps, an id without
 * a drawing shows its first letter, or a question mark if it is empty.
 */
export const AppIcons = () => (
  <main style={{ background: 'var(--icon-bg)' }}>
    <h1>Icons</h1>
    <div style={row}>
      {[...Object.keys(APP_ICONS), 'terminal', ''].map((id) => (
        <div key={id} style={tile}>
          <span>
            <AppIcon id={id} size={64} /> <AppIcon id={id} size={24} />
          </span>
          {id || '(none)'}
        </div>
      ))}
    </div>
    <div style={row}>
      {Object.entries(controls).map(([name, Sign]) => (
        <div key={name} style={tile}>
          <Sign size={40} level={2} />
          {name}
        </div>
      ))}
      <NowBars on />
      <NowBars on={false} />
    </div>
  </main>
)

/**
 * Without ?id= in the address, the id is empty and AppPage shows its notice that there is no such
 * page.
 */
export const AppHomePage = () => (
  <AppFrame>
    <AppPage id={new URLSearchParams(location.search).get('id') ?? ''} />
  </AppFrame>
)
