/*
 * Extends the daemon client with a way to say something that outlasts lost connections, and keeps
 * the outcome of each message for a later comparison.
 */
import { setTimeout as wait } from "node:timers/promises";
import { newId } from "../../src/base/random.ts";
import { DaemonClient } from "../../src/client/daemon-client.ts";
import { DaemonConnectionError } from "../../src/client/errors.ts";
import type { ActiveTurnBehavior } from "../../src/protocol/agent-records.ts";
import type { MessageFate } from "./watched-page.ts";

const noLog = { debug() {}, info() {}, warn() {}, error() {} };

/** A client that knows nothing of the app, and sends each message until there is an answer. */
export class PlainClient extends DaemonClient {
  /** By the messages' ids. */
  readonly messages = new Map<string, MessageFate>();

  constructor(port: number) {
    const url = `ws://127.0.0.1:${port}/ws`;
    super({ url, clientId: "plain", reconnect: { maxDelayMs: 500 }, logger: noLog });
  }

  async say(agentId: string, text: string, activeTurnBehavior: ActiveTurnBehavior): Promise<void> {
    // Made once, outside the loop: a try whose answer was lost may have arrived, and the same id
    // marks the next as a repeat.
    const messageId = newId();
    while (!this.messages.has(messageId)) {
      try {
        await this.sendAgentMessage(agentId, text, { messageId, activeTurnBehavior });
        this.messages.set(messageId, "accepted");
      } catch (error) {
        // Only a lost connection leads to another try. Any other error is final and ends the loop
        // as rejected.
        if (error instanceof DaemonConnectionError) await wait(50);
        else this.messages.set(messageId, "rejected");
      }
    }
  }
}
