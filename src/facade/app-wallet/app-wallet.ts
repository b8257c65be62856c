// The wallet that the app offers to others. When web pages call its methods, the user decides what they may do. The
// app's own payment clients use it without questions.
import type { WalletInterface } from '@bsv/sdk'
import type { AppWalletStorage } from '#common/types/app-wallet.ts'
import { createAction, OWN, ownCreateAction } from './actions/create.ts'
import { internalizeAction, ownInternalizeAction } from './actions/internalize.ts'
import { listActions } from './actions/list.ts'
import { abortAction, ownSignAction, signAction } from './actions/sign.ts'
import { evmAddress, solanaAddress } from './keys/address-proof.ts'
import { acquireCertificate, listCertificates, proveCertificate, relinquishCertificate } from './keys/certificates.ts'
import { getHeaderForHeight, getHeight } from './keys/looks.ts'
import {
  createHmac,
  createSignature,
  decrypt,
  encrypt,
  getPublicKey,
  revealCounterpartyKeyLinkage,
  revealSpecificKeyLinkage,
  verifyHmac,
  verifySignature,
} from './keys/own-keys.ts'
import { type AppMethod, VERSION } from './methods.ts'
import { listOutputs, relinquishOutput } from './outputs/list-outputs.ts'
import type { PageArgs } from './page-args.ts'
import { notingServers } from './permissions/protected-keys.ts'
import { whileThere } from './permissions/while-there.ts'
import { AppWalletState } from './state.ts'
import { getTwetchLink, noteTwetchLink } from './twetch/links.ts'
import { getTwetchUserId, resyncTwetch, signTwetchRequest } from './twetch/signing.ts'

type PageMethod = (app: AppWalletState, args: PageArgs, originator: string) => Promise<unknown>

const nobodyFound: PageMethod = async () => ({ totalCertificates: 0, certificates: [] })
const authenticated: PageMethod = async () => ({ authenticated: true })

const PAGE_METHODS: Readonly<Record<AppMethod, PageMethod>> = {
  createAction,
  signAction,
  abortAction,
  listActions,
  internalizeAction,
  listOutputs,
  relinquishOutput,
  getPublicKey,
  revealCounterpartyKeyLinkage,
  revealSpecificKeyLinkage,
  encrypt,
  decrypt,
  createHmac,
  verifyHmac,
  createSignature,
  verifySignature,
  acquireCertificate,
  listCertificates,
  proveCertificate,
  relinquishCertificate,
  discoverByIdentityKey: nobodyFound,
  discoverByAttributes: nobodyFound,
  isAuthenticated: authenticated,
  waitForAuthentication: authenticated,
  getHeight,
  getHeaderForHeight,
  getNetwork: async () => ({ network: 'mainnet' }),
  getVersion: async () => ({ version: VERSION }),
  signTwetchRequest,
  getTwetchUserId,
  resyncTwetch,
  getTwetchLink,
  evmAddress,
  solanaAddress,
}

export class QuenrixBRC100Wallet extends AppWalletState {
  /** Carries out a page's call; the originator is the page's host. */
  call(method: AppMethod, args: PageArgs, originator: string, isThere = () => true): Promise<unknown> {
    return PAGE_METHODS[method](whileThere(this, isThere), args, originator)
  }

  /** What pages and apps have done and stored. It is a part of the wallet file. */
  export(): AppWalletStorage {
    return this.storage
  }

  noteTwetchLink(link: unknown): Promise<void> {
    return noteTwetchLink(this, link)
  }

  /** The wallet for the app's own payment clients. It sends and receives payments without asking. */
  ownPeerWallet(): WalletInterface {
    const { proto } = this
    const own = (work: (app: AppWalletState, args: PageArgs) => Promise<unknown>) => (args: object) =>
      work(this, args as PageArgs)
    const wallet = {
      getPublicKey: proto.getPublicKey.bind(proto),
      createSignature: proto.createSignature.bind(proto),
      verifySignature: proto.verifySignature.bind(proto),
      encrypt: proto.encrypt.bind(proto),
      decrypt: proto.decrypt.bind(proto),
      createHmac: proto.createHmac.bind(proto),
      verifyHmac: proto.verifyHmac.bind(proto),
      createAction: own(ownCreateAction),
      signAction: own(ownSignAction),
      internalizeAction: own(ownInternalizeAction),
      abortAction: own((app, args) => abortAction(app, args, OWN)),
      isAuthenticated: async () => ({ authenticated: true }),
      getNetwork: async () => ({ network: 'mainnet' }),
    }
    // Payment clients call no other members, unless a server asks for certificates.
    return notingServers(wallet) as unknown as WalletInterface
  }
}
