import { createDeferred } from "../../base/deferred.ts";
import type { TerminalInputEvent } from "../../protocol/terminal-messages.ts";
import type { ClientCore } from "../client-core.ts";
import type { FieldsOf } from "../message-types.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";
import { observeTerminal, type ObserveTerminalOptions } from "../terminals/observe-terminal.ts";
import type { TerminalStreamMessage, TerminalStreamRouter } from "../terminals/terminal-stream-router.ts";
import { createAsk } from "./ask.ts";
import { readyOrReleased } from "./ready-or-released.ts";

type TerminalCallback = (message: TerminalStreamMessage) => void;

/** The terminals of a host. What went wrong is in the answers. */
export function terminalOperations(core: ClientCore, streams: TerminalStreamRouter) {
  const { requests, subscriptions } = core;
  const ask = createAsk(requests);

  return {
    /** Every snapshot and every update carries the whole list of the directory. */
    observeTerminals: ({
      signal,
      ...place
    }: FieldsOf<"subscribe_terminals_request"> & Pick<ObserveOptions, "signal">) =>
      subscriptions.observe("terminals_changed", { type: "subscribe_terminals_request", ...place }, { signal }),
    listTerminals: (cwd?: string, requestId?: string, { workspaceId }: { workspaceId?: string } = {}) =>
      ask({ type: "list_terminals_request", cwd, workspaceId }, requestId),

    createTerminal: (
      cwd: string,
      name?: string,
      requestId?: string,
      options?: FieldsOf<"create_terminal_request", "cwd" | "name">,
    ) => ask({ type: "create_terminal_request", ...options, cwd, name }, requestId),
    renameTerminal: ({ requestId, ...change }: FieldsOf<"terminal.rename.request"> & { requestId?: string }) =>
      ask({ type: "terminal.rename.request", ...change }, requestId),
    killTerminal: (terminalId: string, requestId?: string) =>
      ask({ type: "kill_terminal_request", terminalId }, requestId),
    /** Lines of the terminal's buffer, without their colours unless `stripAnsi` is false. */
    captureTerminal: (
      terminalId: string,
      options?: FieldsOf<"capture_terminal_request", "terminalId">,
      requestId?: string,
    ) => ask({ type: "capture_terminal_request", ...options, terminalId }, requestId),
    sendTerminalInput(terminalId: string, message: TerminalInputEvent): void {
      requests.sendSessionMessage({ type: "terminal_input", terminalId, message });
    },

    /** Hands over what the terminal shows, until it is released or the terminal exits. */
    observeTerminal: (terminalId: string, callback: TerminalCallback, options?: ObserveTerminalOptions) =>
      observeTerminal(core, streams, terminalId, callback, options),
    /** The same for callers that listen with `onTerminalStreamEvent`: gives the first answer. */
    async subscribeTerminal(terminalId: string, options?: ObserveTerminalOptions) {
      const subscription = observeTerminal(core, streams, terminalId, () => {}, options);
      return { ...(await readyOrReleased(subscription)), subscription };
    },
    onTerminalStreamEvent: (listener: TerminalCallback) => streams.onEvent(listener),
    async waitForTerminalStreamEvent(predicate: (message: TerminalStreamMessage) => boolean, timeoutMs = 5000) {
      const { promise, resolve, reject } = createDeferred<TerminalStreamMessage>();
      const remove = streams.onEvent((message) => {
        if (predicate(message)) resolve(message);
      });
      const timedOut = new Error(`Timeout waiting for terminal stream event (${timeoutMs}ms)`);
      const timer = setTimeout(() => reject(timedOut), timeoutMs);
      try {
        return await promise;
      } finally {
        clearTimeout(timer);
        remove();
      }
    },
  };
}
