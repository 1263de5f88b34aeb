import { useEffect } from "react";
import { useStableEvent } from "../use-stable-event";
import { useStableValue } from "../use-stable-value";
import { useCommandCenterRegistry } from "./command-center-provider";
import type { CommandCenterContribution } from "./command-center-registry";

interface CommandCenterSource {
  /** One id for each place that contributes. */
  sourceId: string;
  enabled: boolean;
  /**
   * The list may be a new one in every render: it is registered again only when it reads differently, and what is run
   * is always the newest. Icons have to stay the same components for that.
   */
  actions: readonly CommandCenterContribution[];
}

/** Offers the actions in the command center for as long as the caller is there and `enabled`. */
export function useCommandCenterActions({ sourceId, enabled, actions }: CommandCenterSource): void {
  const registry = useCommandCenterRegistry();
  const run = useStableEvent((id: string) => actions.find((action) => action.id === id)?.run());
  const entries = useStableValue(actions.map(({ run: _run, ...entry }) => entry));
  useEffect(() => {
    if (!enabled) return;
    const owner = { sourceId };
    registry.replace({ owner, contributions: entries.map((entry) => ({ ...entry, run: () => run(entry.id) })) });
    return () => registry.remove(owner);
  }, [registry, sourceId, enabled, entries, run]);
}
