// Text grows with the size that people choose: what a style of the page sets in px is taken times `--text-size`.
import { readFileSync } from 'node:fs'

const SIZES = /(?<![\w-])(?:font|font-size|line-height):[^;{}]+/g

export const textSize = {
  name: 'text-size',
  setup(build) {
    build.onLoad({ filter: /[\\/]client[\\/].*\.css$/ }, ({ path }) => ({
      contents: readFileSync(path, 'utf8').replace(SIZES, (rule) =>
        rule.replace(/[\d.]+px/g, (size) => `calc(${size} * var(--text-size))`),
      ),
      loader: 'css',
    }))
  },
}
