/** The service worker: shows what the world sends while the page is closed. It keeps nothing and changes no request. */
interface Notice {
  title?: string
  body?: string
  icon?: string
  badge?: string
  url?: string
  data?: { url?: string }
}

interface Worker extends EventTarget {
  skipWaiting(): Promise<void>
  registration: ServiceWorkerRegistration
  clients: {
    claim(): Promise<void>
    matchAll(options: object): Promise<{ focus?(): Promise<unknown> }[]>
    openWindow(url: string): Promise<unknown>
  }
}
type Lasting = Event & { waitUntil(work: Promise<unknown>): void }
type Pushed = Lasting & { data?: { json(): Notice } }
type Pressed = Lasting & { notification: Notification }

// The page's types know no workers.
const worker = self as unknown as Worker
const ICON = '/icon-192.png'

function read({ data }: Pushed): Notice {
  try {
    return data?.json() ?? {}
  } catch {
    return {}
  }
}

function show(event: Pushed) {
  const { title = 'Brimlake', body = '', icon = ICON, badge = ICON, url = '/', data } = read(event)
  const options = { body, icon, badge, data: { url: data?.url ?? url } }
  return worker.registration.showNotification(title, options)
}

async function bringForward({ notification }: Pressed) {
  notification.close()
  const windows = await worker.clients.matchAll({ type: 'window' })
  const open = windows.find(({ focus }) => focus)
  return open ? open.focus?.() : worker.clients.openWindow(notification.data?.url ?? '/')
}

worker.addEventListener('install', () => worker.skipWaiting())
worker.addEventListener('activate', (event) => (event as Lasting).waitUntil(worker.clients.claim()))
// Browsers offer to install only pages whose worker sees their requests.
worker.addEventListener('fetch', () => {})
worker.addEventListener('push', (event) => (event as Pushed).waitUntil(show(event as Pushed)))
worker.addEventListener('notificationclick', (event) => (event as Pressed).waitUntil(bringForward(event as Pressed)))

export {}
