import { expect, test } from 'vitest'
import { messageOf, plainErrorText } from './errors.ts'
import { jsonOf } from './json.ts'

test.each(['<html>\n<head><title>502 Bad Gateway</title></head>', 'oops', ''])(
  'an answer that is not JSON (%j) becomes a plain sentence, and the text after it stays',
  async (answer) => {
    const said = await jsonOf(new Response(answer)).catch(messageOf)
    expect(plainErrorText(`${said} The coin is made.`)).toBe(
      'The network gave an answer that makes no sense. Try again later. The coin is made.',
    )
  },
)

test.each(["Unrecognized token '<'", 'Unexpected identifier "Bad"', 'Unexpected EOF', 'Unable to parse JSON string'])(
  'such an answer is called the same on an iPhone (%s)',
  (why) =>
    expect(plainErrorText(`JSON Parse error: ${why} The coin is made.`)).toBe(
      'The network gave an answer that makes no sense. Try again later. The coin is made.',
    ),
)
