import { Listeners } from "../../base/listeners.ts";
import type { TerminalState } from "../../protocol/terminal-records.ts";
import { TerminalStreamOpcode, type TerminalStreamFrame } from "../../protocol/wire/terminal-stream-frame.ts";

/** What a terminal shows: its whole screen, output that draws it on a cleared one, or new output. */
export type TerminalStreamMessage =
  | { terminalId: string; type: "snapshot"; state: TerminalState }
  | { terminalId: string; type: "restore" | "output"; data: Uint8Array };

type TerminalCallback = (message: TerminalStreamMessage) => void;

/** Leads the frames of terminals, which carry only a slot's number, to the listeners of the terminal in that slot. */
export class TerminalStreamRouter {
  /** By subscription: two of one terminal may share its slot. */
  readonly #attached = new Map<string, { terminalId: string; slot: number; callback: TerminalCallback }>();
  readonly #listeners: Listeners<TerminalStreamMessage>;

  /** `failed` hears what a listener throws. */
  constructor(failed: (error: unknown) => void) {
    this.#listeners = new Listeners(failed);
  }

  attach(subscriptionId: string, terminalId: string, slot: number, callback: TerminalCallback): () => void {
    this.#attached.set(subscriptionId, { terminalId, slot, callback });
    return () => void this.#attached.delete(subscriptionId);
  }

  /** Hears the messages of every terminal that is followed. */
  onEvent(listener: TerminalCallback): () => void {
    return this.#listeners.add(listener);
  }

  handleFrame(frame: TerminalStreamFrame): void {
    let message: TerminalStreamMessage | undefined;
    for (const { terminalId, slot, callback } of this.#attached.values()) {
      if (slot !== frame.slot) continue;
      message ??= toMessage(terminalId, frame);
      callback(message);
    }
    if (message) this.#listeners.call(message);
  }

  /** The connection is gone, and the slots with it. */
  clearSlots(): void {
    this.#attached.clear();
  }
}

function toMessage(terminalId: string, frame: TerminalStreamFrame): TerminalStreamMessage {
  if ("state" in frame) return { terminalId, type: "snapshot", state: frame.state };
  const type = frame.opcode === TerminalStreamOpcode.Restore ? "restore" : "output";
  return { terminalId, type, data: frame.data };
}
