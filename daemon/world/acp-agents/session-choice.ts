import type {
  ClientConnection,
  SessionConfigOption,
  SessionUpdate,
  SetSessionConfigOptionRequest,
} from "@agentclientprotocol/sdk";
import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import type { ProviderOffer } from "../agent-providers/provider-offers.ts";
import type { AgentRecord } from "../agents/agent-record.ts";
import {
  describeChoice,
  describeOffer,
  findModelOption,
  findModeOption,
  findThinkingOption,
  learnThinking,
  listValues,
  type SessionOptions,
} from "./describe-options.ts";
import { readModels } from "./older-models.ts";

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
  #sessionId = "";
  #options: SessionOptions = {};
  #isOver = false;

  constructor(host: ChoiceHost, connection: ClientConnection) {
    this.#host = host;
    this.#connection = connection;
  }

  /** For a session that has just begun, or was taken up again. */
  open(
    sessionId: string,
    answer: SessionOptions & { _meta?: Record<string, unknown> | null },
    way: "new" | "again",
  ): void {
    this.#sessionId = sessionId;
    this.#options = { ...answer, models: readModels(answer) };
    const { getOffer, learn } = this.#host;
    const known = getOffer();
    // What is chosen in an older one need not be what new ones begin with, but is better than nothing.
    const isWanted = way === "new" || known.models.length + known.modes.length === 0;
    if (isWanted) learn(describeOffer(this.#options, known));
  }

  /** From now on nothing is told of it any more. */
  end(): void {
    this.#isOver = true;
  }

  /** The agent itself has chosen otherwise. */
  hear(update: Extract<SessionUpdate, { sessionUpdate: "current_mode_update" | "config_option_update" }>): void {
    if (update.sessionUpdate === "config_option_update") {
      this.#options = { ...this.#options, configOptions: update.configOptions };
    } else if (this.#options.modes) this.#options.modes.currentModeId = update.currentModeId;
    this.#publish();
  }

  /** Has the agent take over what was chosen for it, as far as it offers that. */
  async choose(wish: Wish): Promise<void> {
    try {
      await this.#chooseModel(wish.model);
      await this.#set(findThinkingOption(this.#options), wish.thinkingOptionId);
      await this.#set(findModeOption(this.#options), wish.currentModeId);
      await this.#setMode(wish.currentModeId);
      this.#tellOfOtherMode(wish.currentModeId);
      for (const { id, value } of wish.features ?? []) {
        await this.#set(
          this.#options.configOptions?.find((option) => option.id === id),
          value,
        );
      }
    } finally {
      this.#publish();
    }
  }

  /** A person may have added a model that the agent does not list. Only the agent knows whether it can have it. */
  async #chooseModel(wish: string | null): Promise<void> {
    const option = findModelOption(this.#options);
    if (!wish || wish === option?.currentValue) return;
    const isListed = option && listValues(option).some(({ value }) => value === wish);
    if (isListed) return this.#setModel(option, wish);
    if (option) await this.#setModel(option, wish).catch(() => {});
    const taken = findModelOption(this.#options)?.currentValue;
    if (taken === wish || this.#isOver) return;
    const end = taken ? `It works with "${taken}".` : "It works with one of its own choice.";
    this.#warn(`The agent does not take the model "${wish}". ${end}`);
  }

  /** The mode says what the agent may do without a question. */
  #tellOfOtherMode(wish: string | null): void {
    const { currentModeId: taken } = describeChoice(this.#options);
    if (!wish || taken === wish || this.#isOver) return;
    const end = taken ? `It works in "${taken}".` : "It has no modes.";
    this.#warn(`The agent does not have the mode "${wish}". ${end}`);
  }

  #warn(message: string): void {
    const { agent } = this.#host;
    agent.note({ type: "notification", level: "warning", message }, agent.snapshot.activeTurn?.turnId);
  }

  async #setModel(option: SessionConfigOption, modelId: string): Promise<void> {
    const { models } = this.#options;
    // Of programs that know both ways, Claude's adapter takes a model that it does not list only in the older one.
    if (!models) return this.#request(option, modelId);
    await this.#connection.agent.request("session/set_model", { sessionId: this.#sessionId, modelId });
    this.#options = { ...this.#options, models: { ...models, currentModelId: modelId } };
  }

  async #set(option: SessionConfigOption | undefined, value: string | boolean | null | undefined): Promise<void> {
    if (!option || value === null || value === undefined || value === option.currentValue) return;
    const isOffered = option.type === "boolean" || listValues(option).some((offered) => offered.value === value);
    if (isOffered) await this.#request(option, value);
  }

  async #request({ id: configId }: SessionConfigOption, value: string | boolean): Promise<void> {
    const choice = typeof value === "boolean" ? { type: "boolean" as const, value } : { value };
    const params: SetSessionConfigOptionRequest = { sessionId: this.#sessionId, configId, ...choice };
    const { configOptions } = await this.#connection.agent.request("session/set_config_option", params);
    this.#options = { ...this.#options, configOptions };
  }

  /** For agents that have their modes apart from the other options. */
  async #setMode(modeId: string | null): Promise<void> {
    const { modes } = this.#options;
    if (findModeOption(this.#options) || !modes || modeId === null || modeId === modes.currentModeId) return;
    if (!modes.availableModes.some(({ id }) => id === modeId)) return;
    await this.#connection.agent.request("session/set_mode", { sessionId: this.#sessionId, modeId });
    this.#options = { ...this.#options, modes: { ...modes, currentModeId: modeId } };
  }

  #publish(): void {
    if (this.#isOver) return;
    const { agent, learn, getOffer } = this.#host;
    learn({ models: learnThinking(getOffer().models, this.#options) });
    const choice = describeChoice(this.#options);
    const { model, currentModeId: modeId } = choice;
    const { provider } = agent.snapshot;
    agent.change({ ...choice, runtimeInfo: { provider, sessionId: this.#sessionId, model, modeId } });
  }
}
