/*
 * Checks what owned tiers are worth, through the exported functions alone. The table gives each
 * function an owner with a few entitlements and compares the result; the last test calls every
 * export without an owner. Since that one walks the whole module, a new export there also needs
 * its base value here.
 */
import { expect, test } from 'vitest'
import * as capacities from './capacities.ts'

/**
 * Returns `unknown` so that numbers, strings and objects fit in one table.
 */
type Capacity = (owner: { entitlements: string[] }) => unknown

// Rows with two entitlements check precedence: `msglen_t1` stands first in the list, yet
// `msglen_t5` decides. `status_t1` beats `bio_plus` because its rung is higher in the same ladder.
test.each<[string[], Capacity, unknown]>([
  [['msglen_t3'], capacities.msgLenOf, 32_000],
  [['msglen_t1', 'msglen_t5'], capacities.msgLenOf, 128_000],
  [['poll_plus'], capacities.pollOptsOf, 8],
  [['poll_t2', 'poll_plus'], capacities.pollOptsOf, 12],
  [['attach_t1'], capacities.attachMaxOf, 15],
  [['role_t2'], capacities.roleBonusOf, 10],
  [['event_t3'], capacities.eventBonusOf, 40],
  [['groupdm_t4'], capacities.groupDmMaxOf, 30],
  [['voice_t2'], capacities.voiceSpecOf, { br: 128_000, max: 1_200 }],
  [['giphy_t1'], capacities.giphyLimitOf, 32],
  [['ai_t1'], capacities.aiSpecOf, { cd: 2_000, len: 3_000 }],
  [['img_t1'], capacities.aiImgSpecOf, { size: 1024, enhance: false }],
  [['bio_plus', 'status_t1'], capacities.statusMaxOf, 1_024],
  [['bio_pro'], capacities.statusMaxOf, 512],
  [['mention_plus'], capacities.mentionMaxOf, 10],
  [['avafx_t4'], capacities.avaTierOf, 4],
  [['song_t5'], capacities.songCapOf, 12],
  [['stack_t5'], capacities.stackSlotsOf, 6],
  [['stack_t4'], capacities.stackFxOf, 'aura'],
])('%j raise a capacity', (entitlements, capacity, value) => {
  // Compares by content, as some capacities are objects.
  expect(capacity({ entitlements })).toEqual(value)
})

test('whoever owns nothing, or is gone, has the base', () => {
  const base = Object.fromEntries(Object.entries(capacities).map(([name, of]) => [name, of(undefined)]))
  expect(base).toEqual({
    ...{ msgLenOf: 4_000, pollOptsOf: 4, attachMaxOf: 10, roleBonusOf: 0, eventBonusOf: 0, groupDmMaxOf: 10 },
    ...{ voiceSpecOf: { br: 0, max: 300 }, giphyLimitOf: 16, aiSpecOf: { cd: 5_000, len: 2_000 } },
    ...{
      emojiSlotsOf: 50,
      bioMaxOf: 500,
      aiImgSpecOf: { size: 768, enhance: false },
      statusMaxOf: 128,
      mentionMaxOf: 5,
    },
    ...{ avaTierOf: 0, songTierOf: 0, songCapOf: 1, stackSlotsOf: 1, stackFxOf: '', capTierOf: 0, gifTierOf: 0 },
  })
})
