/*
 * Turns every dish of the tables into a finished SVG string as soon as the module loads. Each
 * table gives its two colours, the name of a dish gives the dice for its layers, and the drawing
 * is then set on the coloured ground. All tables flow into one record, so a name used twice keeps
 * only the later dish.
 */
import { tables } from './dishes.ts'
import { diceFor, lightFilters } from './svg.ts'
import { glazes, type Dish } from './vessels.ts'

export const foodDefs = `<defs>${lightFilters}${glazes}</defs>`

/** A dish around 0,0, about 440 wide. */
export function served(name: string, [vessel, ...food]: Dish) {
  const dice = diceFor(name)
  // The layers share one dice and run in list order. That order decides what lies on top and also
  // which throws each layer gets, so a new layer that throws the dice changes the look of those
  // after it.
  return `${vessel.drawing}<g transform="scale(${vessel.room})">${food.map((layer) => layer(dice)).join('')}</g>`
}

/**
 * At scale 1.05 a dish 440 wide takes up 462 of the 480, which leaves about 9 free on either side.
 */
const onTable = (light: string, dark: string, drawing: string) => `
<svg xmlns="http://www.w3.org/2000/svg" width="480" height="480">${foodDefs}
  <radialGradient id="table" cx=".3" cy=".25" r="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></radialGradient>
  <rect width="480" height="480" fill="url(#table)"/><g transform="translate(240 236) scale(1.05)">${drawing}</g></svg>`

/** Every dish and drink of the menus, by name. */
export const dishes: Record<string, string> = Object.fromEntries(
  tables.flatMap(([light, dark, menu]) =>
    Object.entries(menu).map(([name, dish]) => [name, onTable(light, dark, served(name, dish))]),
  ),
)
