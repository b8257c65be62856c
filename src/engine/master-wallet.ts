// The engine: one opened wallet file with every operation on it. See README.md for where each operation lives.
import { WhatsOnChain } from '#chain/explorer/client.ts'
import { setIndexerApiKey } from '#chain/indexer/requests.ts'
import type { KeyMaterial } from '#chain/keys/key-material.ts'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import type { WalletContents } from '#common/types/wallet-file.ts'
import { BookMethods } from './book/methods.ts'
import { ChainMethods } from './chains/methods.ts'
import { ContentsMethods } from './contents/methods.ts'
import { HistoryMethods } from './history/methods.ts'
import { engineWith } from './methods.ts'
import { PaymentMethods } from './payments/methods.ts'
import { PieceMethods } from './pieces/methods.ts'
import { PocketMethods } from './pocket/methods.ts'
import { ReadingMethods } from './reading/methods.ts'
import { SigilMethods } from './sigils/methods.ts'
import { SiteMethods } from './sites/methods.ts'
import { SourceMethods } from './sources/methods.ts'
import type { Network } from './state.ts'
import { TestNetworkMethods } from './test-network/methods.ts'
import { TwetchMethods } from './twetch/methods.ts'
import { ViewMethods } from './views/methods.ts'

// Makes the BSV library derive keys and sign with our own code: the results are the same, but come many times faster.
lendCurveToLibrary()

/** Each folder lists its operations in its own `methods.ts`. */
const Engine = engineWith(
  BookMethods,
  ChainMethods,
  ContentsMethods,
  HistoryMethods,
  PaymentMethods,
  PieceMethods,
  PocketMethods,
  ReadingMethods,
  SigilMethods,
  SiteMethods,
  SourceMethods,
  TestNetworkMethods,
  TwetchMethods,
  ViewMethods,
)

export class MasterWallet extends Engine {
  #explorer = new WhatsOnChain()

  constructor(contents: WalletContents | null, net: Network = 'main', material?: Map<string, KeyMaterial>) {
    super(contents, net, material)
    this.openExplorer()
    setIndexerApiKey(this.settings.indexerApiKey ?? '')
    this.rehydrate()
  }

  /** The client for the block explorer. Its requests never mix a wallet that is kept apart with others. */
  get woc(): WhatsOnChain {
    return this.#explorer
  }

  set woc(explorer: WhatsOnChain) {
    this.#explorer = explorer
    explorer.apart = () => this.apartKeys()
  }

  /** Starts a new explorer client, with the API key from the settings. */
  openExplorer(): void {
    const { outlines } = this.woc
    this.woc = new WhatsOnChain({ network: this.net, apiKey: this.settings.wocApiKey })
    for (const [txid, outline] of outlines) this.woc.outlines.set(txid, outline)
  }

  /** The wallet file itself, not a copy. */
  export(): WalletContents {
    return this.contents
  }
}
