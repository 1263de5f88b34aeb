/*
 * Runs the controller against a made-up host that keeps one log for both sides: what the
 * controller asks of the host and what it tells its owner land in the same list, so the order
 * between the two can be compared. The tests play the host through `streams` and `answers`, both
 * indexed by the order in which terminals were followed, and empty the log with `take` between
 * steps.
 */
import { expect, test, vi } from "vitest";
import { createDeferred } from "@/base/deferred";
import type { TerminalStreamMessage } from "@/client/terminals/terminal-stream-router";
import type { SessionOutboundMessage } from "@/protocol/session-messages";
import { TerminalStreamController, type TerminalClient } from "./terminal-stream-controller";

/** Writes down in what order a host hears what, and lets it answer. */
function createHost() {
  const log: unknown[] = [];
  const streams: { say: (message: TerminalStreamMessage) => void; exit: (error?: string) => void }[] = [];
  const answers: ReturnType<typeof createDeferred<{ error: string | null }>>[] = [];
  const client = {
    sendTerminalInput: (id: string, message: object) => void log.push([id, message]),
    observeTerminal(terminalId: string, say: (message: TerminalStreamMessage) => void, options: unknown) {
      log.push(["follow", terminalId, options]);
      const answer = createDeferred<{ error: string | null }>();
      answers.push(answer);
      let hear: ((message: SessionOutboundMessage) => void) | undefined;
      // Does nothing until the controller has subscribed, since `hear` is unset before that.
      const exit = (error?: string) => hear?.({ type: "terminal_stream_exit", payload: { terminalId, error } });
      streams.push({ say, exit });
      return {
        subscriptionId: undefined,
        ready: answer.promise,
        subscribe: ({ update }: { update: (message: SessionOutboundMessage) => void }) => {
          // Stays set even after a release, so a stream that was left can still speak and the
          // controller itself has to ignore it.
          hear = update;
          return () => {};
        },
        // The entry is written during the call, not after a wait, so it keeps its true place ahead
        // of the next status.
        release: async () => void log.push(["release", terminalId]),
      };
    },
  } as unknown as TerminalClient;
  const say = (...words: unknown[]) => log.push(words);
  const controller = new TerminalStreamController({
    client,
    getPreferredSize: () => ({ rows: 24, cols: 80 }),
    onSnapshot: ({ terminalId }) => say("snapshot", terminalId),
    onRestore: ({ data }) => say("restore", data.length),
    onOutput: ({ data }) => say("output", data.length),
    onExit: (terminalId) => say("exit", terminalId),
    onStatusChange: ({ terminalId, isAttaching, error }) => say("status", terminalId, isAttaching, error),
  });
  const take = () => log.splice(0);
  return { controller, streams, answers, take };
}
const claim = { type: "resize", rows: 24, cols: 80, intent: "claim" };
const data = Uint8Array.of(65);

test("leaves one terminal before it claims and follows the next, and hears nothing late", async () => {
  const { controller, streams, answers, take } = createHost();
  // The controller starts with null, so this leaves no entry, and neither does the second request
  // for "a".
  controller.setTerminal({ terminalId: null });
  controller.setTerminal({ terminalId: "a" });
  controller.setTerminal({ terminalId: "a" });
  expect(take()).toEqual([
    ["status", "a", true, null],
    ["a", claim],
    ["follow", "a", undefined],
  ]);
  controller.setTerminal({ terminalId: "b" });
  expect(take()).toEqual([
    ["release", "a"],
    ["status", "b", true, null],
    ["b", claim],
    ["follow", "b", undefined],
  ]);
  // Three late events from "a": the refusal and the exit fail because its subscription is no
  // longer held, the output because its id is not "b".
  answers[0]!.reject(new Error("late"));
  streams[0]!.say({ terminalId: "a", type: "output", data });
  streams[0]!.exit();
  answers[1]!.resolve({ error: null });
  await vi.waitFor(() => expect(take()).toEqual([["status", "b", false, null]]));
  streams[1]!.say({ terminalId: "b", type: "restore", data });
  // A chunk without bytes is dropped, so the list below has no output entry for it.
  streams[1]!.say({ terminalId: "b", type: "output", data: new Uint8Array() });
  controller.dispose();
  streams[1]!.say({ terminalId: "b", type: "output", data });
  controller.setTerminal({ terminalId: "c" });
  expect(take()).toEqual([
    ["restore", 1],
    ["release", "b"],
    ["status", null, false, null],
  ]);
});

// Each row is one way to lose a terminal, with the error that the status then carries. The empty
// text in the first row counts as a plain end.
test.each([
  ["its end", ({ streams }: ReturnType<typeof createHost>) => streams[0]!.exit(""), "Terminal exited"],
  ["a broken stream", ({ streams }: ReturnType<typeof createHost>) => streams[0]!.exit("Too slow"), "Too slow"],
  ["a refusal", ({ answers }: ReturnType<typeof createHost>) => answers[0]!.reject(new Error("Gone")), "Gone"],
  ["an answer without it", ({ answers }: ReturnType<typeof createHost>) => answers[0]!.resolve({ error: "No" }), "No"],
])("after %s the same terminal can be asked for again", async (_what, happen, error) => {
  const host = createHost();
  host.controller.setTerminal({ terminalId: "a" });
  host.take();
  happen(host);
  const heard: unknown[] = [];
  // Each try empties the log, so the entries are gathered in `heard`. While nothing has come,
  // `push` gives 0, the check fails on that and is tried again.
  await vi.waitFor(() => expect(heard.push(...host.take()) && heard).toContainEqual(["status", "a", false, error]));
  expect(heard.some((entry) => (entry as unknown[])[0] === "exit")).toBe(error === "Terminal exited");
  host.controller.setTerminal({ terminalId: "a" });
  expect(host.take()).toContainEqual(["follow", "a", undefined]);
});
