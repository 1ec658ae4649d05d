/** Faces typed in signs, and the emoji that mean the same. */
const EMOTICONS: Readonly<Record<string, string>> = {
  ":'D": '😅',
  'O:-)': '😇',
  'O:)': '😇',
  ':-)': '🙂',
  ':)': '🙂',
  ':-(': '🙁',
  ':(': '🙁',
  ':-D': '😃',
  ':D': '😃',
  ':-P': '😛',
  ':P': '😛',
  ':p': '😛',
  ';-)': '😉',
  ';)': '😉',
  ':-o': '😮',
  ':o': '😮',
  ':O': '😮',
  ':-/': '😕',
  ':/': '😕',
  ':-|': '😐',
  ':|': '😐',
  ":'(": '😢',
  ':-@': '😠',
  ':@': '😠',
  ':-*': '😘',
  ':*': '😘',
  XD: '😆',
  xD: '😆',
  'B-)': '😎',
  'B)': '😎',
  ':-$': '😳',
  ':$': '😳',
  ':-X': '🤐',
  ':X': '🤐',
  '</3': '💔',
  '<3': '❤️',
}

const escaped = Object.keys(EMOTICONS).map((typed) => typed.replace(/[$()*|/]/g, '\\$&'))
/** They stand by themselves, or before a sign that ends a phrase. */
const FACE = new RegExp(`(?<=^|[\\s([{])(?:${escaped.join('|')})(?=$|[\\s.,!?;…:)\\]}])`, 'g')

export const withFaces = (text: string) => text.replace(FACE, (typed) => EMOTICONS[typed] ?? typed)
