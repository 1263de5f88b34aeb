import type { PrActivityLocation, PrPaneActivity } from "./timeline";

/** A longer name is an id of the forge's, which says nothing to a reader. */
const LONGEST_THREAD_NAME = 24;

export function formatPullRequestThreadPath({ path, line, startLine }: PrActivityLocation): string {
  if (line === undefined) return path;
  return startLine === undefined ? `${path}:${line}` : `${path}:${startLine}-${line}`;
}

/** Null for what is said of the pull request as a whole. */
export function formatPullRequestActivityLocation(activity: PrPaneActivity): string | null {
  const location = activity.kind === "comment" ? activity.location : undefined;
  if (!location) return null;
  const { isResolved, isOutdated, threadId } = location;
  const parts = [
    formatPullRequestThreadPath(location),
    isResolved !== undefined && (isResolved ? "resolved" : "unresolved"),
    isOutdated !== undefined && (isOutdated ? "outdated" : "current"),
    threadId && threadId.length <= LONGEST_THREAD_NAME && `thread ${threadId}`,
  ];
  return parts.filter(Boolean).join(" · ");
}
