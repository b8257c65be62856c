import { expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { DOMAIN, encodeTypedValue, hashStruct } from './typed-data.ts'

test('records hash as in the example of EIP-712', () => {
  const person = {
    name: 'Person',
    fields: [
      { name: 'name', type: 'string' },
      { name: 'wallet', type: 'address' },
    ],
  }
  expect(toHex(hashStruct(person, { name: 'Cow', wallet: '0xCD2a3d9F938E13CD947Ec05AbC7FE734Df8DD826' }))).toBe(
    'fc71e5fa27ff56c350aa531bc129ebdf613b772b6604664f5d8dbe21b85eb0c8',
  )
  expect(
    toHex(
      hashStruct(DOMAIN, {
        name: 'Ether Mail',
        version: '1',
        chainId: 1,
        verifyingContract: '0xCcCCccccCCCCcCCCCCCcCcCccCcCCCcCcccccccC',
      }),
    ),
  ).toBe('f2cee375fa42b42143804025fc449deafd50cc031ca257e0b194a650a912090f')
})

test.each([
  ['uint64', '1.5', 'That is not a whole number.'],
  ['uint64', -1, 'That number does not fit in a word.'],
  ['uint256', 2n ** 256n, 'That number does not fit in a word.'],
  ['address', '0x12', 'That is not a 0x address.'],
])('%s: %s is refused', (type, value, message) => expect(() => encodeTypedValue(type, value)).toThrow(message))
