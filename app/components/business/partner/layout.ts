import type { PartnerTreeNode } from '#contract/partners.ts'

/** Somebody's circle: in which row, and how far from the left, counted in circles. */
export interface Place {
  node: PartnerTreeNode
  level: number
  position: number
  parent?: Place
}

/** Leaves stand side by side, and everybody else above the middle of those below them. */
export function layout(roots: PartnerTreeNode[]) {
  const places: Place[] = []
  let leaves = 0

  function put(node: PartnerTreeNode, level: number, parent?: Place) {
    const place: Place = { node, level, position: 0, parent }
    places.push(place)
    const below = node.children.map((child) => put(child, level + 1, place))
    place.position = below.length ? (below[0]!.position + below.at(-1)!.position) / 2 : leaves++
    return place
  }
  for (const root of roots) put(root, 0)
  return { places, leaves, levels: 1 + Math.max(0, ...places.map(({ level }) => level)) }
}
