import { capitalize } from "../tool-calls/name-words";

/** "my-agent" reads "My Agent". */
export function formatProviderLabel(provider: string): string {
  const words = provider.split(/[-_\s]+/).filter(Boolean);
  return words.map(capitalize).join(" ") || "Agent";
}

/** Null for an agent that has not been named yet. */
export function resolveWorkspaceAgentTabLabel(title: string | null | undefined): string | null {
  const label = title?.trim();
  return label && label.toLowerCase() !== "new agent" ? label : null;
}
