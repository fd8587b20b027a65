// Lists that change a little at a time. They are described whole each time, and only what differs is drawn.
import { draw, elements, type Markup } from './html'

const drawn = new WeakMap<Element, readonly string[]>()

/** Draws the elements of a list, each from markup of one root, and leaves alone those that show already. */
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

  for (const old of [...list.children].slice(first, before.length - last)) old.remove()
  list.insertBefore(elements(items.slice(first, items.length - last)), list.children[first] ?? null)
  drawn.set(list, now)
}

/** Draws further elements below those that show. */
export function drawMore(list: Element, items: readonly Markup[]): void {
  list.append(elements(items))
  drawn.set(list, [...(drawn.get(list) ?? []), ...items.map(String)])
}
