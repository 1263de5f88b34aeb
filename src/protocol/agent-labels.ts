/** On an agent that another one started: that one's id. */
export const PARENT_AGENT_ID_LABEL = "ruvak.parent-agent-id";
const OPEN_AGENT_TAB_LABEL_PREFIX = "ruvak.open-agent-tab.";

/** With it an installation of the app tells the others that it shows the agent in a tab. */
export function getOpenAgentTabLabel(clientId: string): string {
  return OPEN_AGENT_TAB_LABEL_PREFIX + clientId;
}

export function getParentAgentIdFromLabels(
  labels: Readonly<Record<string, unknown>> | null | undefined,
): string | null {
  const parent = labels?.[PARENT_AGENT_ID_LABEL];
  return (typeof parent === "string" && parent.trim()) || null;
}
