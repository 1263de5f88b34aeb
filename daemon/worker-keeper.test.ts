import { EventEmitter } from "node:events";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { refusedCode, restartCode, WorkerKeeper, type Upkeep } from "./worker-keeper.ts";

/** The processes that were started, as far as a keeper hears of them. */
const workers = vi.hoisted((): EventEmitter[] => []);
vi.mock("node:child_process", () => ({ fork: () => workers[workers.push(new EventEmitter()) - 1] }));

const upkeep = {
  canUpdate: true,
  prepare: vi.fn<Upkeep["prepare"]>(),
  update: vi.fn<Upkeep["update"]>(),
  begin: vi.fn<Upkeep["begin"]>(),
  keep: vi.fn<Upkeep["keep"]>(),
  goBack: vi.fn<Upkeep["goBack"]>().mockResolvedValue(true),
};
const end = (code: number | null, signal: string | null = null) => workers.at(-1)!.emit("exit", code, signal);
const beReady = () => workers.at(-1)!.emit("message", { kind: "ready" });

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "error").mockReturnValue();
  vi.spyOn(process, "once").mockReturnValue(process);
  vi.spyOn(process, "exit").mockImplementation((code) => {
    throw new Error(`Over with ${code}`);
  });
  workers.length = 0;
  new WorkerKeeper(upkeep).start();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.clearAllMocks();
});

test.each([
  ["does not start", true, () => end(1)],
  ["breaks down as soon as it is ready", true, () => beReady() && end(1)],
  ["is killed at work", false, () => beReady() && end(null, "SIGKILL")],
  ["finds its port taken", false, () => end(refusedCode)],
])("whether the version before comes back for one that %s: %s", async (_, comesBack, fail) => {
  beReady();
  end(restartCode);
  fail();
  await vi.advanceTimersByTimeAsync(1000);
  expect(workers).toHaveLength(3);
  expect([upkeep.goBack.mock.calls.length, upkeep.prepare.mock.calls.length]).toEqual(comesBack ? [1, 0] : [0, 1]);
});

test("a first start ends with its worker, unless another version can come back", async () => {
  expect(() => end(1)).toThrow("Over with 1");
  upkeep.begin.mockReturnValueOnce(true);
  new WorkerKeeper(upkeep).start();
  end(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect(upkeep.goBack).toHaveBeenCalledOnce();
  expect(() => end(1)).toThrow("Over with 1");
});

test("a version has proven itself when it has served for a minute", async () => {
  beReady();
  await vi.advanceTimersByTimeAsync(59_000);
  expect(upkeep.keep).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(upkeep.keep).toHaveBeenCalledOnce();
});
