// Words in which forges tell of their checks, and which the app and its hosts both have to read.

const GITLAB_ACTIVE_PIPELINE_STATUS_SET = new Set([
  "created",
  "waiting_for_resource",
  "preparing",
  "pending",
  "running",
  "canceling",
  "scheduled",
]);

/** Whether a pipeline of GitLab's goes on by itself. */
export function isPipelineActiveStatus(status: string): boolean {
  return GITLAB_ACTIVE_PIPELINE_STATUS_SET.has(status);
}

const giteaStates = new Map([
  ["success", "success"],
  ["failure", "failure"],
  ["error", "failure"],
  ["warning", "failure"],
  ["skipped", "skipped"],
]);

/** How a check of Gitea's has gone, or all of them together. */
export const readGiteaState = (state: string): string => giteaStates.get(state) ?? "pending";
