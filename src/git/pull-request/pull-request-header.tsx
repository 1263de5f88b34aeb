/*
 * Draws the title, number, state and origin of a pull request as one large link to its page. Most
 * of it comes straight from the pane's data; the number's prefix depends on the forge, and
 * approvals appear for GitLab alone. The link icon is hidden until the pointer is over the header,
 * which works through a data attribute shared by the markup and the style.
 */
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { PullRequestStateIcon } from "@/ui/badges/pull-request-state-icon";
import { ExternalLink } from "@/ui/icons";
import { useExternalLink } from "@/ui/overlays/use-external-link";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { getForgePresentation } from "../forge/forge-presentation";
import { deriveGitlabApprovals } from "../forge/gitlab-pipelines";
import { GitlabApprovalsBadge } from "./pipeline/gitlab-pipeline-section";
import { getStateLabel, type PrPaneData } from "./pull-request";

/** What it is called and how it stands. Leads to its page. */
export function PullRequestHeader({ data }: { data: PrPaneData }) {
  const { title, number, state, forge, forgeSpecific, url, repoOwner, repoName } = data;
  // A path given by the data wins. Otherwise owner and name are joined, "o" and "r" to "o/r", and
  // if either is missing the path is left out rather than shown by half.
  const projectPath = data.projectPath ?? (repoOwner && repoName ? `${repoOwner}/${repoName}` : null);
  // The check on the forge also narrows the type for the call. Null, from here or from the
  // derivation, means no badge.
  const approvals = forgeSpecific?.forge === "gitlab" ? deriveGitlabApprovals(forgeSpecific) : null;
  return (
    <Pressable {...useExternalLink(url)} style={styles.header}>
      <Text testID="pr-pane-title" style={styles.title}>
        {title}
        <Text style={styles.number}>
          {" "}
          {getForgePresentation(forge).numberPrefix}
          {number}
        </Text>
      </Text>
      <View style={styles.meta}>
        <PullRequestStateIcon state={state} size={14} />
        <Text testID="pr-pane-state" style={[styles.state, styles[state]]}>
          {getStateLabel(state)}
        </Text>
        {approvals && <GitlabApprovalsBadge approvals={approvals} />}
        {projectPath && (
          <Text numberOfLines={1} style={styles.path}>
            {projectPath}
          </Text>
        )}
        <View dataSet={linkMark} style={styles.link}>
          <ThemedIcon icon={ExternalLink} size={12} color={foregroundMuted} />
        </View>
      </View>
    </Pressable>
  );
}

/** By which the header's style finds it. */
const linkMark = { prLink: "" };
/**
 * The web style is a descendant selector: hovering the header changes the marked child. The name
 * has to match linkMark, whose prLink becomes data-pr-link in the page. The cast is there because
 * the style types know the plain "_hover" key but not one with a selector behind it.
 */
const HOVERED_LINK = "_hover [data-pr-link]" as string as "_hover";

/**
 * The names open, draft, merged and closed are looked up by the pull request's state, so they have
 * to stay equal to its values. The link starts at opacity 0 and keeps its room, so nothing shifts
 * when it appears.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  header: {
    gap: spacing[1],
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[3],
    _web: { outlineOffset: -2, [HOVERED_LINK]: { opacity: 1 } },
  },
  title: { color: colors.foreground, ...text.bodyStrong, lineHeight: 22 },
  number: { color: colors.foregroundMuted, fontWeight: "normal" },
  meta: { flexDirection: "row", alignItems: "center", gap: spacing[1.5] },
  state: { flexShrink: 0, ...text.captionStrong },
  open: { color: colors.statusSuccess },
  draft: { color: colors.foregroundMuted },
  merged: { color: colors.statusMerged },
  closed: { color: colors.statusDanger },
  path: { flexShrink: 1, minWidth: 0, color: colors.foregroundMuted, ...text.caption },
  link: { opacity: 0 },
}));
