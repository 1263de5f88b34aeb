import { toErrorMessage } from "../../src/base/error-message.ts";
import { Listeners } from "../../src/base/listeners.ts";
import type { CreationSnapshot } from "../../src/protocol/creation-records.ts";

type Kind = CreationSnapshot["kind"];
/** What is new, each time that the creation has come further. */
export type Advance = (news: Partial<CreationSnapshot> & Pick<CreationSnapshot, "phase">) => void;

const remembered = 1000;

/** One agent or workspace on its way into being. */
export class Creation {
  readonly updates = new Listeners<CreationSnapshot>();
  /** Resolves with the last snapshot, also when the creation has failed. */
  readonly done: Promise<CreationSnapshot>;
  #snapshot: CreationSnapshot;

  constructor(kind: Kind, idempotencyKey: string, make: (advance: Advance) => Promise<void>) {
    const nothing = { workspaceId: null, agentId: null, error: null };
    this.#snapshot = { kind, idempotencyKey, revision: 1, phase: "accepted", ...nothing };
    this.done = this.#make(make);
  }

  get snapshot(): CreationSnapshot {
    return this.#snapshot;
  }

  async #make(make: (advance: Advance) => Promise<void>): Promise<CreationSnapshot> {
    const advance: Advance = (news) => {
      this.#snapshot = { ...this.#snapshot, ...news, revision: this.#snapshot.revision + 1 };
      this.updates.call(this.#snapshot);
    };
    try {
      await make(advance);
      advance({ phase: "completed" });
    } catch (error) {
      const { workspaceId, agentId } = this.#snapshot;
      const failedStage = agentId ? "prompt" : workspaceId || this.#snapshot.kind === "agent" ? "agent" : "workspace";
      advance({ phase: "failed", error: toErrorMessage(error), failedStage });
    }
    return this.#snapshot;
  }
}

/** Creations by the keys that clients chose, so that a repeated request joins the first one. */
export class Creations {
  readonly #creations = new Map<string, Creation>();

  /** Resolves when none of them is under way. */
  get settled(): Promise<unknown> {
    return Promise.all([...this.#creations.values()].map(({ done }) => done));
  }

  get(kind: Kind, key: string): Creation | undefined {
    return this.#creations.get(`${kind} ${key}`);
  }

  /** The one that is there, or a new one. A failed one can be tried again. */
  start(kind: Kind, key: string, make: (advance: Advance) => Promise<void>): Creation {
    const known = this.get(kind, key);
    if (known && known.snapshot.phase !== "failed") return known;
    const creation = new Creation(kind, key, make);
    const [oldest] = this.#creations.keys();
    if (oldest && this.#creations.size >= remembered) this.#creations.delete(oldest);
    this.#creations.set(`${kind} ${key}`, creation);
    return creation;
  }
}
