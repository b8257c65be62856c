import './now-bars.module.css'

/** Bars in the ring around the player's cover. */
export const STAGE_BARS = 64

/** Three bars that dance while something plays. */
export const NowBars = ({ on, className = '' }: { on: boolean; className?: string }) => (
  <span aria-hidden="true" className={['now-bars', on && 'is-on', className].filter(Boolean).join(' ')}>
    <i />
    <i />
    <i />
  </span>
)
