/*
 * Lays out one tree of seven nodes and compares its counts and every node's place.
 */
import { expect, test } from 'vitest'
import type { PartnerTreeNode } from '#contract/partners.ts'
import { layout } from './layout.ts'

const node = (name: string, ...children: PartnerTreeNode[]) => ({ name, children }) as PartnerTreeNode

test('nobody stands on anybody else, and parents stand over the middle of their children', () => {
  const { places, leaves, levels } = layout([
    node('root', node('a', node('a1'), node('a2')), node('b'), node('c', node('c1'))),
  ])
  expect([leaves, levels]).toEqual([4, 3])
  // Leaves take 0 to 3 from the left, so a is (0 + 1) / 2 = 0.5; root is (0.5 + 3) / 2 = 1.75,
  // from its first and last child.
  expect(Object.fromEntries(places.map(({ node, level, position }) => [node.name, [level, position]]))).toEqual({
    root: [0, 1.75],
    a: [1, 0.5],
    a1: [2, 0],
    a2: [2, 1],
    b: [1, 2],
    c: [1, 3],
    c1: [2, 3],
  })
})
