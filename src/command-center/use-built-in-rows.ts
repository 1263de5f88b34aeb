import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { useAggregatedAgents } from "@/host-runtime/across-hosts/use-aggregated-agents";
import { useProjects } from "@/host-runtime/across-hosts/use-projects";
import { useHosts } from "@/host-runtime/use-hosts";
import { buildAgentResults, buildWorkspaceResults } from "./built-in-results";

/** The workspaces and agents of all hosts, which are kept fresh for as long as the caller is there. */
export function useBuiltInRows() {
  const { t } = useTranslation();
  const namesHosts = useHosts().length > 1;
  const { projects } = useProjects();
  const { agents } = useAggregatedAgents();
  const workspaces = useMemo(() => buildWorkspaceResults(projects, namesHosts), [projects, namesHosts]);
  const agentResults = useMemo(
    () => buildAgentResults(agents, { workspaces, namesHosts, t }),
    [agents, workspaces, namesHosts, t],
  );
  return { workspaces, agents: agentResults };
}
