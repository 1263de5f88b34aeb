import type { DaemonClient } from "../../src/client/daemon-client.ts";
import { createAgentSnapshot } from "./agent-snapshot.ts";

const wait = (milliseconds: number) => new Promise<void>((resolve) => void setTimeout(resolve, milliseconds));
const describeAgent = (key: string) => createAgentSnapshot({ id: key, workspaceId: key });

interface Creation {
  isMade: Promise<void>;
  hasAgent: Promise<void>;
  hasFailed: boolean;
}

/** A host that makes a workspace and then its agent, once for each key. It can refuse the agent, and go away. */
export class CreatingHost {
  refuses = false;
  isAway = false;
  readonly workspaces = new Set<string>();
  /** What each agent was told first, by its key. */
  readonly prompts = new Map<string, string>();
  /** Workspaces that were asked for while the same client waited to hear what became of them: a client refuses that. */
  readonly conflicts: string[] = [];
  readonly #creations = new Map<string, Creation>();

  /** For one run of the app. */
  connect(run: { isOver: boolean }): DaemonClient {
    const { prompts, conflicts } = this;
    const isConnected = () => !this.isAway;
    const find = (kind: string, key: string) => this.#creations.get(`${kind} ${key}`);
    const begin = (kind: string, key: string, prompt: string) => this.#begin(`${kind} ${key}`, key, prompt);
    const asked = new Set<string>();
    /** What is said arrives once there is a line, unless the app has ended by then. */
    async function cross(): Promise<void> {
      while (!isConnected() && !run.isOver) await wait(20);
      if (run.isOver) await new Promise(() => {});
    }
    const client = {
      get isConnected() {
        return isConnected();
      },
      getLastServerInfoMessage: () => ({ features: { workspaceMultiplicity: true, creationLifecycle: true } }),
      async createWorkspace({ idempotencyKey: key, agent, onEvent, signal }: WorkspaceRequest) {
        const workspace = { id: key, workspaceDirectory: "/w", status: "done", scripts: [] };
        const givenUp = new Promise<never>((_resolve, reject) =>
          signal.addEventListener("abort", () => reject(new Error("Given up"))),
        );
        async function create() {
          await cross();
          if (signal.aborted) return givenUp;
          if (asked.has(key)) conflicts.push(key);
          const creation = begin("workspace", key, agent.initialPrompt);
          void creation.isMade.then(cross).then(() => signal.aborted || onEvent({ workspace }));
          const error = await creation.hasAgent.then(() => null, String);
          await cross();
          return { workspace, agent: error ? null : describeAgent(key), error };
        }
        return Promise.race([create(), givenUp]);
      },
      async createAgent({ idempotencyKey: key, initialPrompt }: { idempotencyKey: string; initialPrompt: string }) {
        await cross();
        await begin("agent", key, initialPrompt).hasAgent.finally(cross);
        return describeAgent(key);
      },
      async findCreatedAgent(kind: string, key: string) {
        asked.add(key);
        try {
          await cross();
          const creation = find(kind, key);
          await creation?.hasAgent.finally(cross);
          return creation ? describeAgent(key) : null;
        } finally {
          asked.delete(key);
        }
      },
      async fetchAgentTimeline(key: string) {
        const item = { type: "user_message", text: prompts.get(key), clientMessageId: `${key}:initial-message` };
        return { entries: [{ item }], hasOlder: false };
      },
    };
    return client as unknown as DaemonClient;
  }

  #begin(id: string, key: string, prompt: string): Creation {
    const known = this.#creations.get(id);
    if (known && !known.hasFailed) return known;
    const isMade = wait(200).then(() => void this.workspaces.add(key));
    const hasAgent = isMade.then(async () => {
      await wait(200);
      if (this.refuses) throw new Error("Refused");
      if (!this.prompts.has(key)) this.prompts.set(key, prompt);
    });
    const creation = { isMade, hasAgent, hasFailed: false };
    hasAgent.catch(() => (creation.hasFailed = true));
    this.#creations.set(id, creation);
    return creation;
  }
}

interface WorkspaceRequest {
  idempotencyKey: string;
  agent: { initialPrompt: string };
  onEvent: (creation: object) => void;
  signal: AbortSignal;
}
