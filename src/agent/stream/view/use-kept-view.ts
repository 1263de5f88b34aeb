import { useEffect, useState } from "react";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { collectAllTabs } from "@/session/workspace-layout/layout";
import { forgetKeptView, getKeptView, nameSubagentView } from "../kept-view";

function hasTab(agentId: string): boolean {
  const layouts = Object.values(getWorkspaceLayoutStore().getState().layoutByWorkspace);
  return layouts.some(({ root }) =>
    collectAllTabs(root).some(
      ({ target }) =>
        (target.kind === "agent" && target.agentId === agentId) ||
        (target.kind === "provider_subagent" && nameSubagentView(target) === agentId),
    ),
  );
}

/** What is left of this conversation from when it was last drawn, unless its tab has been closed since. */
export function useKeptView(agentId: string) {
  const [view] = useState(() => ({ ...getKeptView(agentId) }));
  useEffect(
    () => () => {
      if (!hasTab(agentId)) forgetKeptView(agentId);
    },
    [agentId],
  );
  return view;
}
