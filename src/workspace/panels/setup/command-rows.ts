import type { WorkspaceSetupSnapshot } from "@/protocol/workspace-records";

export type WorkspaceSetupCommand = WorkspaceSetupSnapshot["detail"]["commands"][number];

/** Which rows the person has opened and closed, by the commands' numbers. What opens by itself is not kept. */
export interface ToggledCommands {
  opened: ReadonlySet<number>;
  closed: ReadonlySet<number>;
}
export const nothingToggled: ToggledCommands = { opened: new Set(), closed: new Set() };

/** The one that runs, or the last: there one sees how it ended. */
export function resolveAutoExpandIndex(commands: readonly WorkspaceSetupCommand[]): number | undefined {
  return (commands.find(({ status }) => status === "running") ?? commands.at(-1))?.index;
}

interface RowInput {
  command: WorkspaceSetupCommand;
  error: string | null;
  /** Whether this row opens by itself. */
  isAutoExpanded: boolean;
  toggled: ToggledCommands;
}

export function buildCommandRowState({ command, error, isAutoExpanded, toggled }: RowInput) {
  const { index, status, log } = command;
  const shownError = status === "failed" ? error : null;
  const hasOpenedItself = isAutoExpanded && !toggled.closed.has(index);
  return {
    log: log.trim() ? processCarriageReturns(log) : null,
    error: shownError,
    /** There is nothing to see of a command that has just begun. */
    isExpandable: status !== "running" || log.trim() !== "" || Boolean(shownError),
    isAutoExpanded: hasOpenedItself,
    showDetail: toggled.opened.has(index) || hasOpenedItself,
  };
}

/** A row that the person has opened and closed again still opens by itself when its turn comes. */
export function toggleCommand(
  { opened, closed }: ToggledCommands,
  index: number,
  isAutoExpanded: boolean,
): ToggledCommands {
  const others = (indices: ReadonlySet<number>) => new Set([...indices].filter((other) => other !== index));
  if (isAutoExpanded) return { opened: others(opened), closed: new Set([...closed, index]) };
  return opened.has(index)
    ? { opened: others(opened), closed }
    : { opened: new Set([...opened, index]), closed: others(closed) };
}

/** As a terminal would show it: what a progress bar writes over is gone. Windows ends every line with both characters. */
export function processCarriageReturns(log: string): string {
  if (!log.includes("\r")) return log;
  return log
    .replaceAll("\r\n", "\n")
    .split("\n")
    .map((line) => line.slice(line.lastIndexOf("\r") + 1))
    .join("\n");
}

export function formatSetupDuration(milliseconds: number): string {
  if (milliseconds < 1000) return `${milliseconds}ms`;
  const seconds = Math.floor(milliseconds / 1000);
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${seconds % 60}s`;
}
