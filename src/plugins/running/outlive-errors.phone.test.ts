/*
 * Checks against a stubbed ErrorUtils that an uncaught error reaches the former handler, marked as
 * not fatal.
 */
import { expect, test, vi } from "vitest";
import { outliveErrors } from "./outlive-errors";

test("an error that nobody has caught is told once, and no longer ends the app", () => {
  const report = vi.fn<(error: unknown, isFatal?: boolean) => void>();
  let handler = report as (error: unknown, isFatal?: boolean) => void;
  vi.stubGlobal("ErrorUtils", {
    getGlobalHandler: () => handler,
    setGlobalHandler: (next: typeof handler) => void (handler = next),
  });
  // Calling it twice must not take its own handler for the former one, or reporting would call
  // itself without end.
  outliveErrors();
  outliveErrors(); // With the next host's plugins.
  handler("from a press", true);
  expect(report.mock.calls).toEqual([["from a press", false]]);
  vi.unstubAllGlobals();
});
