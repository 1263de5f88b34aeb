/*
 * Checks both ways the web dialog can ask: first the browser's confirm, then a stubbed desktop
 * dialog. Fake timers hold back the return of the focus, so the button can be seen without it
 * after the answer and with it once they have run.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { confirmDialog } from "./confirm-dialog";

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("the desktop shell asks, else the browser does, and the focused button cannot be pressed by the answer", async () => {
  const confirm = vi.fn<(text: string) => boolean>(() => true);
  vi.stubGlobal("confirm", confirm);
  const button = document.body.appendChild(document.createElement("button"));
  button.focus();
  expect(await confirmDialog({ title: "Archive?", message: "It is still running." })).toBe(true);
  expect(confirm).toHaveBeenCalledExactlyOnceWith("Archive?\n\nIt is still running.");
  expect(document.activeElement).toBe(document.body);
  vi.runAllTimers();
  expect(document.activeElement).toBe(button);

  const ask = vi.fn<(...question: unknown[]) => Promise<boolean>>(async () => false);
  vi.stubGlobal("desktop", { dialog: { ask } });
  // A false from the shell counts as an answer, so the browser is not asked as well and its count
  // stays at one.
  expect(await confirmDialog({ title: "Stop?", message: "Now.", confirmLabel: "", destructive: true })).toBe(false);
  const options = { title: "Stop?", okLabel: "", cancelLabel: "Cancel", kind: "warning" };
  expect(ask).toHaveBeenCalledExactlyOnceWith("Now.", options);
  expect(confirm).toHaveBeenCalledOnce();
});
