/** What bots draw from when they are asked for a joke, a saying, a fact, praise or a question. */

export const JOKES = [
  'I would tell you a joke about lag, but you would get it later 🐌',
  'Why do keyboards never sleep? They have two shifts ⌨️',
  'My password is the last eight digits of pi. Good luck 🥧',
  'I told my computer I needed a break. It froze 🧊',
  'Why was the channel so cold? Somebody left a window open 🪟',
  'There are 10 kinds of people: those who read binary, and the others 💾',
  'I tried to catch some fog yesterday. Mist 🌫️',
  'Parallel lines have so much in common. Pity they never meet 📐',
] as const

/**
 * `/quote` sends a line just as it stands here, so each brings its own sparkle and, where it names
 * one, its author.
 */
export const QUOTES = [
  '✨ "Well begun is half done." — Aristotle',
  '✨ "A journey of a thousand miles begins with a single step." — Lao Tzu',
  '✨ "Fortune favours the bold." — Virgil',
  '✨ "No great thing is created suddenly." — Epictetus',
  '✨ "While we are postponing, life speeds by." — Seneca',
  '✨ "The obstacle on the path becomes the path."',
  '✨ "Nothing will come of nothing." — William Shakespeare',
  '✨ "Many hands make light work."',
] as const

/**
 * Sent unchanged by `/fact`, which is why the emoji is part of each line.
 */
export const FACTS = [
  '🧠 Honey keeps for thousands of years.',
  '🧠 An octopus has three hearts.',
  '🧠 A day on Venus is longer than its year.',
  '🧠 Bananas are berries, and strawberries are not.',
  '🧠 Sharks are older than trees.',
  '🧠 Wombats leave cubes behind.',
  '🧠 The Eiffel Tower is taller in summer.',
  '🧠 Scotland has a unicorn for its national animal.',
] as const

/**
 * These follow a name and a dash, as in "💝 Mia — your timing is impeccable ⏱️". So they start in
 * lower case, and speak to the person as "you" or leave them out.
 */
export const COMPLIMENTS = [
  'you make this place better 🌟',
  'your timing is impeccable ⏱️',
  'you explain things so that they stay explained 💡',
  'the room gets warmer when you write 🔥',
  'your taste in emoji is flawless 👌',
  'you would survive the first ten minutes of any film 🎬',
  'everyone wants you on their team 🏅',
  'you are the reason the good times have a name 🎉',
] as const

/**
 * The question is shown as written. The answer is compared with a whole message, trimmed and put
 * in lower case, so a capital letter here would make a question that nobody can win.
 */
interface Question {
  q: string
  /** In lower case. */
  a: string
}

/**
 * The type asks for at least one question, so an emptied list fails the type check instead of
 * leaving `/trivia` with nothing to ask. Answers are best kept to one short word or number, since
 * "4" wins where "four" or "it is 4" doesn't.
 */
export const TRIVIA: readonly [Question, ...Question[]] = [
  { q: 'Which planet is closest to the sun?', a: 'mercury' },
  { q: 'How many strings does a violin have?', a: '4' },
  { q: 'What is the capital of Canada?', a: 'ottawa' },
  { q: 'Which metal is liquid at room temperature?', a: 'mercury' },
  { q: 'How many players of one team stand on a football pitch?', a: '11' },
  { q: 'Which is the largest ocean?', a: 'pacific' },
  { q: 'What do bees make?', a: 'honey' },
  { q: 'How many minutes does a day have?', a: '1440' },
  { q: 'Which bird lays the largest egg?', a: 'ostrich' },
  { q: 'In which country do the pyramids of Giza stand?', a: 'egypt' },
]
