/*
 * Draws the row under a long list that unfolds the rest of it or folds it back. The parent owns
 * the expanded state and passes it in with onPress; nothing is stored here. One status bucket is
 * asked for across hiddenWorkspaces, and when it is one of three urgent ones, a mark appears after
 * the label and the bucket's name joins the aria-label.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ChevronDown, ChevronUp } from "@/ui/icons";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { STATUS_BUCKET_LABELS } from "../model/status-groups";
import type { SidebarWorkspacePlacement } from "../model/sidebar-projects";
import { useSidebarProjectStatusBucket } from "../model/use-workspace-entries";
import { rowStyles } from "../rows/row-styles";
import { NeedsInputMark, StatusDot } from "../rows/status-marks";

interface Props {
  expanded: boolean;
  onPress: () => void;
  /** In a group by status, whose rows are indented. */
  indented?: boolean;
  /** What the row would show. If one of these workspaces needs the person, the row says so. */
  hiddenWorkspaces?: readonly SidebarWorkspacePlacement[];
  testID: string;
}

/**
 * One shared array for the default, so that a row without hiddenWorkspaces hands the hook the same
 * reference on each render. A literal in the parameter list would be a new array each time.
 */
const none: readonly SidebarWorkspacePlacement[] = [];

/** Shows the rest of a long group, or hides it again. */
export function SidebarGroupToggleRow({ expanded, onPress, indented = false, hiddenWorkspaces = none, testID }: Props) {
  const { t } = useTranslation();
  // A hook has to be called on each render, so an empty list is switched off through enabled
  // instead of skipping the call. The list empties on expanding: of 12 items, 2 are hidden while
  // the group is cut and none afterwards.
  const bucket = useSidebarProjectStatusBucket({ workspaces: hiddenWorkspaces, enabled: hiddenWorkspaces.length > 0 });
  // Being a constant, this test also narrows bucket for TypeScript, so the label lookup and
  // StatusDot below need no null check of their own.
  const isCalling = bucket === "needs_input" || bucket === "failed" || bucket === "attention";
  const label = t(expanded ? "sidebar.workspace.actions.showLess" : "sidebar.workspace.actions.showMore");
  return (
    <Pressable
      role="button"
      aria-label={isCalling ? `${label}, ${STATUS_BUCKET_LABELS[bucket]}` : label}
      aria-expanded={expanded}
      testID={testID}
      onPress={onPress}
      style={({ pressed }) => [
        rowStyles.row,
        indented && rowStyles.indented,
        styles.row,
        pressed && rowStyles.surfaceSidebarSelected,
      ]}
    >
      {({ pressed, hovered = false }: { pressed: boolean; hovered?: boolean }) => (
        <>
          <View style={styles.slot}>
            <ThemedIcon
              icon={expanded ? ChevronUp : ChevronDown}
              size={14}
              color={hovered || pressed ? foreground : foregroundMuted}
            />
          </View>
          <Text numberOfLines={1} style={[styles.label, (hovered || pressed) && styles.lit]}>
            {label}
          </Text>
          {isCalling && (bucket === "needs_input" ? <NeedsInputMark /> : <StatusDot bucket={bucket} />)}
        </>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create(({ colors, iconSize, spacing, text }) => ({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    _web: { _hover: { backgroundColor: colors.surfaceSidebarHover } },
  },
  slot: { width: iconSize.md, alignItems: "center" },
  label: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
  lit: { color: colors.foreground },
}));
