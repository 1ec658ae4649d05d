/** The sign of the zodiac for a birthday. */

/** By month: the day on which the next sign begins. */
const BEGINS = [20, 19, 21, 20, 21, 21, 23, 23, 23, 23, 22, 22]
/** The signs stand in a row from here, the ram first. The year begins in the tenth. */
const RAM = 0x2648

/** `MM-DD` gives a sign; anything else none. */
export function zodiacOf(birthday: string) {
  const [, month = 0, day = 0] = /^(\d\d?)-(\d\d?)$/.exec(birthday)?.map(Number) ?? []
  const begins = BEGINS[month - 1]
  if (!begins || day > 31) return ''
  return String.fromCodePoint(RAM + ((8 + month + (day < begins ? 0 : 1)) % 12))
}
