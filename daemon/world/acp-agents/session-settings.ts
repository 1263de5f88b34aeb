import type {
  ClientConnection,
  SessionConfigOption,
  SessionUpdate,
  SetSessionConfigOptionRequest,
} from "@agentclientprotocol/sdk";
import {
  findModelOption,
  findModeOption,
  findThinkingOption,
  listValues,
  type SessionOptions,
} from "./describe-options.ts";

type Value = string | boolean | null | undefined;

/** What can be chosen in a session, and how its program wants to hear of a choice: older ones have ways of their own. */
export class SessionSettings {
  readonly sessionId: string;
  readonly #connection: ClientConnection;
  #options: SessionOptions;

  constructor(connection: ClientConnection, sessionId: string, options: SessionOptions) {
    this.sessionId = sessionId;
    this.#connection = connection;
    this.#options = options;
  }

  /** As they are by now. */
  get options(): SessionOptions {
    return this.#options;
  }

  /** The agent itself has chosen otherwise. */
  hear(update: Extract<SessionUpdate, { sessionUpdate: "current_mode_update" | "config_option_update" }>): void {
    if (update.sessionUpdate === "config_option_update") {
      this.#options = { ...this.#options, configOptions: update.configOptions };
    } else if (this.#options.modes) this.#options.modes.currentModeId = update.currentModeId;
  }

  /** Also asks for a model that is not listed: only the agent knows whether it can have it. */
  async setModel(modelId: string): Promise<void> {
    const { models } = this.#options;
    const option = findModelOption(this.#options);
    // Of programs that know both ways, Claude's adapter takes a model that it does not list only in the older one.
    if (models) {
      await this.#connection.agent.request("session/set_model", { sessionId: this.sessionId, modelId });
      this.#options = { ...this.#options, models: { ...models, currentModelId: modelId } };
    } else if (option) await this.#request(option, modelId);
  }

  /** Does nothing where there is no such mode. */
  async setMode(modeId: string | null): Promise<void> {
    const { modes } = this.#options;
    const option = findModeOption(this.#options);
    if (option) return this.#set(option, modeId);
    if (!modes || modeId === null || modeId === modes.currentModeId) return;
    if (!modes.availableModes.some(({ id }) => id === modeId)) return;
    await this.#connection.agent.request("session/set_mode", { sessionId: this.sessionId, modeId });
    this.#options = { ...this.#options, modes: { ...modes, currentModeId: modeId } };
  }

  setThinking(id: string | null | undefined): Promise<void> {
    return this.#set(findThinkingOption(this.#options), id);
  }

  /** Sets whatever else there is, as far as it can be set like this. */
  setFeature(id: string, value: Value): Promise<void> {
    return this.#set(
      this.#options.configOptions?.find((option) => option.id === id),
      value,
    );
  }

  async #set(option: SessionConfigOption | undefined, value: Value): Promise<void> {
    if (!option || value === null || value === undefined || value === option.currentValue) return;
    const isOffered = option.type === "boolean" || listValues(option).some((offered) => offered.value === value);
    if (isOffered) await this.#request(option, value);
  }

  async #request({ id: configId }: SessionConfigOption, value: string | boolean): Promise<void> {
    const choice = typeof value === "boolean" ? { type: "boolean" as const, value } : { value };
    const params: SetSessionConfigOptionRequest = { sessionId: this.sessionId, configId, ...choice };
    const { configOptions } = await this.#connection.agent.request("session/set_config_option", params);
    this.#options = { ...this.#options, configOptions };
  }
}
