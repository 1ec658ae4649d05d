/** The cards of which a profile is made. */
import { html, nothing } from 'lit-html'

export const card = (title: unknown, content: unknown, { kind = '', id = '' } = {}) =>
  html`<section class="card ${kind}" id=${id || nothing}><h3>${title}</h3>${content}</section>`

/** A line for each thing that is known; no card when nothing is. */
export function facts(title: unknown, rows: readonly unknown[], id = '') {
  const known = rows.filter((row) => row && row !== nothing)
  return known.length
    ? card(title, html`<ul class="facts">${known.map((row) => html`<li>${row}</li>`)}</ul>`, { id })
    : nothing
}

/** Those that are known, in one line. */
export const inLine = (parts: readonly (string | undefined | false)[]) => parts.filter(Boolean).join(' · ')
/** A line for what is known, with its sign before it. */
export const line = (sign: string, words: string | undefined) => words && `${sign} ${words}`
