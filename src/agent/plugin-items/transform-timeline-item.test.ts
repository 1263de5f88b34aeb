/*
 * Tests transformTimelineItem with made-up plugins, one for each answer handed to the helper and
 * in the same order. The first test shows whose answer counts and what comes out of it; the table
 * lists answers that are refused with a warning, after which the next plugin has its turn.
 */
import { expect, test, vi } from "vitest";
import { transformTimelineItem } from "./transform-timeline-item.ts";

const item = { type: "user_message" as const, text: "Hi" };
const card = { type: "plugin", kind: "card", version: 1, data: { n: 1 } };
/**
 * Used in two places of the same data: repeated, but not holding itself, so it must pass where
 * `loop` fails.
 */
const twice = [1];
const loop: { self?: object } = {};
loop.self = loop;

function transform(...answers: (() => unknown)[]) {
  const plugins = answers.map((answer, index) => ({
    id: `p${index}`,
    timelineTransformers: [
      { id: "other", query: { itemType: "todo" as const }, transform: () => ({ items: [] }) },
      { id: "own", query: { itemType: item.type }, transform: answer },
    ],
  }));
  return transformTimelineItem({ item, phase: "complete", sourceId: "s", plugins });
}

test("the first plugin that has a say decides, and a copy of its data is shown", () => {
  const data = { one: twice, other: twice };
  const shown = transform(
    () => undefined,
    () => ({ items: [{ ...card, data }] }),
    () => ({ items: [] }),
  );
  expect(shown).toEqual([{ pluginId: "p1", id: "s/0", kind: "card", version: 1, data }]);
  expect(shown?.[0]?.data).not.toBe(data);
  // An empty list is a say of its own and comes back as []; undefined, or no plugin at all, gives
  // undefined.
  expect([transform(() => ({ items: [] })), transform(() => undefined), transform()]).toEqual([
    [],
    undefined,
    undefined,
  ]);
});

test.each([
  [null, "object containing items"],
  [Promise.resolve(), "must be an array"],
  [{ items: [{ ...card, type: "card" }] }, 'type "plugin"'],
  [{ items: [{ ...card, kind: "Card" }] }, "kind: Card"],
  [{ items: [{ ...card, id: "" }] }, "item id: "],
  [{ items: [{ ...card, version: 1.5 }] }, "version: 1.5"],
  [{ items: [{ ...card, data: { at: new Date() } }] }, "card data"],
  [{ items: [{ ...card, data: loop }] }, "card data"],
  [{ items: [{ ...card, data: [undefined] }] }, "card data"],
])("a plugin that gives something else is passed over (%#)", (answer, reason) => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  expect(
    transform(
      () => answer,
      () => ({ items: [card] }),
    ),
  ).toMatchObject([{ pluginId: "p1" }]);
  // One warning exactly: the valid card of p1 must not cause a second.
  expect(warn).toHaveBeenCalledExactlyOnceWith(
    "[Plugins] Timeline transformer failed: p0/own",
    expect.objectContaining({ message: expect.stringContaining(reason) }),
  );
  warn.mockRestore();
});
