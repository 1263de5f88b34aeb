/*
 * Edits the cached terminal list ahead of the host. Each function builds a new list and leaves the
 * given one as it was; adding also works with no list cached, and replaces an entry of the same
 * id.
 */
import type { TerminalInfo } from "@/protocol/terminal-records";
import type { TerminalList } from "./workspace-terminals-query";

type TerminalEntry = TerminalList["terminals"][number];
type CreatedTerminal = Pick<TerminalInfo, "id" | "name" | "title">;

/** For `setQueryData`: takes a terminal out before the host tells that it is gone. */
export function removeTerminalFromPayload(terminalId: string) {
  return (list: TerminalList | undefined): TerminalList | undefined =>
    list && { ...list, terminals: list.terminals.filter(({ id }) => id !== terminalId) };
}

/** Shows a new terminal before the host's list does. */
export function upsertCreatedTerminalPayload({
  current,
  terminal,
  workspaceDirectory,
}: {
  current: TerminalList | undefined;
  terminal: CreatedTerminal;
  workspaceDirectory: string | null;
}): TerminalList {
  // An empty `cwd` gives way to the workspace's directory too; without either, the field is left
  // out.
  const cwd = current?.cwd || workspaceDirectory;
  return {
    ...(cwd && { cwd }),
    terminals: upsertTerminalListEntry({ terminals: current?.terminals ?? [], terminal }),
    requestId: current?.requestId ?? `terminal-create-${terminal.id}`,
  };
}

export function upsertTerminalListEntry({
  terminals,
  terminal: { id, name, title },
}: {
  terminals: readonly TerminalEntry[];
  terminal: CreatedTerminal;
}): TerminalEntry[] {
  // An empty title is left out, so replacing an entry also takes its old title away.
  const entry = { id, name, ...(title && { title }) };
  const index = terminals.findIndex((terminal) => terminal.id === id);
  return index < 0 ? [...terminals, entry] : terminals.with(index, entry);
}
