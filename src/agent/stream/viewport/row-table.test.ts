/*
 * Checks which row indexes a table picks for a scroll position, and how a drawn range carries over
 * to a table with other items, with plain numbers and no DOM.
 */
import { expect, test } from "vitest";
import type { StreamItem } from "@/session/timeline/stream-item";
import { RowTable } from "./row-table";

const timestamp = new Date(0);
const toItem = (id: number): StreamItem => ({ kind: "user_message", id: `${id}`, timestamp, text: "" });
const items = Array.from({ length: 1000 }, (_, index) => toItem(index));
/**
 * Known heights take the place of estimates, so row n begins at 10 × n.
 */
const heights = new Map(items.map(({ id }) => [id, 10]));
const createTable = (rows: StreamItem[], mountedFrom = 980) =>
  new RowTable({ items: rows, mountedFrom, known: heights });
const nothing = { from: 980, to: 980 };

test("rows are drawn where they are looked at, and a little around", () => {
  const table = createTable(items);
  const drawn = table.getRange(5000, 100, nothing);
  // One and a half views each way: 4850 falls in row 485 and 5250 in row 525, plus one as `to` is
  // exclusive.
  expect(drawn).toEqual({ from: 485, to: 526 });
  // A short way changes nothing, a longer one does, and so does a row that turns out to be higher.
  expect(table.getRange(5040, 100, drawn)).toBe(drawn);
  // Three quarters of a view below now reaches 5275, in row 527, past the drawn end.
  expect(table.getRange(5100, 100, drawn)).toEqual({ from: 495, to: 536 });
  // With faster scrolling, at least what is in sight is drawn.
  expect([table.cover(5160, 99, drawn), table.cover(4849, 99, drawn)]).toEqual([drawn, { from: 482, to: 498 }]);
  // Row 3 grows by 1000, so offset 6000 now meets the rows that stood at 5000.
  table.setHeight("3", 1010);
  expect(table.getRange(6000, 100, drawn)).toBe(drawn);
  expect([table.getRange(-40, 10, drawn), table.getRange(99_999, 10, drawn)]).toEqual([
    { from: 0, to: 1 },
    { from: 999, to: 1000 },
  ]);
});

test("the same rows stay drawn when others come in above, and when some of them are gone", () => {
  const before = createTable(items);
  const range = { from: 10, to: 20 };
  const older = [toItem(-2), toItem(-1)];
  const after = createTable([...older, ...items.slice(0, 10), ...items.slice(12)]);
  // Items 10 and 11 are gone; two older rows above make up for them, so item 12 keeps index 12.
  expect(after.adopt(range, before)).toEqual({ from: 12, to: 20 });
  expect(createTable(older, 1).adopt(range, before)).toEqual({ from: 1, to: 1 });
});
