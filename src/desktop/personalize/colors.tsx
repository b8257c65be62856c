import { ACCENT_COLORS, legibleAccent } from '#ui/look/colors.ts'
import { THEMES } from '#ui/look/themes.ts'
import type { LookEdit } from './edit.ts'
import styles from './personalize.module.css'

export function Colors({ look: { theme, accent }, change }: LookEdit) {
  const isOffered = ACCENT_COLORS.some(({ hex }) => hex === accent)
  return (
    <section>
      <h2>Colors</h2>
      <div className={styles.themes}>
        {THEMES.map(({ id, name, vars }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === theme}
            style={{ background: vars.raised, color: vars.bone, borderColor: vars['line-hi'] }}
            onClick={() => change({ theme: id })}
          >
            {name}
          </button>
        ))}
      </div>
      <h3>Accent</h3>
      <div className={styles.swatches}>
        {ACCENT_COLORS.map(({ name, hex }) => (
          <button
            key={hex}
            type="button"
            title={name}
            aria-pressed={hex === accent}
            style={{ background: hex }}
            onClick={() => change({ accent: hex })}
          />
        ))}
        <label title="any color" data-pressed={!isOffered} style={isOffered ? undefined : { background: accent }}>
          <input
            type="color"
            aria-label="any color"
            value={accent}
            onChange={({ target }) => change({ accent: legibleAccent(target.value) })}
          />
        </label>
      </div>
    </section>
  )
}
