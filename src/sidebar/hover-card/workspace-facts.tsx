/*
 * Lists what a sidebar entry tells about its workspace, from the title down to the checks of its
 * pull request. The title and the host are drawn for every entry; the other parts need data of
 * their own. Branch and directory go through `CopyableFact`, so a press copies them. The result is
 * a fragment, which leaves the spacing between the parts to the parent.
 */
import type { ComponentType, ReactNode } from "react";
import { Text, View } from "react-native";
import { useTranslation } from "react-i18next";
import { StyleSheet } from "react-native-unistyles";
import { useHostName } from "@/host-runtime/use-hosts";
import { useWorkspaceLabelDefinitions } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { DiffStat } from "@/ui/diff-stat/diff-stat";
import { FileDiff, Folder, GitBranch, Server } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { WorkspaceLabelChip } from "@/ui/workspace-labels/workspace-label-chip";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";
import { PrBadge } from "../rows/pr-badge";
import { resolveWorkspaceTitle } from "../rows/row-labels";
import { ChecksSummary } from "./checks-summary";
import { CopyableFact } from "./copyable-fact";

/** What is worth knowing of a workspace at a glance. */
export function WorkspaceFacts({ entry }: { entry: SidebarWorkspaceEntry }) {
  const { t } = useTranslation();
  // Looked up for the entry's own host, since label definitions are kept per host. The result
  // carries the names and colours that the chips need.
  const labels = useWorkspaceLabelDefinitions(entry.serverId, entry.labels);
  // The directory has two forms: the label is shown and decides whether the line appears, while
  // the full `workspaceDirectory` is what gets copied. `prHint` serves twice, for the badge near
  // the top and for the checks at the end; an empty list of checks draws no summary and so no
  // separator.
  const { prHint, diffStat, currentBranch, workspaceDirectory, workspaceDirectoryLabel } = entry;
  // `useHostName` is called inside this JSX, which works because the host line is unconditional.
  // Behind a condition, the order of hooks could change between renders.
  return (
    <>
      <Text style={styles.name} testID="hover-card-workspace-name">
        {resolveWorkspaceTitle(entry)}
      </Text>
      {prHint && (
        <View style={styles.line}>
          <PrBadge hint={prHint} />
        </View>
      )}
      {diffStat && (
        <Line icon={FileDiff}>
          <DiffStat {...diffStat} />
        </Line>
      )}
      <Line icon={Server}>
        <Text numberOfLines={1} style={styles.text} testID="hover-card-workspace-host">
          {useHostName(entry.serverId)}
        </Text>
      </Line>
      {currentBranch && (
        <CopyableFact
          icon={GitBranch}
          text={currentBranch}
          copiedText={currentBranch}
          label={t("workspace.hoverCard.copyBranchName")}
          testID="hover-card-workspace-branch"
        />
      )}
      {workspaceDirectoryLabel !== "" && (
        <CopyableFact
          icon={Folder}
          text={workspaceDirectoryLabel}
          copiedText={workspaceDirectory}
          label={t("workspace.hoverCard.copyPath")}
          testID="hover-card-workspace-cwd"
        />
      )}
      {labels.length > 0 && (
        <View style={styles.labels}>
          {labels.map(({ name, color }) => (
            <WorkspaceLabelChip key={name} name={name} color={color} />
          ))}
        </View>
      )}
      {prHint?.checks && prHint.checks.length > 0 && <ChecksSummary hint={prHint} checks={prHint.checks} />}
    </>
  );
}

/**
 * Gives lines that cannot be pressed the same shape as `CopyableFact`: a muted icon of size 12 and
 * the same gap, so icons and texts line up.
 */
function Line({ icon, children }: { icon: ComponentType<{ size: number; color: string }>; children: ReactNode }) {
  return (
    <View style={styles.line}>
      <ThemedIcon icon={icon} size={12} color={foregroundMuted} />
      {children}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  name: { color: colors.foreground, ...text.body },
  line: { flexDirection: "row", alignItems: "center", gap: spacing[1.5] },
  labels: { flexDirection: "row", flexWrap: "wrap", gap: spacing[1] },
  text: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
}));
