import { useHostFeature } from "@/session/host-features";
import { deriveGitlabPipelineSummary } from "../../forge/gitlab-pipelines";
import { GitLabPipelineSection } from "../pipeline/gitlab-pipeline-section";
import type { PrPaneCheck, PrPaneData } from "../pull-request";
import { ChecksSection } from "./checks-section";

interface Props {
  serverId: string;
  cwd: string;
  data: PrPaneData;
  open: boolean;
  onToggle: () => void;
  onAddLogsToChat: (check: PrPaneCheck) => void;
  loadingCheckKeys: ReadonlySet<string>;
}

/** A merge request with a pipeline shows that, and everything else a list of checks. */
export function PullRequestChecks({ serverId, cwd, data, open, onToggle, ...chat }: Props) {
  const { forgeSpecific, checks, number } = data;
  const knowsForges = useHostFeature(serverId, "forgeProviders");
  const canFetchCheckDetails = useHostFeature(serverId, "forgeCheckDetails");
  const summary = knowsForges && forgeSpecific?.forge === "gitlab" ? deriveGitlabPipelineSummary(forgeSpecific) : null;
  if (!summary) return <ChecksSection {...chat} checks={checks} open={open} onToggle={onToggle} />;
  return (
    <GitLabPipelineSection
      // While the jobs of another merge request load, those of the one before are not its own.
      key={number}
      serverId={serverId}
      cwd={cwd}
      changeRequestNumber={number}
      summary={summary}
      open={open}
      onToggle={onToggle}
      canFetchCheckDetails={canFetchCheckDetails}
    />
  );
}
