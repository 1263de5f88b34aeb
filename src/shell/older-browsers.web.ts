/**
 * What the app and its libraries use of functions that came after Safari 16.4 and its contemporaries. Its tests run in a
 * browser that has nothing newer (tests/browser/older-browser.ts), so what is missing here is noticed there.
 */
function groupBy<Key, Item>(items: Iterable<Item>, keyOf: (item: Item, index: number) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>();
  let index = 0;
  for (const item of items) {
    const key = keyOf(item, index++);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}

function withResolvers<Value>(): PromiseWithResolvers<Value> {
  let resolve!: PromiseWithResolvers<Value>["resolve"];
  let reject!: PromiseWithResolvers<Value>["reject"];
  const promise = new Promise<Value>((...settle) => ([resolve, reject] = settle));
  return { promise, resolve, reject };
}

function union<Item>(this: Set<Item>, other: Set<Item>): Set<Item> {
  return new Set([...this, ...other]);
}

function intersection<Item>(this: Set<Item>, other: Set<Item>): Set<Item> {
  return new Set([...this].filter((item) => other.has(item)));
}

function difference<Item>(this: Set<Item>, other: Set<Item>): Set<Item> {
  return new Set([...this].filter((item) => !other.has(item)));
}

function checkVisibility(this: Element): boolean {
  return this.getClientRects().length > 0;
}

function fill(owner: object, name: string, value: unknown): void {
  if (!(name in owner)) Object.defineProperty(owner, name, { configurable: true, writable: true, value });
}

fill(Map, "groupBy", groupBy);
fill(Promise, "withResolvers", withResolvers);
fill(Element.prototype, "checkVisibility", checkVisibility);
// The kit for gestures, and with it every sheet.
fill(Set.prototype, "union", union);
fill(Set.prototype, "intersection", intersection);
fill(Set.prototype, "difference", difference);
