import { createDeferred, type Deferred } from "../../src/base/deferred.ts";
import { newId } from "../../src/base/random.ts";
import type {
  BrowserAutomationCommand,
  BrowserAutomationCommandName,
  BrowserAutomationExecuteRequest,
  BrowserAutomationExecuteResponse,
} from "../../src/protocol/browser-automation.ts";
import type { DaemonConfig } from "./daemon-config.ts";

type Answer = BrowserAutomationExecuteResponse["payload"];

/** A desktop window whose browser tabs agents may use. */
export interface BrowserHost {
  commands: readonly BrowserAutomationCommandName[];
  ask: (request: BrowserAutomationExecuteRequest) => void;
}

/** Who asks, and where it works. */
export type BrowserUser = Pick<BrowserAutomationExecuteRequest, "agentId" | "cwd" | "workspaceId">;

/** Long enough for a page that loads slowly. */
const patience = 30_000;

const refuse = (requestId: string, code: string, message: string): Answer => ({
  requestId,
  ok: false,
  error: { code, message, retryable: true },
});

/** Brings what agents want of browser tabs to the windows that have them. */
export class BrowserHosts {
  readonly #config: DaemonConfig;
  /** The newest last. */
  readonly #hosts = new Set<BrowserHost>();
  readonly #waiting = new Map<string, { host: BrowserHost; answer: Deferred<Answer> }>();

  constructor(config: DaemonConfig) {
    this.#config = config;
  }

  /** Gives back what takes the window away again. */
  add(host: BrowserHost): () => void {
    this.#hosts.add(host);
    return () => {
      this.#hosts.delete(host);
      for (const [requestId, waiting] of this.#waiting)
        if (waiting.host === host)
          waiting.answer.resolve(refuse(requestId, "browser_unsupported", "The desktop window has gone."));
    };
  }

  /** Does nothing when the request is no longer waited for. */
  answer(answer: Answer): void {
    this.#waiting.get(answer.requestId)?.answer.resolve(answer);
  }

  /** Has the newest window do it, or the one that has the tab. Fails with what the last of them said. */
  async use(user: BrowserUser, command: BrowserAutomationCommand): Promise<Record<string, unknown>> {
    if (!this.#config.value.browserTools.enabled) throw new Error("Browser tools are switched off on this host.");
    let refusal = "No desktop window with browser tabs is connected to this host.";
    for (const host of [...this.#hosts].toReversed()) {
      if (!host.commands.includes(command.command)) continue;
      const answer = await this.#ask(host, user, command);
      if (answer.ok) return answer.result;
      refusal = answer.error.message;
      if (answer.error.code !== "browser_tab_not_found") break;
    }
    throw new Error(refusal);
  }

  async #ask(host: BrowserHost, user: BrowserUser, command: BrowserAutomationCommand): Promise<Answer> {
    const requestId = newId();
    const answer = createDeferred<Answer>();
    this.#waiting.set(requestId, { host, answer });
    const late = refuse(requestId, "browser_timeout", "The desktop window has not answered.");
    const timer = setTimeout(() => answer.resolve(late), patience);
    try {
      host.ask({ type: "browser.automation.execute.request", requestId, ...user, command });
      return await answer.promise;
    } finally {
      clearTimeout(timer);
      this.#waiting.delete(requestId);
    }
  }
}
