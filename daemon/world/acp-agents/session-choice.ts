import type { ClientConnection, SessionUpdate } from "@agentclientprotocol/sdk";
import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import type { ProviderOffer } from "../agent-providers/provider-offers.ts";
import type { AgentRecord } from "../agents/agent-record.ts";
import {
  describeChoice,
  describeOffer,
  findModelOption,
  learnThinking,
  listValues,
  readOptions,
  type SessionAnswer,
} from "./describe-options.ts";
import { SessionSettings } from "./session-settings.ts";

type Wish = Pick<AgentSnapshotPayload, "model" | "currentModeId" | "thinkingOptionId" | "features">;

export interface ChoiceHost {
  agent: AgentRecord;
  learn: (offer: Partial<ProviderOffer>) => void;
  /** What was learned so far. */
  getOffer: () => ProviderOffer;
}

/** What an agent's program works with in its session: the model, the mode, how it thinks, and whatever else it offers. */
export class SessionChoice {
  readonly #host: ChoiceHost;
  readonly #connection: ClientConnection;
  #settings: SessionSettings;
  #isOver = false;

  constructor(host: ChoiceHost, connection: ClientConnection) {
    this.#host = host;
    this.#connection = connection;
    this.#settings = new SessionSettings(connection, "", {});
  }

  /** For a session that has just begun, or was taken up again. */
  open(sessionId: string, answer: SessionAnswer, way: "new" | "again"): void {
    const options = readOptions(answer);
    this.#settings = new SessionSettings(this.#connection, sessionId, options);
    const { getOffer, learn } = this.#host;
    const known = getOffer();
    // What is chosen in an older one need not be what new ones begin with, but is better than nothing.
    const isWanted = way === "new" || known.models.length + known.modes.length === 0;
    if (isWanted) learn(describeOffer(options, known));
  }

  /** From now on nothing is told of it any more. */
  end(): void {
    this.#isOver = true;
  }

  /** The agent itself has chosen otherwise. */
  hear(update: Extract<SessionUpdate, { sessionUpdate: "current_mode_update" | "config_option_update" }>): void {
    this.#settings.hear(update);
    this.#publish();
  }

  /** Has the agent take over what was chosen for it, as far as it offers that. */
  async choose({ model, thinkingOptionId, currentModeId, features }: Wish): Promise<void> {
    const settings = this.#settings;
    try {
      await this.#chooseModel(model);
      await settings.setThinking(thinkingOptionId);
      await settings.setMode(currentModeId);
      this.#tellOfOtherMode(currentModeId);
      for (const { id, value } of features ?? []) await settings.setFeature(id, value);
    } finally {
      this.#publish();
    }
  }

  /** A person may have added a model that the agent does not list. */
  async #chooseModel(wish: string | null): Promise<void> {
    const settings = this.#settings;
    const option = findModelOption(settings.options);
    if (!wish || wish === option?.currentValue) return;
    const isListed = option && listValues(option).some(({ value }) => value === wish);
    if (isListed) return settings.setModel(wish);
    await settings.setModel(wish).catch(() => {});
    const taken = findModelOption(settings.options)?.currentValue;
    if (taken === wish || this.#isOver) return;
    const end = taken ? `It works with "${taken}".` : "It works with one of its own choice.";
    this.#host.agent.warn(`The agent does not take the model "${wish}". ${end}`);
  }

  /** The mode says what the agent may do without a question. */
  #tellOfOtherMode(wish: string | null): void {
    const { currentModeId: taken } = describeChoice(this.#settings.options);
    if (!wish || taken === wish || this.#isOver) return;
    const end = taken ? `It works in "${taken}".` : "It has no modes.";
    this.#host.agent.warn(`The agent does not have the mode "${wish}". ${end}`);
  }

  #publish(): void {
    if (this.#isOver) return;
    const { agent, learn, getOffer } = this.#host;
    const { options, sessionId } = this.#settings;
    learn({ models: learnThinking(getOffer().models, options) });
    const choice = describeChoice(options);
    const { model, currentModeId: modeId } = choice;
    const { provider } = agent.snapshot;
    agent.change({ ...choice, runtimeInfo: { provider, sessionId, model, modeId } });
  }
}
