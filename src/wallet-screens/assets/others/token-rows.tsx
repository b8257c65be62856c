/*
 * Draws the tools panel above the token list, then either a message for an empty list or a row for
 * each holding. Names and colours come from `wallets`, looked up by the holding's `sourceId`.
 */
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import { Empty } from '#ui/empty.tsx'
import { LongRows } from '#ui/lists/long-rows.tsx'
import { Row } from '#ui/lists/row.tsx'
import { TokenToolsPanel } from '../../tokens/tools/token-tools-panel.tsx'
import type { WalletLook } from '../wallets.ts'
import { WalletMark } from './wallet-mark.tsx'

/**
 * Holdings are not merged: a token held at two addresses of one wallet gives two rows, so the key
 * needs `address` besides `id` and `sourceId`.
 */
export const TokenRows = ({ tokens, wallets }: { tokens: readonly TokenHolding[]; wallets: WalletLook }) => (
  <>
    <TokenToolsPanel tokens={tokens} />
    {tokens.length === 0 ? (
      <Empty title="No tokens found" text="BSV-20 and BSV-21 balances appear here." />
    ) : (
      <LongRows label="Tokens" items={tokens}>
        {({ id, protocol, symbol, amount, decimals, sourceId, address }) => (
          <Row
            key={`${id}|${sourceId}|${address}`}
            picture={<WalletMark colour={wallets.colourOf(sourceId)} />}
            title={symbol}
            line={`${protocol.toUpperCase()} · ${wallets.nameOf(sourceId)}`}
            side={formatTokenAmount(amount, decimals)}
          />
        )}
      </LongRows>
    )}
  </>
)
