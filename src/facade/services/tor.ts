// The Tor switch of the phone. Each export is a member of the `update` group, which lacks them on devices without Tor.
import { Failure } from '#common/errors.ts'
import type { TorState } from '#common/types/facade-services.ts'
import { phone } from '#phone/phone.ts'
import type { Tor } from '#phone/plugins/own.ts'

function torSwitch(): Tor {
  if (!phone.tor) throw new Failure('refused', 'Only the phone app can use Tor.')
  return phone.tor
}

export const torState = async (): Promise<TorState> => torSwitch().state()

export const torSet = async (on: boolean): Promise<TorState> => torSwitch().set(on)
