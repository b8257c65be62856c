// The smaller groups of window.quenrix. The names are there at once. The module behind a group loads at the first call,
// if `loadAhead` has not loaded it by then.
import type { Quenrix } from '#common/types/facade.ts'
import type { AppGroup, UpdateGroup } from '#common/types/facade-services.ts'
import { phone } from '#phone/phone.ts'
import { onCall } from '../app-wallet/call-listeners.ts'
import { joinPaymentsBehindLock, tellPayments, typedWish } from '../joined-payments.ts'
import { lazily } from '../lazily.ts'
import { reported } from '../reporting.ts'
import { session } from '../session.ts'

const app = (): AppGroup => ({
  ...lazily(['openExternal', 'share', 'version', 'saveFile', 'installUpdate'], () => import('./app.ts')),
  ...lazily(['notifyNative', 'notifyNativeAllowed'], () => import('./notifications.ts')),
})

const torSwitch = (): Partial<UpdateGroup> => ({
  ...lazily(['torState', 'torSet'], () => import('./tor.ts')),
  onTor: (listener) => phone.tor?.listen(listener) ?? (() => {}),
})

const update = (): Partial<UpdateGroup> => ({
  // On a phone without Tor, these members are missing, and screens leave out the switch.
  ...(phone.tor && torSwitch()),
  check: async () => ({ available: false }),
  install: async () => false,
  on: () => () => {},
})

const paying = <Group extends object>(
  group: Group,
  members: readonly (keyof Group & string)[],
  meaningOf?: (wish: unknown[]) => unknown,
): Group => joinPaymentsBehindLock(tellPayments(group, members), members, meaningOf)

/**
 * Returns the parts of a send on another chain by which a second press is recognised. If the amount is "all", the
 * wallet in front is one of them.
 */
const chainWish = (wish: unknown[]): unknown => [
  wish,
  /^\s*all\s*$/i.test(String(wish[2])) && session.engine?.identitySource()?.id,
]

export const serviceGroups = () =>
  ({
    brc100: {
      ...lazily(['status', 'revoke', 'revokeApp', 'trustApp'], () => import('../app-wallet/group.ts')),
      onCall,
    },
    assets: lazily(['resolveImage', 'checkModel', 'modelData', 'imageData'], () => import('./assets.ts')),
    browser: { preloadPath: async () => '' },
    mail: lazily(['send', 'list', 'ack'], () => import('./mail.ts')),
    pay: reported(
      'pay',
      paying(
        paying(
          lazily(['send', 'waiting', 'accept', 'decline'], () => import('./pay.ts')),
          ['accept', 'decline'],
        ),
        ['send'],
        typedWish,
      ),
    ),
    paymail: paying(
      lazily(['take', 'mine', 'send'], () => import('./paymail.ts')),
      ['send'],
      typedWish,
    ),
    mnee: paying(
      lazily(['send'], () => import('./mnee.ts')),
      ['send'],
    ),
    chains: paying(
      lazily(['accounts', 'balances', 'preview', 'send'], () => import('./chains.ts')),
      ['send'],
      chainWish,
    ),
    app: app(),
    update: update() as UpdateGroup,
  }) satisfies Partial<Quenrix>
