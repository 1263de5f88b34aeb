/*
 * Checks that a socket opened before the app's code loads is handed out once, only for a matching
 * address without protocols, and closed when left over. `load` imports the module afresh for each
 * case, because it picks up the early socket once, while it is being loaded.
 */
import { expect, test, vi } from "vitest";

class Line extends EventTarget {
  static readonly OPEN = 1;
  readyState = Line.OPEN;
  readonly url: string;
  constructor(url: string) {
    super();
    this.url = url;
  }
  close(): void {
    this.readyState = 3;
  }
}

test("the line that the page has opened goes to the first who wants one there, and is closed if nobody does", async () => {
  vi.useFakeTimers();
  vi.stubGlobal("WebSocket", Line);
  vi.stubGlobal("document", {});
  const load = async (address = "ws://127.0.0.1:6767/ws") => {
    vi.resetModules();
    const early = new Line(address);
    vi.stubGlobal("__RUVAK_EARLY_SOCKET__", early);
    const { openWebSocket } = await import("./open-web-socket.web");
    return {
      early,
      open: (url: string, protocols?: string[]) => openWebSocket({ url, headers: {}, ...(protocols && { protocols }) }),
    };
  };

  const { early, open } = await load();
  expect(open("ws://attic:6767/ws")).not.toBe(early);
  expect(open("ws://localhost:6767/ws", ["password"])).not.toBe(early);
  const taken = open("ws://localhost:6767/ws");
  expect(taken).toBe(early);
  const opened = vi.fn<() => void>();
  taken.addEventListener("open", opened);
  // Twice the 10 s of patience: a socket that was taken must outlive it, and its listener hears of
  // `open` just once although the line was open before.
  await vi.advanceTimersByTimeAsync(20_000);
  expect([opened.mock.calls.length, early.readyState]).toEqual([1, Line.OPEN]);
  expect(open("ws://localhost:6767/ws")).not.toBe(early);

  const unwanted = await load();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(unwanted.early.readyState).toBe(3);
  expect(unwanted.open("ws://localhost:6767/ws")).not.toBe(unwanted.early);

  const withoutPort = await load("wss://attic/ws");
  expect(withoutPort.open("ws://localhost:6767/ws")).not.toBe(withoutPort.early);
  // `URL` drops 443 from a `wss` address, so both spellings name the same socket.
  expect(withoutPort.open("wss://attic:443/ws")).toBe(withoutPort.early);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
