type Commit = (times: ReadonlyMap<string, Date>) => void;

/** Long enough to gather what a working agent reports, too short to be noticed. */
const GATHER_MS = 100;

/** Gathers when agents last did something, so that a burst of reports changes the store once. */
export class AgentLastActivityCoalescer {
  #pending = new Map<string, Date>();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #commit: Commit = () => {};

  setCommitter(commit: Commit): void {
    this.#commit = commit;
  }

  enqueue(agentId: string, time: Date): void {
    const known = this.#pending.get(agentId);
    if (!known || known < time) this.#pending.set(agentId, time);
    this.#timer ??= setTimeout(() => this.flushNow(), GATHER_MS);
  }

  flushNow(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (this.#pending.size === 0) return;
    const times = this.#pending;
    this.#pending = new Map();
    this.#commit(times);
  }

  deletePending(agentId: string): void {
    this.#pending.delete(agentId);
  }
}

export function createAgentLastActivityCoalescer(): AgentLastActivityCoalescer {
  return new AgentLastActivityCoalescer();
}
