/** The emoji that are offered, by what they are about, and the words that find them. */
interface EmojiCategory {
  name: string
  /** Words that a search matches beside the name. */
  keys: string
  list: readonly string[]
}

/**
 * The list is cut at single spaces, so signs made of several code points stay whole. Two spaces in
 * a row would add an empty entry.
 */
const of = (name: string, keys: string, list: string): EmojiCategory => ({ name, keys, list: list.split(' ') })

/**
 * U+1F1E6 is the regional sign for A, and i = 25 gives U+1F1FF for Z. The spaces let `of` cut them
 * apart; two of these signs side by side can show as a flag.
 */
const letters = Array.from({ length: 26 }, (_, i) => String.fromCodePoint(0x1f1e6 + i)).join(' ')
/**
 * A keycap is the plain sign, then U+FE0F, then the enclosing U+20E3, in that order.
 */
const keycaps = [...'0123456789*#'].map((sign) => `${sign}\u{fe0f}\u{20e3}`).join(' ')

/**
 * An emoji may stand in several categories, as 🏆 does in Sport and Fun, so it can't serve as a
 * unique key. Kaomoji are plain text and must hold no space, or `of` would break them in two.
 */
export const EMOJI_CATS: readonly EmojiCategory[] = [
  of('Smileys', 'smile happy laugh love sad angry face', '😀 😁 😂 🤣 😊 😍 😎 🥳 😭 😡 😱 🤔 🫡 ❤️ 💔 💯'),
  of('Gestures', 'thumb hand clap pray yes no ok', '👍 👎 👏 🙏 💪 👋 🤝 ✌️ 👊 🫶'),
  of('Love', 'love heart kiss hug valentine', '💘 💝 💖 💗 💓 💞 ❣️ 💌 😘 🥰 😻'),
  of('Faces', 'cry cute hot cold cowboy sick sleep face', '🥺 🥰 🤤 🤯 🥶 🥵 🤠 🥸 😴 🤢 🤧 😷'),
  of('Fantasy', 'dragon magic wizard elf fairy sword shield star', '🐉 🐲 🔮 🧙 🧝 🧚 ⚔️ 🛡️ 🌟 💫 🦄 🔥'),
  of('Meme', 'skull clown ghost monkey poop alien pumpkin meme', '💀 🤡 👻 🙈 🙉 🙊 💩 👽 🎃 🤖'),
  of('Animals', 'cat dog bunny panda fox frog lion monkey bear', '🐱 🐶 🦊 🐼 🐸 🦁 🐵 🐰 🐨 🐯 🦋 🐙 🦖 🐳 🍄'),
  of('Sport', 'soccer ball game sport win', '⚽ 🏀 🎾 🏈 ⚾ 🎱 🏓 🥊 ⛳ 🎣 🏆 🥇'),
  of('Tech', 'computer phone robot camera music rocket', '💻 📱 ⌨️ 🖥️ 🎧 📷 🎥 🔋 💾 🛰️ 🚀 🔑'),
  of('Fun', 'fire party celebrate game win star gem', '🔥 🎉 ✨ ⚡ 🎮 🎲 🎯 🏆 🥇 💎'),
  of('Nature', 'dog moon rainbow flower leaf', '🌸 🌙 ⭐ ☀️ 🌈 🌵 🌊'),
  of('Food', 'pizza burger food drink coffee beer', '🍕 🍔 🍩 🍎 ☕ 🍺 🍷 🧋 🍿 🍫'),
  of('Objects', 'music horn mic clock pin trumpet', '📯 🎤 ⏰ 💡 📌'),
  of(
    'Symbols',
    'check cross question arrow music',
    `✅ ❌ ❓ ❗ 💤 🎵 ➡️ 🆔 ™️ ©️ ®️ ⬆️ ⬇️ ⬅️ ↔️ ↕️ ▪️ ▫️ ◾ ◽ 🆚 🆙 🆒 🆓 🆕 ${keycaps}`,
  ),
  of('Letters', 'letter alphabet regional spell name', `🔤 🔡 🅰️ 🅱️ 🅾️ 🅿️ ${letters}`),
  of(
    'Faces+',
    'smirk melt salute face hot heart cat scream panic',
    '😏 🫠 🫡 🥲 🥹 ❤️‍🔥 🙀 😾 🙈 🙉 🙊 🤗 🤭 🫣 😮‍💨 🥸',
  ),
  of(
    'Kaomoji',
    'anime cute text shrug cry happy',
    '(≧◡≦) (¬‿¬) (^_^) (T_T) (x_x) (•‿•) (◕‿◕) (｡♥‿♥｡) (ง•̀_•́)ง ¯\\_(ツ)_/¯ (╯°□°)╯ (ノ◕ヮ◕)ノ (っ˘ω˘ς) (⌐■_■) (ಥ﹏ಥ) (・_・;) ʕ•ᴥ•ʔ (づ｡◕‿‿◕｡)づ',
  ),
]
