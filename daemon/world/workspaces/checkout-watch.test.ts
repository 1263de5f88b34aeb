import { afterEach, expect, test, vi } from "vitest";
import { CheckoutWatch } from "./checkout-watch.ts";

afterEach(() => void vi.useRealTimers());

test("folders are watched while a client follows them, and a while longer", () => {
  vi.useFakeTimers();
  const watched = new Set<string>();
  const watch = (folder: string) => {
    watched.add(folder);
    return () => void watched.delete(folder);
  };
  let tell!: (change: object) => void;
  const directory = {
    entries: [{ id: "1", workspaceDirectory: "/one" }],
    subscribe: (listener: typeof tell) => {
      tell = listener;
      return () => {};
    },
  };
  const checkoutWatch = new CheckoutWatch({ directory } as never, { watch } as never);

  const leave = checkoutWatch.follow();
  tell({ id: "2", entry: { workspaceDirectory: "/two" } });
  expect([...watched]).toEqual(["/one", "/two"]);
  leave();
  vi.advanceTimersByTime(50_000);
  const leaveAgain = checkoutWatch.follow();
  vi.advanceTimersByTime(50_000);
  tell({ id: "1", previous: {} });
  expect([...watched]).toEqual(["/two"]);
  leaveAgain();
  vi.advanceTimersByTime(60_000);
  expect([...watched]).toEqual([]);
});
