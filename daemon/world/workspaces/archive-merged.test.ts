import { expect, onTestFinished, test, vi } from "vitest";
import { Listeners } from "../../../src/base/listeners.ts";
import type { World } from "../world.ts";
import { archiveMerged } from "./archive-merged.ts";

test("a merged worktree in which somebody works is looked at once a minute, however much changes there", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const workspace = { id: "w", directory: "/w", isMerged: true };
  const checkouts = { changes: new Listeners<string>(), refresh: async () => {}, get: () => ({ isDirty: false }) };
  const read = vi.fn<() => Promise<object>>(async () => ({ authState: "error" }));
  const isPersonIn = vi.fn<() => boolean>(() => true);
  archiveMerged({
    checkouts,
    forge: { changes: new Listeners<string>(), read },
    workspaces: { directory: { entries: [workspace] }, get: () => workspace },
    agents: { inWorkspace: () => [], directory: { subscribe() {} } },
    terminals: { isPersonIn },
  } as unknown as World);
  for (let change = 0; change < 3; change += 1) checkouts.changes.call("/w");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(read).not.toHaveBeenCalled();
  isPersonIn.mockReturnValue(false);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(read).toHaveBeenCalledTimes(1);
});
