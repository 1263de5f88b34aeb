/*
 * Drives TerminalCreation directly, with a mocked client and mocked events. The tests move it from
 * a place where nothing can be made yet to one that is ready, and check that a request is sent
 * once, refused or given up. The mocks are shared, so their calls are cleared before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { TerminalCreation, type TerminalCreationPlace } from "./terminal-creation";

const createTerminal = vi.fn<NonNullable<TerminalCreationPlace["client"]>["createTerminal"]>();
const events = {
  onCreated: vi.fn<() => void>(),
  onQueued: vi.fn<() => void>(),
  onPathUnavailable: vi.fn<() => void>(),
  onFailed: vi.fn<(message: string) => void>(),
};
const waiting: TerminalCreationPlace = {
  workspaceId: "w",
  client: null,
  workspaceDirectory: null,
  isMissingDirectory: false,
};
const ready = { ...waiting, client: { createTerminal }, workspaceDirectory: "/code" };
const destination = { kind: "open" } as const;
/**
 * Queues one reply for the next call. It has to come before whatever triggers the sending: without
 * a reply the mock gives undefined, and the creation would end in onFailed.
 */
const answer = (terminal: object | null, error: string | null = null) =>
  createTerminal.mockResolvedValueOnce({ terminal, error, requestId: "r" } as never);

beforeEach(() => vi.clearAllMocks());

test("one that was asked for too early is made once, however much changes at the same time", async () => {
  const creation = new TerminalCreation(waiting, events);
  creation.create({ destination });
  // Dropped, because the first request still waits; onQueued is therefore told once, not twice.
  creation.create({ destination });
  creation.update({ ...waiting, workspaceDirectory: "/code" });
  expect(events.onQueued).toHaveBeenCalledTimes(1);
  answer({ id: "t" });
  creation.update(ready);
  // The request left the waiting slot when it was sent, so a second update finds nothing to send.
  // The create that follows is refused because the first is still under way.
  creation.update({ ...ready });
  creation.create({ destination });
  await vi.waitFor(() => expect(creation.isBusy).toBe(false));
  expect(createTerminal).toHaveBeenCalledTimes(1);
  expect(events.onCreated).toHaveBeenCalledTimes(1);
});

test("a profile's program is started without a prompt; a refusal is told, and frees the way", async () => {
  const creation = new TerminalCreation(ready, events);
  answer(null, "No room");
  const profile = { id: "p", name: "Codex", command: "codex", args: ["-m", "o3", "{{{prompt}}}"] };
  creation.create({ destination, profile });
  await vi.waitFor(() => expect(events.onFailed).toHaveBeenCalledWith("No room"));
  // The prompt is empty here, so the argument that is nothing but the sentinel falls away, and "-m
  // o3" stays.
  expect(createTerminal).toHaveBeenCalledWith("/code", "Codex", undefined, {
    command: "codex",
    args: ["-m", "o3"],
    workspaceId: "w",
  });
  // No further wait is needed: the busy flag is cleared in the same run that calls onFailed.
  expect(creation.isBusy).toBe(false);
});

test("a workspace without a directory gets none, not even later", () => {
  const creation = new TerminalCreation(waiting, events);
  creation.create({ destination });
  creation.update({ ...waiting, isMissingDirectory: true });
  expect(events.onPathUnavailable).toHaveBeenCalledTimes(1);
  // The request was given up together with onPathUnavailable, so a place that is ready later has
  // nothing to carry out.
  creation.update(ready);
  expect(createTerminal).not.toHaveBeenCalled();
});
