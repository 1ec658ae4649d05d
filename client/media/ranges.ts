/** Files fetched as several ranges at once: links that slow each connection down carry more that way. */
const SMALL = 4 * 2 ** 20

/** What is known of a file before it is fetched. Copies appear later, so that browsers must not answer for them. */
export async function askFor(url: string) {
  const { ok, headers } = await fetch(url, { method: 'HEAD', cache: 'no-store' })
  return {
    ok,
    size: Number(headers.get('content-length')) || 0,
    hasRanges: /bytes/i.test(headers.get('accept-ranges') ?? ''),
  }
}

/** The whole file. The browser keeps it outside the page's memory, also while it is put together. */
export async function fetchParallel(url: string, n = 4, onTick?: (done: number, size: number) => void) {
  const { size, hasRanges } = await askFor(url)
  if (size < SMALL || !hasRanges || n < 2) {
    const answer = await fetch(url)
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
    return answer.blob()
  }
  const length = Math.ceil(size / n)
  const rest = new AbortController()
  let done = 0
  const part = async (_: unknown, i: number) => {
    const range = `bytes=${i * length}-${Math.min(size, (i + 1) * length) - 1}`
    const answer = await fetch(url, { headers: { range }, signal: rest.signal })
    if (answer.status !== 206) throw new Error('range failed')
    const body = await answer.blob()
    done += body.size
    onTick?.(done, size)
    return body
  }
  try {
    return new Blob(await Promise.all(Array.from({ length: n }, part)))
  } catch (error) {
    rest.abort()
    throw error
  }
}
