/** Pictures on request: free ones, which the page has made itself, and paintings that are paid for and kept. */
import { createHash, randomInt } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { aiImgSpecOf } from '../../common/capacities.ts'
import type { User } from '../../common/records/user.ts'
import { fetchPublic } from '../core/fetch-public.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { fields, raw, text } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'
import { balanceOf } from '../people/purse.ts'
import { withWalletLock } from '../wallet/lock.ts'
import { questTick } from '../wallet/quests.ts'
import { canAfford, chargeDiamonds } from '../wallet/spending.ts'
import { inPath, throttle } from './assistant.ts'
import { fetchJSON } from './gifs.ts'
import { discard, fileOf, hashFile } from './media/files.ts'

/**
 * Holds back the free pictures only; paintings have their own pause through waiting and REST.
 */
const aiImgThrottle = throttle(10_000, 'rendering - wait a moment')

/** Where a page finds the picture that a free service draws for it. */
export function pictureFor({ settings }: World, owner: User, prompt: string, edge = aiImgSpecOf(owner).size) {
  // The seed is part of the address and is also returned beside it, so a caller need not take the
  // address apart. Nothing is fetched here.
  const seed = String(randomInt(1_000_000))
  const query = new URLSearchParams({
    ...{ width: String(edge), height: String(edge), model: settings.imageModel },
    ...(aiImgSpecOf(owner).enhance && { enhance: 'true' }),
    ...{ nologo: 'true', seed },
  })
  return { url: `${settings.imageService}/prompt/${inPath(prompt)}?${query}`, seed }
}

/**
 * The price of each tier, the size asked of the free service, and the words that paint sets before
 * the prompt. The sizes are texts because they go straight into a query.
 */
const TIERS = {
  hd: {
    cost: 10,
    edge: '1920',
    style: 'Ultra-detailed 8k masterpiece, intricate, sharp focus, vibrant professional digital artwork: ',
  },
  std: { cost: 5, edge: '1024', style: 'High-quality digital artwork, detailed, vibrant, masterpiece: ' },
} as const
type Tier = keyof typeof TIERS

/**
 * Both painters hand over this same shape, so keep and sell work alike whichever of them
 * delivered.
 */
interface Painting {
  bytes: Buffer
  extension: 'jpg' | 'png'
  /** Who painted it. */
  src: string
}

/**
 * Milliseconds counted from lastAiArt, which sell sets. A painting that failed starts no pause.
 */
const REST = 15_000
const MOST = 40_000_000
/** Smaller than this is the notice of a failure. */
const LEAST = 10_000

/**
 * A failed request, a refusal or an answer without a picture gives undefined, so that paint can go
 * on to the next key or model.
 */
async function askGemini(world: World, model: string, key: string, prompt: string): Promise<Painting | undefined> {
  const request = {
    method: 'POST' as const,
    headers: { 'content-type': 'application/json', 'x-goog-api-key': key },
    body: JSON.stringify({
      contents: [{ parts: [{ text: prompt }] }],
      generationConfig: { responseModalities: ['TEXT', 'IMAGE'] },
    }),
    most: MOST,
  }
  const where = `${world.settings.geminiService}/v1beta/models/${encodeURIComponent(model)}:generateContent`
  const answer = await fetchJSON(world, where, request, 90_000).catch(() => undefined)
  const [candidate] = answer?.ok && Array.isArray(answer.json.candidates) ? answer.json.candidates : []
  const { parts } = fields(fields(candidate).content)
  const images = (Array.isArray(parts) ? parts : []).map((part) => fields(fields(part).inlineData))
  // Text is asked for along with the image, so parts without data may come first and are passed
  // over.
  const image = images.find(({ data }) => raw(data))
  const bytes = Buffer.from(raw(image?.data), 'base64')
  if (!bytes.length) return undefined
  return { bytes, extension: /jpe?g/i.test(raw(image?.mimeType)) ? 'jpg' : 'png', src: `gemini:${model}` }
}

async function askFree(world: World, { edge }: (typeof TIERS)[Tier], prompt: string): Promise<Painting | undefined> {
  const query = new URLSearchParams({ width: edge, height: edge, seed: String(randomInt(1_000_000)), nologo: 'true' })
  const where = `${world.settings.imageService}/prompt/${inPath(prompt)}?${query}`
  const answer = await fetchPublic(world, where, { ms: 110_000, most: MOST }).catch(() => undefined)
  const type = answer?.headers.get('content-type') ?? ''
  // The service can answer with something other than a picture, and that must not be stored and
  // sold as one.
  if (!answer?.ok || !type.startsWith('image')) return undefined
  const bytes = Buffer.from(await answer.arrayBuffer())
  // Exactly 10,000 bytes is still too small; one byte more is kept.
  if (bytes.length <= LEAST) return undefined
  return { bytes, extension: type.includes('png') ? 'png' : 'jpg', src: 'pollinations' }
}

