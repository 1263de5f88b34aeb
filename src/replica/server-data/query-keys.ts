// Under which the query cache holds what hosts were asked for: the family first, and then the host.

export const agentHistoryQueryKey = (serverId: string) => ["agentHistory", serverId] as const;

/** Begins the keys of the histories that join several hosts. */
export const allAgentHistoryQueryRootKey = () => ["allAgentHistory"] as const;
