import type { WorkspaceSetupSnapshot } from "@/protocol/workspace-records";

export type SetupCommand = WorkspaceSetupSnapshot["detail"]["commands"][number];

/** Which rows the person has opened and closed, by the commands' numbers. What opens by itself is not kept. */
export interface ToggledCommands {
  opened: ReadonlySet<number>;
  closed: ReadonlySet<number>;
}
export const nothingToggled: ToggledCommands = { opened: new Set(), closed: new Set() };

/** The one that runs, or the last: there one sees how it ended. */
export function resolveAutoExpandIndex(commands: readonly SetupCommand[]): number | undefined {
  return (commands.find(({ status }) => status === "running") ?? commands.at(-1))?.index;
}

interface RowInput {
  command: SetupCommand;
  error: string | null;
  isAutoExpanded: boolean;
  toggled: ToggledCommands;
}

export function buildCommandRowState({ command, error, isAutoExpanded, toggled }: RowInput) {
  const { index, status, log } = command;
  const shownError = status === "failed" ? error : null;
  return {
    log: log.trim() ? processCarriageReturns(log) : null,
    error: shownError,
    /** There is nothing to see of a command that has just begun. */
    canToggle: status !== "running" || log.trim() !== "" || Boolean(shownError),
    isOpen: toggled.opened.has(index) || (isAutoExpanded && !toggled.closed.has(index)),
  };
}

export function toggleCommand({ opened, closed }: ToggledCommands, index: number, isOpen: boolean): ToggledCommands {
  const others = (indices: ReadonlySet<number>) => [...indices].filter((other) => other !== index);
  return isOpen
    ? { opened: new Set(others(opened)), closed: new Set([...closed, index]) }
    : { opened: new Set([...opened, index]), closed: new Set(others(closed)) };
}

/** As a terminal would show it: what a progress bar writes over is gone. */
export function processCarriageReturns(log: string): string {
  if (!log.includes("\r")) return log;
  return log
    .split("\n")
    .map((line) => line.slice(line.lastIndexOf("\r") + 1))
    .join("\n");
}

export function formatSetupDuration(milliseconds: number): string {
  if (milliseconds < 1000) return `${milliseconds}ms`;
  const seconds = Math.floor(milliseconds / 1000);
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${seconds % 60}s`;
}
