import type { AgentRecord } from "../agents/agent-record.ts";
import type { Prompt } from "../agents/unheard-prompts.ts";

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
  /** The message that has brought the last news, and what was known before it. */
  #news: { carrier: Prompt | undefined; before: string } | undefined;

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

  /** What has to go along with this message; nothing when the conversation knows it all. */
  tellNews(carrier: Prompt | undefined): string {
    const text = this.#read();
    const { briefing } = this.#agent;
    if (text === briefing) return "";
    this.#news = { carrier, before: briefing };
    this.#agent.noteBriefing(text);
    if (!briefing) return text;
    return text ? `${changed}\n\n${text}` : withdrawn;
  }

  /** This message has not reached the agent, and what went along with it neither. Others may have, also later ones. */
  takeBack(carrier: Prompt | undefined): void {
    if (!this.#news || this.#news.carrier !== carrier) return;
    this.#agent.noteBriefing(this.#news.before);
    this.#news = undefined;
  }
}
