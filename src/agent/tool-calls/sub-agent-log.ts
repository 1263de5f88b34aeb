import { stripLeadingLineBreaks } from "./line-breaks";
import { capitalize, splitNameIntoWords } from "./name-words";

export interface SubAgentAction {
  /** Counts from 1. */
  index: number;
  toolName: string;
  summary?: string;
}

export interface SubAgentLog {
  actions: SubAgentAction[];
  remainingLog: string;
}

/** A sub-agent logs what it does as "[Tool] what for", among other lines. */
export function parseSubAgentLog(log: string): SubAgentLog {
  const actions: SubAgentAction[] = [];
  const others: string[] = [];
  for (const line of log.split("\n")) {
    const trimmed = line.trim();
    if (!trimmed) continue;
    const [, bracketed = "", summary] = /^\[([^\]]+)\](?:\s+(.+))?$/s.exec(trimmed) ?? [];
    const toolName = bracketed.trim();
    if (toolName) actions.push({ index: actions.length + 1, toolName, ...(summary && { summary }) });
    else others.push(line);
  }
  return { actions, remainingLog: stripLeadingLineBreaks(others.join("\n")) };
}

export function formatSubAgentToolName(name: string): string {
  return splitNameIntoWords(name).map(capitalize).join(" ");
}
