// What the network's own players say in passing.

const EVERYWHERE = [
  'Hello there.',
  'Nice weather for a block.',
  'You look like somebody I know. Or like their hat.',
  'Do not mind me, I am only walking.',
  'Have you seen a prize here?',
  'I have been lost since Tuesday. It is going well.',
  'After you.',
  'Somebody told me to turn left. I forgot where.',
  'I like your shoes.',
  'Is it always so quiet here?',
  'Hands up, if you dare.',
  'I was first here.',
]

/** By the first part of the room's name. */
const HERE: Readonly<Record<string, readonly string[]>> = {
  oasis: [
    'The fountain is warmer than it looks.',
    'Go up and look at it from above. Everybody should, once.',
    'Which of these houses is yours?',
    'The higher the house, the more goes on in it.',
    'The library is open. It is always open.',
    'I come for the palms.',
    'Meet me at the Arena, if you are not afraid.',
  ],
  halls: [
    'I have seen this picture before. It was larger.',
    'Is there a way out? I am only curious.',
    'Type another seed, and all of this was never here.',
    'The janitor knows. Ask him.',
    'I stood before that one for an hour.',
    'Somebody hung my post here. I blushed.',
  ],
  in: [
    'Each door is a smaller room with larger secrets.',
    'I opened one too many.',
    'Which door did you come from?',
    'Read the frames. Some of them are very short stories.',
  ],
  arena: [
    'Mind the ring.',
    'I warm up by standing still.',
    'The crates are mine.',
    'Good luck. Not too much of it.',
    'Last time I was second. Out of two.',
    'A knife, a pistol, a shotgun, and manners.',
  ],
  maze: [
    'Red key, red door. It took me a week.',
    'Do not drink from the green pool.',
    'I heard something behind that wall.',
    'There is a treasure near. There always is.',
  ],
}

export const smallTalk = (room: string): readonly string[] => [...EVERYWHERE, ...(HERE[room.split('-')[0] ?? ''] ?? [])]
