// Two people who answer in the chat, which would be a monologue on a single machine. They answer in the general room,
// in private, and in the groups that they are in, where they seal with the key that they were given.
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromBase64, fromHex, utf8 } from '#common/bytes.ts'
import { later, unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { newId } from '#common/random.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { openUnder, sealUnder } from '#people/chat/sealed/boxes.ts'
import { type AccountSigner, accountSigner } from '#people/web-account/account-signer.ts'
import { storeMessage } from '../services/reader/chat/messages.ts'
import { EVERYBODY, isMember, peopleOf, placeOf } from '../services/reader/chat/rooms.ts'
import type { World } from '../world.ts'

const PEOPLE = [
  {
    name: 'Mira',
    number: 1207,
    first: 'The Maze ate my whole evening again. Who else is up?',
    lines: ['Good to hear.', 'I was just thinking that.', 'Tell me more?'],
  },
  {
    name: 'Theo',
    number: 1530,
    first: 'Me. I left it at the second torch and went skiing instead.',
    lines: ['Ha, same here.', 'Which one do you mean?', 'Count me in.'],
  },
] as const
const ANSWER_MS = 2_000

const keyOf = (name: string): AccountSigner => accountSigner(sha256(utf8(`somebody called ${name}`)))

/** How this person seals and opens the messages of a room; null if they were given no key for it. */
async function sealOf({ reader: { chat } }: World, own: AccountSigner, { room, pub }: ChatMessage) {
  if (peopleOf(room).length > 0 && pub)
    return {
      seal: (text: string) => own.dmLock(text, pub, room),
      open: (text: string) => own.dmUnlock(text, pub, room),
    }
  const envelope = chat.envelopes.findLast((one) => one.room === room && one.to === own.address)
  if (!envelope) return null
  const { epoch, box, from_pub } = envelope
  const key = fromBase64(await own.dmUnlock(box, from_pub, `${room}#${epoch}`))
  return {
    seal: async (text: string) => `g1.${epoch}.${await sealUnder(key, text)}`,
    open: (text: string) => openUnder(key, text.split('.')[2] ?? '', text.split('.')[3] ?? ''),
  }
}

/** Lets them talk. They wait `answerMs` before each answer. */
export async function enlivenChat(world: World, answerMs = ANSWER_MS): Promise<void> {
  const { chat, keys } = world.reader
  const addresses = new Set(PEOPLE.map(({ name }) => keyOf(name).address))

  const say = (own: AccountSigner, room: string, body: string, enc = '') =>
    storeMessage(world, room, {
      caller: own.address,
      pub: own.pub,
      body: {},
      record: { body, enc, sig: newId() },
    })

  for (const { name, number, first, lines } of PEOPLE) {
    const own = keyOf(name)
    keys.set(own.address, own.pub)
    world.numbers.set(own.address, [number])
    const profile = await own.signRecord({ p: 'morvik-profile', name, t: unixNow() })
    world.main.pay([{ script: fromHex(recordScript(profile.p, profile)), satoshis: 0 }])
    say(own, EVERYBODY, first)

    const answer = async (message: ChatMessage) => {
      const line = lines[message.id % lines.length] ?? ''
      const sealing = message.enc ? await sealOf(world, own, message) : null
      if (!message.enc) return void say(own, message.room, line)
      if (!sealing) return
      const said = await sealing.open(message.body)
      say(own, message.room, await sealing.seal(`“${said.slice(0, 100)}” ${line}`), '1')
    }
    chat.lines.set((_, event) => {
      const { msg } = event as { msg: ChatMessage }
      const isOld = unixNow() - msg.ts > 60 || msg.hidden || msg.reactions
      if (isOld || msg.anon || addresses.has(msg.from ?? '')) return
      // In the general room, only one of the two answers.
      const isMine = PEOPLE[msg.id % PEOPLE.length]?.name === name
      const server = placeOf(chat, msg.room)?.server
      if (msg.room === EVERYBODY ? !isMine : server && !isMember(server, own.address)) return
      later(answerMs, () => void answer(msg).catch(console.error))
    }, own.address)
  }
}
