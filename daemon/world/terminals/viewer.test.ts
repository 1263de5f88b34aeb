/*
 * Takes one Viewer through a stalled reader, a flood and calm, on fake timers and with a client
 * that has read a view only once its `arrive` is called.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Viewer } from "./viewer.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("whoever reads too slowly sees the rows while output floods in, and everything once, when it has calmed down", () => {
  const sent: { text: string; arrive: () => void }[] = [];
  const drawn: string[] = [];
  const viewer = new Viewer(
    {
      client: {},
      restore: undefined,
      show: (view, arrive) => void sent.push({ text: "text" in view ? view.text : "", arrive }),
    },
    (what) => {
      drawn.push(what);
      viewer.show({ type: "output", text: what });
    },
  );
  const piece = "x".repeat(100_000);
  // Exactly 500,000 waiting characters still let a piece through, so six are sent and the other 14
  // only counted as missed.
  for (let count = 0; count < 20; count += 1) viewer.output(piece);
  expect(sent.length).toBeLessThan(8);
  vi.advanceTimersByTime(1000);
  expect(drawn).toEqual([]);

  for (let count = 0; count < 40; count += 1) {
    for (const { arrive } of sent.splice(0)) arrive();
    viewer.output(piece);
    vi.advanceTimersByTime(25);
  }
  expect(new Set(drawn)).toEqual(new Set(["rows"]));
  // With nothing missed, each look sets off the next by itself, and the sixth in calm draws
  // everything.
  for (let count = 0; count < 10; count += 1) {
    for (const { arrive } of sent.splice(0)) arrive();
    vi.advanceTimersByTime(25);
  }
  expect(drawn.filter((what) => what === "everything")).toEqual(["everything"]);
  viewer.output("on it goes");
  expect(sent).toMatchObject([{ text: "on it goes" }]);
});
