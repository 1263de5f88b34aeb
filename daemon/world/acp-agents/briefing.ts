import type { AgentRecord } from "../agents/agent-record.ts";

const changed = "The instructions of this host have changed. What they said before no longer holds. From now on:";
const withdrawn = "The instructions of this host no longer hold.";

/**
 * What the host has an agent know besides what its person says: the instructions of the settings, those of whoever made
 * the agent, and which skills there are. They can change at any time. Then the conversation hears of it with the next
 * message.
 */
export class Briefing {
  readonly #agent: AgentRecord;
  readonly #read: () => string;
  /** What was known before the last message, if that has brought news. */
  #before: string | undefined;

  constructor(agent: AgentRecord, read: () => string) {
    this.#agent = agent;
    this.#read = read;
  }

  /** For an agent that takes them as a part of its system prompt, which it gets at each start. */
  tellAtStart(): string {
    const text = this.#read();
    this.#agent.noteBriefing(text);
    return text;
  }

  /** The conversation has begun anew, and knows nothing of them. */
  forget(): void {
    this.#agent.noteBriefing("");
  }

  /** What has to go along with the next message; nothing when the conversation knows it all. */
  tellNews(): string {
    const text = this.#read();
    const { briefing } = this.#agent;
    this.#before = text === briefing ? undefined : briefing;
    if (text === briefing) return "";
    this.#agent.noteBriefing(text);
    if (!briefing) return text;
    return text ? `${changed}\n\n${text}` : withdrawn;
  }

  /** The last message has not reached the agent, and what went along with it neither. */
  takeBack(): void {
    if (this.#before !== undefined) this.#agent.noteBriefing(this.#before);
    this.#before = undefined;
  }
}
