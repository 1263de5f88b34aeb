import type { SessionUpdate } from "@agentclientprotocol/sdk";
import { newId } from "../../../src/base/random.ts";
import type { AgentRecord } from "../agents/agent-record.ts";
import { Turn } from "../agents/turn.ts";
import { describeContent } from "./describe-content.ts";
import { TurnReports } from "./turn-reports.ts";

/** Writes down a conversation that its agent plays back. */
export class Replay {
  readonly #agent: AgentRecord;
  /** What the person has said, as far as it has come. Not all agents tell where a message ends. */
  #question: string[] = [];
  #messageId: string | null | undefined;
  #answer: TurnReports | undefined;

  constructor(agent: AgentRecord) {
    this.#agent = agent;
  }

  hear(update: SessionUpdate): void {
    if (update.sessionUpdate === "user_message_chunk") {
      this.#answer?.end("completed");
      this.#answer = undefined;
      if (update.messageId !== this.#messageId) this.#tellQuestion();
      this.#messageId = update.messageId;
      const { audience } = update.content.annotations ?? {};
      if (!audience || audience.includes("user")) this.#question.push(describeContent(update.content));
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
    const text = withoutMarks(this.#question.join("\n\n"));
    if (text) this.#agent.record({ type: "user_message", text, messageId: newId() });
    this.#question = [];
  }
}

const mark = "<command-(?:name|message|args)>[^]*?</command-(?:name|message|args)>";
const command = String.raw`${mark}(?:\s*${mark})*`;
const ownAnswer = String.raw`\s*<local-command-(stdout|stderr)>[^]*?</local-command-\1>`;
const readMark = (text: string, name: string) => text.split(new RegExp(`</?command-${name}>`))[1] ?? "";

/**
 * Claude keeps the commands that it was given among its person's words, in marks of its own. Those that its program has
 * answered by itself were no part of the conversation.
 */
const withoutMarks = (text: string) =>
  text
    .replaceAll(/<local-command-caveat>[^]*?<\/local-command-caveat>/g, "")
    .replaceAll(new RegExp(command + ownAnswer, "g"), "")
    .replaceAll(new RegExp(command, "g"), (marks) => `${readMark(marks, "name")} ${readMark(marks, "args")}`.trimEnd())
    .trim();
