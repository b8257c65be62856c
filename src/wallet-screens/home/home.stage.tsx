// The list of what a wallet holds: first with everything read, then while most of it is still being read.
import { HomeTokenList } from './home-token-list.tsx'

const noop = () => {}
const token = (id: string, sym: string, confirmed: string, valueSats: number | null) => ({
  id,
  protocol: 'bsv-21' as const,
  sym,
  dec: 2,
  confirmed,
  pending: '0',
  valueSats,
})

export const HomeTokens = () => (
  <main style={{ padding: 'var(--space-4)' }}>
    <h1>Your wallet</h1>
    <HomeTokenList
      total={261_500_001}
      rate={2_217_294}
      mnee={{ dollars: 12.5 }}
      rows={[
        token('a', 'LEAF', '1234500', 5000),
        { ...token('b', 'MOON', '100', null), from: 1_790_000_000_000 },
        token('c', 'GOLD', '99', 20_000_000),
      ]}
      onOpen={noop}
      onManage={noop}
    />
    <HomeTokenList total={0} rate={0} mnee={null} rows={null} onOpen={noop} onManage={noop} />
  </main>
)
