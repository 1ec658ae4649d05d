/** Days and months begin at midnight UTC, wherever the world runs: every daily and monthly limit keys on these. */

/** `2026-12-22` */
export const dayKey = (at = Date.now()) => new Date(at).toISOString().slice(0, 10)

/** `2026-12` */
export const monthKey = (at = Date.now()) => new Date(at).toISOString().slice(0, 7)
