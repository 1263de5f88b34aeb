/*
 * Looks up icon and colour together in one table by the state of a pull request. The colours are
 * functions of the theme, and the prop's type comes from the table's keys.
 */
import { GitMerge, GitPullRequest, GitPullRequestClosed, GitPullRequestDraft } from "../icons";
import { foregroundMuted, ThemedIcon, type IconColor } from "../themed-icon";

const success: IconColor = (colors) => colors.statusSuccess;
const merged: IconColor = (colors) => colors.statusMerged;
const danger: IconColor = (colors) => colors.statusDanger;

const marks = {
  open: { icon: GitPullRequest, color: success },
  draft: { icon: GitPullRequestDraft, color: foregroundMuted },
  merged: { icon: GitMerge, color: merged },
  closed: { icon: GitPullRequestClosed, color: danger },
};

export function PullRequestStateIcon({ state, size }: { state: keyof typeof marks; size: number }) {
  return <ThemedIcon {...marks[state]} size={size} />;
}
