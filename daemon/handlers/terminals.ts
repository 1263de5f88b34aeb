/*
 * Answers a client's requests about terminals: listing, opening, renaming, ending, reading and
 * typing. Two kinds of following run through it. A list follower gets the whole list again when a
 * terminal in its place changes, and a viewer of one terminal gets binary frames marked with a
 * slot number. The slots in use are kept per client context in terminalSlots, and one is taken
 * before the stream starts and given back when it stops. Both kinds are registered under an id
 * built from the place or the terminal, so that the older unsubscribe requests can find them
 * again.
 */
import { toErrorMessage } from "../../src/base/error-message.ts";
import { utf8ToBytes } from "@noble/ciphers/utils.js";
import { encodeTerminalStreamFrame, TerminalStreamOpcode } from "../../src/protocol/wire/terminal-stream-frame.ts";
import type { Follow, MessageFamily } from "../sessions/message-family.ts";
import type { ShowView, TerminalView } from "../world/terminals/viewer.ts";
import { isIn, type TerminalPlace } from "../world/terminals/terminals.ts";
import type { World } from "../world/world.ts";

/**
 * A snapshot isn't listed here because its frame carries a state and not bytes of text, so
 * encodeView builds that one apart.
 */
const opcodes = { restore: TerminalStreamOpcode.Restore, output: TerminalStreamOpcode.Output };
/**
 * Slots run from 0 to 255.
 */
const mostSlots = 256;

function encodeView(slot: number, view: TerminalView): Uint8Array {
  return encodeTerminalStreamFrame(
    view.type === "snapshot"
      ? { opcode: TerminalStreamOpcode.Snapshot, slot, state: view.state }
      : { opcode: opcodes[view.type], slot, data: utf8ToBytes(view.text) },
  );
}

/** By which older clients, which have no ids for it, know what they follow. */
const listId = ({ cwd, workspaceId }: TerminalPlace) => `terminals ${workspaceId ?? ""} ${cwd}`;
/**
 * Subscribing and unsubscribing must build the same string, or the release finds nothing.
 */
const streamId = (terminalId: string) => `terminal ${terminalId}`;

function followList({ terminals }: World, place: TerminalPlace & { cwd: string }): Follow {
  return (push) =>
    terminals.changes.add(({ info }) => {
      // The changed terminal decides whether anything is sent, but what goes out is the full list
      // of the place, so a client can replace its list and needs no merging.
      if (isIn(info, place)) {
        push({ type: "terminals_changed", payload: { ...place, terminals: terminals.list(place) } });
      }
    });
}

export const terminals: MessageFamily = {
  features: ["workspaceTerminals", "terminal-restore-modes", "terminal-input-mode-replay", "terminal-size-ownership"],
  handlers: {
    list_terminals_request: ({ cwd, workspaceId }, { world }) => ({
      cwd,
      terminals: world.terminals.list({ cwd, workspaceId }),
    }),
    subscribe_terminals_request({ requestId, cwd, workspaceId }, { world, subscribe, send }) {
      const place = { cwd, workspaceId };
      // Following starts before the list is read for the answer, so a change that comes later than
      // this list is pushed.
      const subscriptionId = subscribe(followList(world, place), listId(place));
      const payload = { requestId, subscriptionId, ...place, terminals: world.terminals.list(place) };
      send({ type: "terminals_changed", payload });
      return undefined;
    },
    unsubscribe_terminals_request(place, { release }) {
      release(listId(place));
    },

    async create_terminal_request({ cwd, workspaceId, name, command, args, size }, { world }) {
      const { entries } = world.workspaces.directory;
      // Without a workspace id, the first workspace whose directory equals cwd exactly is used. A
      // folder inside a workspace matches none, and the terminal is then created with no
      // workspace.
      const workspace = workspaceId ?? entries.find(({ workspaceDirectory }) => workspaceDirectory === cwd)?.id;
      try {
        const wanted = { cwd, workspaceId: workspace, name, command, args, size };
        return { terminal: (await world.terminals.create(wanted)).info, error: null };
      } catch (error) {
        // A failed start is returned as text with a null terminal, so the request itself still
        // succeeds.
        return { terminal: null, error: toErrorMessage(error) };
      }
    },
    "terminal.rename.request"({ terminalId, title }, { world }) {
      world.terminals.get(terminalId).rename(title.trim());
      return { success: true, error: null };
    },
    kill_terminal_request: ({ terminalId }, { world }) => ({ terminalId, success: world.terminals.kill(terminalId) }),
    capture_terminal_request({ terminalId, start, end, stripAnsi }, { world }) {
      // The flag is turned round: readLines is told whether to keep the styling, the client says
      // whether to strip it.
      const lines = world.terminals.get(terminalId).readLines(!stripAnsi);
      // The bounds work as in Array.slice: end is left out, and negative numbers count from the
      // end. Of 100 lines, a start of -10 with no end gives the last ten, while totalLines remains
      // 100.
      return { terminalId, lines: lines.slice(start, end), totalLines: lines.length };
    },

    subscribe_terminal_request({ terminalId, restore }, { world, client, terminalSlots, subscribe, whenRead }) {
      const terminal = world.terminals.find(terminalId);
      if (!terminal) return { terminalId, error: "This terminal has ended. Open a new one." };
      // The lowest free number is taken. With 0, 1 and 3 in use this gives 2; with all 256 in use
      // it gives undefined.
      const slot = Array.from({ length: mostSlots }, (_, number) => number).find(
        (number) => !terminalSlots.has(number),
      );
      if (slot === undefined) return { terminalId, error: "Too many terminals are open." };
      terminalSlots.add(slot);
      const subscriptionId = subscribe((push) => {
        const show: ShowView = (view, onRead) => {
          // The frame goes out before whenRead gets the callback, so that the callback belongs to
          // output that has already been pushed.
          push(encodeView(slot, view));
          whenRead(onRead);
        };
        // These run in this order when following ends. The slot is freed last, after the terminal
        // has been detached, so that no frame of this terminal can turn up under a number that
        // another one has been given.
        const stops = [
          terminal.attach({ client, restore, show }),
          terminal.end.add(() => push({ type: "terminal_stream_exit", payload: { terminalId } })),
          () => terminal.disown(client),
          () => terminalSlots.delete(slot),
        ];
        return () => stops.forEach((stop) => stop());
      }, streamId(terminalId));
      return { terminalId, slot, subscriptionId, error: null };
    },
    unsubscribe_terminal_request({ terminalId }, { release }) {
      release(streamId(terminalId));
    },
    terminal_input({ terminalId, message }, { world, client }) {
      world.terminals.get(terminalId).input(message, client);
    },
  },
  events: {
    terminal_attention_required:
      ({ terminals: all }) =>
      (push) =>
        all.alarms.add(({ terminal, call: { reason, text: body } }) => {
          const { id: terminalId, cwd, workspaceId, title, name } = terminal.info;
          // A terminal without a title of its own is announced by its name.
          const texts = { title: title ?? name, body };
          push({
            type: "terminal_attention_required",
            payload: { terminalId, cwd, workspaceId, reason, ...texts, shouldNotify: true },
          });
        }),
  },
};
