import { concatBytes, utf8ToBytes } from "@noble/ciphers/utils.js";
import { TerminalStateSchema, type TerminalState } from "../terminal-records.ts";
import { BinaryFrameFamily, decodeJson } from "./binary-frame.ts";

// Layout: family, opcode, the slot that the daemon gave the subscription, the content.

export const TerminalStreamOpcode = { Output: 1, Snapshot: 2, Restore: 3 } as const;

/** What a terminal shows: new output, its whole screen, or output that draws it on a cleared screen. */
export type TerminalStreamFrame =
  | {
      opcode: typeof TerminalStreamOpcode.Output | typeof TerminalStreamOpcode.Restore;
      slot: number;
      data: Uint8Array;
    }
  | { opcode: typeof TerminalStreamOpcode.Snapshot; slot: number; state: TerminalState };

export function encodeTerminalStreamFrame(frame: TerminalStreamFrame): Uint8Array {
  const head = Uint8Array.of(BinaryFrameFamily.Terminal, frame.opcode, frame.slot);
  return concatBytes(head, "state" in frame ? utf8ToBytes(JSON.stringify(frame.state)) : frame.data);
}

/** Nothing for any other frame, or a broken one. The data is a view of the given bytes. */
export function decodeTerminalStreamFrame(bytes: Uint8Array): TerminalStreamFrame | undefined {
  const [family, opcode, slot] = bytes;
  if (family !== BinaryFrameFamily.Terminal || slot === undefined) return undefined;
  const content = bytes.subarray(3);
  if (opcode === TerminalStreamOpcode.Output || opcode === TerminalStreamOpcode.Restore) {
    return { opcode, slot, data: content };
  }
  const state = opcode === TerminalStreamOpcode.Snapshot ? decodeJson(TerminalStateSchema, content) : undefined;
  return state && { opcode: TerminalStreamOpcode.Snapshot, slot, state };
}
