/** Long texts in parts that a message can hold. */
const BREAKS = ['\n\n', '\n', '. ', '! ', '? ', ' ', ',']

/** Cuts after a paragraph, a line, a sentence or a word, unless that would leave a part nearly empty. */
export function splitLong(text: string, limit: number) {
  const parts: string[] = []
  let rest = text
  while (rest.length > limit) {
    const head = rest.slice(0, limit)
    const at = BREAKS.map((sign) => [head.lastIndexOf(sign), sign.length] as const).find(
      ([start]) => start > limit * 0.3,
    )
    // An emoji is two units that belong together.
    const whole = /[\uD800-\uDBFF]$/.test(head) ? limit - 1 : limit
    const end = at ? at[0] + at[1] : whole
    parts.push(rest.slice(0, end))
    rest = rest.slice(end)
  }
  return rest ? [...parts, rest] : parts
}
