import type { WorkspaceDescriptorPayload } from "../../../src/protocol/workspace-records.ts";

/**
 * A workspace as a client gets it. The names of services below "localhost" lead to the client's own machine, so that only
 * clients on this one hear of them.
 */
export function describeForClient<Workspace extends WorkspaceDescriptorPayload | undefined>(
  workspace: Workspace,
  isHere: boolean,
): Workspace {
  if (isHere || !workspace?.scripts.some(({ localProxyUrl }) => localProxyUrl)) return workspace;
  const scripts = workspace.scripts.map((script) => ({ ...script, localProxyUrl: null, proxyUrl: null }));
  return { ...workspace, scripts };
}
