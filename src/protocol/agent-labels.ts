/** On an agent that another one started: that one's id. */
export const PARENT_AGENT_ID_LABEL = "ruvak.parent-agent-id";
const OPEN_AGENT_TAB_LABEL_PREFIX = "ruvak.open-agent-tab.";

type Labels = Readonly<Record<string, unknown>> | null | undefined;

/** With it an installation of the app tells the others that it shows the agent in a tab. */
export function getOpenAgentTabLabel(clientId: string): string {
  return OPEN_AGENT_TAB_LABEL_PREFIX + clientId;
}

export function isOpenAgentTabLabel(label: string): boolean {
  return label.startsWith(OPEN_AGENT_TAB_LABEL_PREFIX);
}

export function hasOpenAgentTab(labels: Labels): boolean {
  return Object.entries(labels ?? {}).some(([label, value]) => value === "true" && isOpenAgentTabLabel(label));
}

export function getParentAgentIdFromLabels(labels: Labels): string | null {
  const parent = labels?.[PARENT_AGENT_ID_LABEL];
  return (typeof parent === "string" && parent.trim()) || null;
}

export function isDelegatedAgent(agent: { labels: Labels }): boolean {
  return getParentAgentIdFromLabels(agent.labels) !== null;
}
