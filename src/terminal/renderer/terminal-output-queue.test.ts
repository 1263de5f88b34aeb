import { expect, test, vi } from "vitest";
import { TerminalOutputQueue } from "./terminal-output-queue";

function open() {
  const taken: string[] = [];
  let next: (() => void) | undefined;
  const onFellBehind = vi.fn<() => void>();
  const queue = new TerminalOutputQueue({
    write(text, onTaken) {
      taken.push(text);
      next = onTaken;
    },
    onFellBehind,
  });
  /** Lets the emulator take in so many pieces. */
  const take = (count: number) => {
    for (; count > 0; count -= 1) next?.();
  };
  return { queue, taken, take, onFellBehind };
}
const much = "x".repeat(900_000);

test("output comes whole and in its order, a piece at a time", () => {
  const { queue, taken, take, onFellBehind } = open();
  const onShown = vi.fn<() => void>();
  queue.add("old");
  queue.add("dropped");
  queue.drawAnew(`new${much}${much}`, onShown);
  queue.add(much);
  queue.add("end");
  expect(taken).toEqual(["old"]);
  take(113);
  expect(onShown).not.toHaveBeenCalled();
  take(1);
  expect(onShown).toHaveBeenCalledOnce();
  take(60);
  expect(taken.join("") === `oldnew${much}${much}${much}end`).toBe(true);
  expect(onFellBehind).not.toHaveBeenCalled();
});

test("who falls too far behind says so once, and goes on from a new picture", () => {
  const { queue, taken, take, onFellBehind } = open();
  for (let times = 0; times < 5; times += 1) queue.add(much);
  expect(onFellBehind).toHaveBeenCalledOnce();
  take(1);
  const before = taken.length;
  queue.drawAnew("new");
  queue.add("er");
  take(1);
  expect(taken.slice(before)).toEqual(["new", "er"]);
});
