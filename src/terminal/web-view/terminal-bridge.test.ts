/*
 * Tests the bridge between the app and the page that draws a terminal, with the page played by
 * hand. `open` gives the bridge a view that records each message it is sent, and `say` answers as
 * the page would, in JSON text. Timers are fake, so waiting for a silent page takes no real time.
 * The bridge sends nothing until the page says "bridgeReady", so most tests begin with that.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TerminalRendererProps } from "../renderer/terminal-renderer";
import { TerminalBridge } from "./terminal-bridge";

// Set up before `open` makes a bridge, so that the timers it starts are the fake ones.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function open() {
  const heard: { type: string; text?: string }[] = [];
  const props = {
    streamKey: "a",
    supportsTerminalInputModeReplay: true,
    xtermTheme: {},
    scrollbackLines: 10,
    fontSize: 12,
    onInput: vi.fn<(data: string) => void>(),
    onRendererReadyChange: vi.fn<NonNullable<TerminalRendererProps["onRendererReadyChange"]>>(),
  };
  const surroundings = {
    dismissKeyboard: () => {},
    openUrl: vi.fn<(url: string) => void>(),
    onReset: vi.fn<() => void>(),
  };
  const bridge = new TerminalBridge(props, surroundings);
  bridge.setView({
    // Takes the message back out of the script by its outermost "({" and "})". A script without
    // such a call makes the test fail with an error.
    injectJavaScript: (script) => void heard.push(JSON.parse(/\((\{.*\})\)/s.exec(script)![1]!)),
    requestFocus: () => {},
  });
  bridge.loadStarted();
  return { bridge, heard, props, ...surroundings, say: (message: object) => bridge.receive(JSON.stringify(message)) };
}

test("what was said before the page listens follows the terminal that it is about, whole", () => {
  const { bridge, heard, say } = open();
  const bytes = new TextEncoder().encode("漢</SCRIPT>");
  // The first character takes three bytes in UTF-8, so this cut goes through it. Decoding each
  // piece alone would spoil it.
  bridge.writeOutput(bytes.slice(0, 2));
  bridge.writeOutput(bytes.slice(2));
  expect(heard).toEqual([]);
  say({ type: "bridgeReady" });
  // Both pieces arrive as one text, after the mount, and the closing tag in it comes through
  // unchanged.
  expect(heard).toMatchObject([{ type: "mount" }, { type: "writeOutput", text: "漢</SCRIPT>" }]);
});

test("a page that does not answer is replaced, and the next one gets more time", () => {
  const { bridge, onReset, say, props } = open();
  vi.advanceTimersByTime(2500);
  expect(onReset).toHaveBeenCalledTimes(1);
  bridge.loadStarted();
  // Longer than the 2500 ms that were enough to give up on the first page. The count at the end
  // shows that this one was not replaced.
  vi.advanceTimersByTime(4000);
  say({ type: "bridgeReady" });
  vi.advanceTimersByTime(4000);
  say({ type: "rendererReady", streamKey: "a", isReady: true });
  // Once the renderer is ready, even a minute of silence brings no further reset.
  vi.advanceTimersByTime(60_000);
  expect(onReset).toHaveBeenCalledTimes(1);
  expect(props.onRendererReadyChange).toHaveBeenLastCalledWith({ streamKey: "a", isReady: true });
});

test("only what the page may say, about the terminal that it shows, has an effect", () => {
  const { bridge, say, props, openUrl } = open();
  // Of the five inputs only the last counts: this one comes before the page is ready, the others
  // have a foreign key, data that is no string, or no JSON at all.
  say({ type: "input", streamKey: "a", data: "too early" });
  say({ type: "bridgeReady" });
  say({ type: "input", streamKey: "b", data: "of another" });
  say({ type: "input", streamKey: "a", data: 7 });
  bridge.receive("not a message");
  say({ type: "input", streamKey: "a", data: "ls" });
  expect(props.onInput.mock.calls).toEqual([["ls"]]);
  expect(["about:blank", "https://example.com"].map((url) => bridge.mayLoad(url))).toEqual([false, false]);
  // A refused address is not handed to `openUrl` either.
  expect(openUrl).not.toHaveBeenCalled();
});

test("copies what is selected in the page, and nothing when the page is gone", async () => {
  const { bridge, heard, say } = open();
  const writeText = vi.fn<(text: string) => Promise<void>>();
  say({ type: "bridgeReady" });
  const copied = bridge.copySelection({ writeText });
  expect(heard.at(-1)).toMatchObject({ type: "takeSelection" });
  say({ type: "selectionTaken", streamKey: "a", text: "ls" });
  expect(await copied).toBe("ls");
  const lost = bridge.copySelection({ writeText });
  // The page goes before it has answered. The waiting copy still settles, with "", and the
  // clipboard keeps its single write.
  bridge.reset();
  expect(await lost).toBe("");
  expect(writeText.mock.calls).toEqual([["ls"]]);
});
