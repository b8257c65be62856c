// What our partner Zorta offers: the coins it takes now, and the pools of coins that were launched in Quenrix.
import { pick } from '#common/json.ts'
import { type ZortaAsset, zortaRequest } from './zorta.ts'

type PayIn = Exclude<ZortaAsset, 'BSV'>

const TAKEN: readonly unknown[] = ['SOL', 'HYPE', 'BELLS'] satisfies PayIn[]

/** The smallest order in satoshis, if the partner has not named another. */
export const LEAST_SATS = 10_000

export interface PayAssets {
  assets: PayIn[]
  /** The smallest order, in satoshis. */
  minSat: number
}

export async function zortaPayAssets(): Promise<PayAssets> {
  const { j } = await zortaRequest('/pay/assets')
  const payIn = pick(j, 'pay_in')
  const assets = (Array.isArray(payIn) ? payIn : [])
    .filter((entry) => pick(entry, 'available') === true)
    .map((entry) => pick(entry, 'asset'))
    .filter((asset): asset is PayIn => TAKEN.includes(asset))
  const least = pick(j, 'limits', 'min_sat')
  const isNamed = typeof least === 'number' && least > 0 && Number.isFinite(least)
  return { assets, minSat: isNamed ? Math.ceil(least) : LEAST_SATS }
}

export interface LaunchPool {
  /** Token id. */
  token: string
  symbol: string
  icon: string | null
}

export async function zortaLaunchPools(): Promise<LaunchPool[]> {
  const { j } = await zortaRequest('/launch/pools')
  const pools = pick(j, 'pools')
  return (Array.isArray(pools) ? pools : []).flatMap((pool) => {
    const token = pick(pool, 'token')
    const symbol = pick(pool, 'symbol')
    const icon = pick(pool, 'icon')
    if (pick(pool, 'source') !== 'quenrix' || pick(pool, 'status') !== 'live') return []
    if (typeof token !== 'string' || !/^[0-9a-f]{64}_\d+$/.test(token)) return []
    if (typeof symbol !== 'string' || !/^[a-z0-9]{1,12}$/i.test(symbol)) return []
    return [{ token, symbol, icon: typeof icon === 'string' && /^https:\/\//i.test(icon) ? icon : null }]
  })
}
