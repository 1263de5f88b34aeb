import type { SessionUpdate } from "@agentclientprotocol/sdk";
import { newId } from "../../../src/base/random.ts";
import type { AgentRecord } from "../agents/agent-record.ts";
import { Turn } from "../agents/turn.ts";
import { describeContent } from "./describe-content.ts";
import { TurnReports } from "./turn-reports.ts";

/** Writes down a conversation that its agent plays back. */
export class Replay {
  readonly #agent: AgentRecord;
  /** What the person has said, as far as it has come. */
  #question = "";
  #answer: TurnReports | undefined;

  constructor(agent: AgentRecord) {
    this.#agent = agent;
  }

  hear(update: SessionUpdate): void {
    if (update.sessionUpdate === "user_message_chunk") {
      this.#answer?.end("completed");
      this.#answer = undefined;
      this.#question += describeContent(update.content);
      return;
    }
    this.#tellQuestion();
    this.#answer ??= new TurnReports(new Turn(this.#agent), {
      agent: this.#agent,
      findTerminal: () => undefined,
      failed: (error) => console.error(`[Replay] ${this.#agent.id}:`, error),
    });
    this.#answer.hear(update);
  }

  end(): void {
    this.#tellQuestion();
    this.#answer?.end("completed");
  }

  #tellQuestion(): void {
    if (this.#question) this.#agent.record({ type: "user_message", text: this.#question, messageId: newId() });
    this.#question = "";
  }
}
