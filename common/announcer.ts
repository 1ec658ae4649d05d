/** Announcements: how a lower floor sets something off above it without knowing who listens. */

/**
 * Each event's payload is declared beside whoever announces it, by declaration merging into `Events`.
 * Listeners run at once, in the order they came; one that fails is handed to `failed` and stops nobody.
 */
export function announcer<Events>(failed: (event: string, error: unknown) => void) {
  const listeners = new Map<keyof Events, ((detail: never) => void)[]>()
  return {
    when<Name extends keyof Events>(event: Name, listener: (detail: Events[Name]) => void) {
      listeners.set(event, [...(listeners.get(event) ?? []), listener])
    },
    announce<Name extends keyof Events>(event: Name, detail: Events[Name]) {
      for (const listener of listeners.get(event) ?? []) {
        try {
          ;(listener as (detail: Events[Name]) => void)(detail)
        } catch (error) {
          failed(String(event), error)
        }
      }
    },
  }
}
