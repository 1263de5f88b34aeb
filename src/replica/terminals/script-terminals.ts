/**
 * Terminals of scripts that were just started, by id. With each goes the time of the list that was known then: the first
 * newer one decides whether there is such a terminal.
 */
export type PendingScriptTerminals = ReadonlyMap<string, number>;

/** For a state's setter: forgets the terminals that a list of this time shows, or would show if they were there. */
export function reconcilePendingScriptTerminals(liveTerminalIds: readonly string[], listTime: number) {
  return (pending: PendingScriptTerminals): PendingScriptTerminals => {
    const waiting = [...pending].filter(([id, knownTime]) => !liveTerminalIds.includes(id) && knownTime >= listTime);
    return waiting.length === pending.size ? pending : new Map(waiting);
  };
}

/** The tabs of these must stay open. */
export function collectKnownTerminalIds({
  liveTerminalIds,
  pendingScriptTerminalIds,
}: {
  liveTerminalIds: readonly string[];
  pendingScriptTerminalIds: PendingScriptTerminals;
}): string[] {
  return [...new Set([...liveTerminalIds, ...pendingScriptTerminalIds.keys()])];
}

export function collectScriptTerminalIds({
  pendingScriptTerminalIds,
  scripts,
}: {
  pendingScriptTerminalIds: PendingScriptTerminals;
  scripts: readonly { terminalId?: string | null }[];
}): Set<string> {
  return new Set([...pendingScriptTerminalIds.keys(), ...scripts.flatMap(({ terminalId }) => terminalId || [])]);
}

/** The terminals that get tabs of their own. */
export function collectStandaloneTerminalIds({
  terminals,
  scriptTerminalIds,
}: {
  terminals: readonly { id: string }[];
  scriptTerminalIds: ReadonlySet<string>;
}): string[] {
  return terminals.map(({ id }) => id).filter((id) => !scriptTerminalIds.has(id));
}
