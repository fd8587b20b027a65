// Lists that change a little at a time. They are described whole each time, and only what differs is drawn.
import { draw, elements, type Markup } from './html'

const drawn = new WeakMap<Element, readonly string[]>()

/** Draws the elements of a list, each from markup of one root. Those that show already stay, wherever they stand now. */
export function drawChanges(list: Element, items: readonly Markup[]): void {
  const now = items.map(String)
  let before = drawn.get(list)
  if (before?.length !== list.childElementCount) {
    draw(list, null)
    before = []
  }
  const shorter = Math.min(before.length, now.length)
  let first = 0
  while (first < shorter && before[first] === now[first]) first++
  let last = 0
  while (last < shorter - first && before.at(-1 - last) === now.at(-1 - last)) last++

  const leaving = new Set([...list.children].slice(first, before.length - last))
  const shown = new Map([...leaving].map((element, index) => [before[first + index]!, element]))
  const staying = now.slice(first, now.length - last).map((text) => {
    const element = shown.get(text)
    shown.delete(text)
    if (element) leaving.delete(element)
    return element
  })
  for (const element of leaving) element.remove()
  const added = elements(items.slice(first, items.length - last).filter((_, index) => !staying[index]))
  let following = list.children[first] ?? null
  // All new: in one go.
  if (!staying.some(Boolean)) list.insertBefore(added, following)
  else
    for (const element of staying)
      if (element && element === following) following = following.nextElementSibling
      else list.insertBefore(element ?? added.firstElementChild!, following)
  drawn.set(list, now)
}

/** Draws further elements below those that show. */
export function drawMore(list: Element, items: readonly Markup[]): void {
  list.append(elements(items))
  drawn.set(list, [...(drawn.get(list) ?? []), ...items.map(String)])
}

/**
 * Builds the markup of a record anew only when something that it shows has changed. `shows` lists all of that, whatever
 * surrounds the record included.
 */
export function remembering<T extends object, Around>(
  build: (record: T) => Markup,
  shows: (record: T, around: Around) => readonly unknown[],
): (record: T, around: Around) => Markup {
  const built = new WeakMap<T, { shown: readonly unknown[]; markup: Markup }>()
  return (record, around) => {
    const shown = shows(record, around)
    const before = built.get(record)
    if (before && shown.every((value, index) => value === before.shown[index])) return before.markup
    const markup = build(record)
    built.set(record, { shown, markup })
    return markup
  }
}
