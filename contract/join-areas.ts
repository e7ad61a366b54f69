type Intersection<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: infer All) => void
  ? All
  : never
type Together<Areas> = Intersection<Areas[keyof Areas]>

/** What all areas bring, in one record. Two that claim one name stop the start; outer slashes don't tell paths apart. */
export function joinAreas<Areas extends Record<string, object>>(areas: Areas) {
  const owners = new Map<string, string>()
  for (const [area, brought] of Object.entries(areas))
    for (const name of Object.keys(brought)) {
      const key = name.replace(/^\/+|\/+$/g, '')
      if (owners.has(key)) throw new Error(`“${name}” is claimed by ${owners.get(key)} and ${area}`)
      owners.set(key, area)
    }
  return Object.assign({}, ...Object.values(areas)) as { [Name in keyof Together<Areas>]: Together<Areas>[Name] }
}
