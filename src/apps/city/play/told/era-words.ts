// What the player is told when an era begins.
import type { ByEra, Era } from '../../sim/rules/calendar.ts'

/**
 * The news of every era but the first opens with these words, so each of those lines has to read
 * on from "grow in".
 */
const STYLE = 'New buildings grow in'

/**
 * The position in the list is the era's number, so the order must not change: era 2 gives the text
 * of the 1950s.
 */
const ERA_NEWS: ByEra<(name: string) => { title: string; sub: string }> = [
  (name) => ({ title: `The 1880s: ${name} is founded`, sub: '' }),
  (name) => ({
    title: `The 1910s: the railroad has come to ${name}`,
    sub: `${STYLE} the style of the 1910s. Hospitals, colleges, museums, oil plants and ball fields can be built.`,
  }),
  (name) => ({
    title: `The 1950s: the airport puts ${name} on the map`,
    sub: `${STYLE} the style of the 1950s. Gas and nuclear plants, plazas and playgrounds can be built.`,
  }),
  (name) => ({
    title: `Today: the tech campus brings ${name} into the present`,
    sub: `${STYLE} today's style. Wind, solar and recycling can be built.`,
  }),
]

/**
 * A city without a name is called "the city", as in "The 1880s: the city is founded".
 */
export const eraBannerText = (era: Era, name: string) => ERA_NEWS[era](name || 'the city')