/** The first painter that delivers. */
async function paint(world: World, tier: (typeof TIERS)[Tier], prompt: string) {
  const { geminiImageModels, geminiKeys } = world.settings
  // Each model is tried with all keys before the next model, one request at a time: two models and
  // three keys make up to six. Without models or keys the free service is asked at once.
  for (const model of geminiImageModels) {
    for (const key of geminiKeys) {
      const painting = await askGemini(world, model, key, tier.style + prompt)
      if (painting) return painting
    }
  }
  return askFree(world, tier, prompt)
}

/**
 * Writes the picture and its hash, and returns the address under which it is kept. The time and a
 * random number in the name keep paintings apart.
 */
async function keep(world: World, { bytes, extension }: Painting) {
  const url = `/uploads/ai-${Date.now()}-${randomInt(1_000_001)}.${extension}`
  try {
    await mkdir(dirname(hashFile(world, url)), { recursive: true })
    // The hash goes first, so a picture that can be found has its hash already.
    await writeFile(hashFile(world, url), createHash('sha256').update(bytes).digest('hex'))
    await writeFile(fileOf(world, url), bytes)
    return url
  } catch (error) {
    world.srvErr('artwork', error)
    // Either write may have failed, so what is there already is cleared away before the refusal.
    await discard(world, url)
    // This throws, so sell ends before its charge.
    return refuse(500, 'could not save artwork (refunded)')
  }
}

const tooPoor = (cost: number) => refuse(402, `Need ${cost}💎 for AI art — chat or claim your daily!`)

/** Nothing is paid before the picture lies among the uploads. */
async function sell(world: World, userId: string, painting: Painting, tier: Tier) {
  const { cost } = TIERS[tier]
  const url = await keep(world, painting)
  // Painting can take minutes. The account is looked up again because it may be gone by now, or
  // its purse spent.
  const buyer = userById(world, userId)
  if (!buyer || !canAfford(world, buyer, cost)) {
    await discard(world, url)
    return buyer ? tooPoor(cost) : refuse(401, 'account gone — log in again')
  }
  // The pause starts with the sale, not with the request.
  buyer.lastAiArt = Date.now()
  chargeDiamonds(world, buyer, cost, `ai-art:${tier}`)
  questTick(world, userId, 'ai')
  return { ok: true, url, balance: balanceOf(world, buyer), src: painting.src }
}

/** Who waits for a painting. Their purse stays free meanwhile. */
const waiting = memory(() => new Set<string>())

/**
 * One route hands out an address that the page loads by itself. The other paints on the server,
 * stores the result and charges for it, with the slow painting outside the wallet lock and only
 * the sale within.
 */
export function assistantArt(world: World) {
  const { http } = world

  http.get('/api/ai/image', ({ me, query }) => {
    aiImgThrottle(world, me.id)
    const prompt = text(query.prompt, 400) || refuse(400, 'prompt required')
    return { url: pictureFor(world, me, prompt).url, prompt }
  })

  http.post('/api/media/generate', async ({ me, body }) => {
    const given = fields(body)
    const prompt = text(given.prompt, 300) || refuse(400, 'prompt required')
    // Whatever is not exactly "hd" gets the cheaper tier.
    const tier = given.tier === 'hd' ? 'hd' : 'std'
    // The set covers the time while a painting is under way, lastAiArt the 15 seconds after a
    // sale: 14,999 milliseconds later is refused, 15,000 is not.
    if (waiting(world).has(me.id) || Date.now() - me.lastAiArt < REST)
      refuse(429, 'AI is cooling down — try again in a few seconds')
    // Spares the painters a request that can't be paid for. It reserves nothing, which is why sell
    // asks again.
    if (!canAfford(world, me, TIERS[tier].cost)) tooPoor(TIERS[tier].cost)
    // Nothing is awaited between the test above and this line, so two requests at the same moment
    // can't both get through.
    waiting(world).add(me.id)
    try {
      const painting =
        (await paint(world, TIERS[tier], prompt)) ??
        refuse(502, 'AI art failed everywhere — try again later (no gems charged)')
      // The await is needed: with a bare return, finally would run while the sale is still going
      // on, and a second request could begin.
      return await withWalletLock(world, me.id, () => sell(world, me.id, painting, tier))
    } finally {
      // Runs after refusals and errors too; otherwise one failure would leave the user waiting for
      // good.
      waiting(world).delete(me.id)
    }
  })
}
