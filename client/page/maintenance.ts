/** The strip across the top that shows when no world answers. */
import { html } from 'lit-html'
import { announce } from './announce.ts'
import { icon } from './icons.ts'
import { toast } from './notices.ts'
import { repaint, view } from './views.ts'

declare module './announce.ts' {
  interface PageEvents {
    /** Someone asks to look for a world that answers. */
    worldWanted: Record<string, never>
  }
}

let shown = false

export function setMaintenance(on: boolean) {
  if (shown === on) return
  shown = on
  repaint()
}

function retry() {
  toast('Retrying connection…')
  announce('worldWanted', {})
}

/** It may as well be this device's own line. */
const words = () =>
  navigator.onLine
    ? 'Server is under maintenance — tap here to retry another server. (Connection 0%)'
    : 'You are offline — what you write is sent when the connection is back.'

view('#bm-maint', () =>
  shown
    ? html`<button type="button" @click=${retry}>
        ${icon('offline')}<span>${words()}</span>
      </button>`
    : '',
)
