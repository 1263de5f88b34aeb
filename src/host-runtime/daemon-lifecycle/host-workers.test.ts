/*
 * Checks a reader that looks up the host's client anew at each read, fails while none is
 * connected, and limits how often it prompts a reconnect. Fake timers drive the clock that this
 * limit is measured by.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createWorkerReader } from "./host-workers";

const host = vi.hoisted(() => ({ client: null as unknown }));
vi.mock("../store/get-host-runtime-store", () => ({
  getHostRuntimeStore: () => ({ getSnapshot: () => ({ client: host.client }) }),
}));

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

test("a host is asked by whichever client leads there, and one that is away tries again every second", async () => {
  const ensureConnected = vi.fn<() => void>();
  const away = { isConnected: false, ensureConnected };
  const back = {
    isConnected: true,
    getDaemonStatus: async () => ({ pid: 2, version: "of the package" }),
    getLastServerInfoMessage: () => ({ serverId: "s", version: "1" }),
  };
  const read = createWorkerReader("s");
  const lost = expect.objectContaining({ code: "DAEMON_CONNECTION_LOST" });
  await expect(read()).rejects.toEqual(lost);
  host.client = away;
  // Reads fall at 0, 250, up to 1750 ms. Only those at 0 and 1000 are a full second after the last
  // try, hence two calls.
  for (let quarter = 0; quarter < 8; quarter += 1) {
    await expect(read()).rejects.toEqual(lost);
    vi.advanceTimersByTime(250);
  }
  expect(ensureConnected).toHaveBeenCalledTimes(2);
  host.client = back;
  expect(await read()).toEqual({ serverId: "s", pid: 2, version: "1" });
});
