import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TerminalStreamMessage } from "@/client/terminals/terminal-stream-router";
import type { TerminalRendererHandle } from "../renderer/terminal-renderer";
import type { TerminalClient } from "../stream/terminal-stream-controller";
import { TerminalPaneModel, type TerminalPaneFacts } from "./terminal-pane-model";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const size = { rows: 30, cols: 100 };
const otherSize = { rows: 40, cols: 50 };

/** A pane in use, on a host that writes down what it hears. */
function open(terminalId: string) {
  const log: unknown[] = [];
  const take = () => log.splice(0);
  let say: ((message: TerminalStreamMessage) => void) | undefined;
  const client = {
    sendTerminalInput: (_id: string, message: { type: string }) => void log.push(message),
    observeTerminal(_id: string, receive: (message: TerminalStreamMessage) => void, options?: { restore?: object }) {
      say = receive;
      log.push(options?.restore);
      return { ready: new Promise(() => {}), subscribe: () => () => {}, release: async () => void log.push("release") };
    },
  } as unknown as TerminalClient;
  const model = new TerminalPaneModel({ serverId: "s", cwd: "/w", terminalId });
  const renderer = {
    adoptSize: vi.fn<TerminalRendererHandle["adoptSize"]>(),
    renderSnapshot: vi.fn<TerminalRendererHandle["renderSnapshot"]>(),
    writeOutput: () => {},
    followOutput: () => {},
    blur: vi.fn<TerminalRendererHandle["blur"]>(),
    claimSize: () => model.resized({ ...size, shouldClaim: true, forceClaim: true }),
  };
  model.setRenderer(renderer as unknown as TerminalRendererHandle);
  const facts: TerminalPaneFacts = {
    client,
    isConnected: true,
    isActive: true,
    isPaneFocused: true,
    takesKeyboard: true,
    isAppActivelyVisible: true,
    isCompact: false,
    scrollbackLines: 5000,
    supportsRestoreModes: true,
    supportsSizeOwnership: true,
  };
  const update = (change: Partial<TerminalPaneFacts> = {}) => model.update({ ...Object.assign(facts, change) });
  const becomeReady = () => {
    model.resized({ ...size, shouldClaim: true });
    model.rendererReady({ streamKey: model.streamKey, isReady: true });
  };
  const snapshot = (state: typeof size) =>
    say?.({ terminalId, type: "snapshot", state: { ...state, grid: [], scrollback: [], cursor: { row: 0, col: 0 } } });
  const print = () => say?.({ terminalId, type: "output", data: new Uint8Array(1) });
  return { model, renderer, update, becomeReady, take, snapshot, print };
}
const claim = { type: "resize", ...size, intent: "claim" };
const everything = { mode: "full-snapshot", scrollbackLines: 5000, size };

test("claims the size and asks for everything once it can be drawn, and lets go while out of sight", () => {
  const { renderer, update, becomeReady, take } = open("a");
  update();
  expect(take()).toEqual([]);
  becomeReady();
  update();
  vi.advanceTimersByTime(1000);
  expect(take()).toEqual([claim, everything]);
  expect(renderer.adoptSize).toHaveBeenCalledWith(size);
  update({ isActive: false });
  expect(take()).toEqual(["release"]);
  update({ isActive: true });
  expect(take()).toEqual([claim, everything]);
});

test("whoever only looks on draws the size that the terminal has, and takes it over by typing", () => {
  const { model, renderer, update, becomeReady, take, snapshot } = open("b");
  update({ isAppActivelyVisible: false });
  becomeReady();
  expect(take()).toEqual([{ mode: "visible-snapshot", scrollbackLines: 1000 }]);
  snapshot(otherSize);
  expect(renderer.renderSnapshot).toHaveBeenCalledOnce();
  expect(take()).toEqual([]);

  update({ isAppActivelyVisible: true });
  expect(take()).toEqual(["release", claim, everything]);
  snapshot(otherSize); // another device has come to it
  vi.advanceTimersByTime(1000);
  update();
  expect(take()).toEqual([]);
  model.typeText("x");
  expect(take()).toEqual(["release", claim, everything, { type: "input", data: "x" }]);
});

test("a host that knows no owners hears the size again when the person comes back to the terminal", () => {
  const { model, update, becomeReady, take } = open("e");
  update({ supportsSizeOwnership: false });
  becomeReady();
  vi.advanceTimersByTime(1000);
  take();
  model.focused();
  vi.advanceTimersByTime(1000);
  expect(take()).toEqual([claim]);
});

test("a window edge that is dragged sends one size", () => {
  const { model, update, becomeReady, take } = open("c");
  update();
  becomeReady();
  vi.advanceTimersByTime(1000);
  take();
  for (const cols of [90, 80.5, 70.9]) model.resized({ rows: 20, cols, shouldClaim: cols === 90 });
  model.resized({ rows: 0, cols: 10, shouldClaim: true });
  vi.advanceTimersByTime(1000);
  expect(take()).toEqual([{ type: "resize", rows: 20, cols: 70, intent: "claim" }]);
});

test("what is typed goes out once, together with what is held, and not at all without the host", () => {
  const { model, update, becomeReady, take } = open("d");
  update();
  becomeReady();
  take();
  model.toggleModifier("ctrl");
  model.typeText("c");
  model.typeText("c");
  update({ isConnected: false });
  model.typeText("lost");
  update({ isConnected: true });
  const typed = take().filter((entry) => (entry as { type?: string }).type === "input");
  expect(typed).toEqual([
    { type: "input", data: "\x03" },
    { type: "input", data: "c" },
  ]);
});

test("whoever may have lost what they typed has to come back to the terminal, so that no half command runs", () => {
  const { model, renderer, update, becomeReady, take, print } = open("f");
  update();
  becomeReady();
  const typeAndLoseLine = (isAnswered: boolean, afterMs: number) => {
    update({ isConnected: true });
    renderer.blur.mockClear();
    model.typeText("rm -rf work");
    if (isAnswered) print();
    vi.advanceTimersByTime(afterMs);
    update({ isConnected: false });
    return renderer.blur.mock.calls.length;
  };
  expect([typeAndLoseLine(true, 999), typeAndLoseLine(false, 30_000), typeAndLoseLine(true, 1000)]).toEqual([1, 1, 0]);

  model.typeText("\x1b[I"); // Nobody has typed that.
  expect(renderer.blur).not.toHaveBeenCalled();
  const { focusRequestToken } = model.store.getState();
  model.pressVirtualKey("Tab");
  expect(renderer.blur).toHaveBeenCalledOnce();
  expect(model.store.getState()).toMatchObject({ focusRequestToken });

  update({ isConnected: true });
  take();
  model.pressVirtualKey("Enter");
  expect(take()).toEqual([]);
  model.pressVirtualKey("Enter");
  expect(take()).toEqual([{ type: "input", data: "\r" }]);
});
