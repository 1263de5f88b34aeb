/*
 * Shows the checks of a pull request under a header with ring, headline and counts, and below it,
 * when open, a scrolling list of groups by status. `summarizeChecks` turns the flat list into all
 * that is drawn here, anew on each render. The caller holds whether the section is open, while the
 * folded groups are state of this component and so outlast closing and reopening it. The chat
 * props pass through the groups down to the rows, where it is decided whether a check offers its
 * logs.
 */
import { useState } from "react";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { classifyCheck, type CheckPresentation } from "@/replica/checkout/check-presentation";
import { Button } from "@/ui/controls/button";
import { ChevronDown, ChevronRight, MessageSquarePlus } from "@/ui/icons";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { ScrollView } from "@/ui/scroll-view";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { CheckPresentationIcon } from "../../checks/check-presentation-icon";
import { RowWithActions } from "@/ui/row/row-with-actions";
import { sectionKitStyles } from "../../checks/section";
import { canAddPullRequestCheckLogsToChat } from "../context-attachments";
import type { PrPaneCheck } from "../pull-request";
import { ChecksRing } from "./checks-ring";
import { summarizeChecks, type CheckGroupRecord } from "./summarize-checks";

interface ChatProps {
  /** Null where nothing can be added to a chat. */
  onAddLogsToChat: ((check: PrPaneCheck) => void) | null;
  /** The keys of the checks whose logs are on their way. */
  loadingCheckKeys: ReadonlySet<string>;
}

interface Props extends ChatProps {
  /**
   * The order given here is kept within each group; the order of the groups themselves is fixed by
   * `summarizeChecks`.
   */
  checks: readonly PrPaneCheck[];
  open: boolean;
  onToggle: () => void;
}

/** How the checks of a pull request went: all of them at a glance, and each by itself. */
export function ChecksSection({ checks, open, onToggle, ...chat }: Props) {
  const summary = summarizeChecks(checks);
  const { headline, detail, parts, countNoun, groups } = summary;
  // Holds the folded groups rather than the unfolded ones, so a status that turns up later starts
  // unfolded. A status stays in the set while its group is gone, and is still folded if it comes
  // back.
  const [collapsedGroups, setCollapsedGroups] = useState<ReadonlySet<CheckPresentation>>(new Set());
  const toggle = (status: CheckPresentation) => {
    // A copy, because React compares state by identity and would skip the redraw for the same set.
    const next = new Set(collapsedGroups);
    // `delete` tells whether the status was there: toggling "failure" turns {failure} into {} and
    // {} into {failure}.
    if (!next.delete(status)) next.add(status);
    setCollapsedGroups(next);
  };
  // The label says in one go what the nested texts show in pieces, for example "Some checks were
  // not successful. 1 failing, 3 successful checks". The pieces are separate texts so that each
  // status can carry its own test id.
  return (
    <View testID="pr-pane-checks">
      <Pressable
        role="button"
        aria-label={detail ? `${headline}. ${detail}` : headline}
        aria-expanded={open}
        onPress={onToggle}
        style={styles.header}
      >
        <ChecksRing summary={summary} size={ICON_SIZE.lg} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.headline}>
            {headline}
          </Text>
          {parts.length > 0 && (
            <Text numberOfLines={1} testID="pr-pane-check-summary" style={styles.detail}>
              {parts.map(({ status, text }, index) => (
                <Text key={status} testID={partIds[status]}>
                  {index > 0 && ", "}
                  {text}
                </Text>
              ))}{" "}
              {countNoun}
            </Text>
          )}
        </View>
        <ThemedIcon icon={open ? ChevronDown : ChevronRight} size={ICON_SIZE.sm} color={foregroundMuted} />
      </Pressable>
      {open && groups.length > 0 && (
        <ScrollView nestedScrollEnabled style={styles.groups}>
          {groups.map((group) => (
            <CheckGroup
              key={group.status}
              {...chat}
              group={group}
              collapsed={collapsedGroups.has(group.status)}
              onToggle={toggle}
            />
          ))}
        </ScrollView>
      )}
    </View>
  );
}

/**
 * Partial, as skipped checks have no test id; their text is drawn all the same.
 */
const partIds: Partial<Record<CheckPresentation, string>> = {
  actionRequired: "pr-pane-check-action-required",
  warning: "pr-pane-check-warning",
  failure: "pr-pane-check-failed",
  pending: "pr-pane-check-pending",
  manual: "pr-pane-check-manual",
  success: "pr-pane-check-passed",
};

interface GroupProps extends ChatProps {
  group: CheckGroupRecord;
  collapsed: boolean;
  /**
   * Takes the status, so one function serves all groups and each calls it with its own.
   */
  onToggle: (status: CheckPresentation) => void;
}

/**
 * Folding removes the rows, but a load in progress isn't lost from view: it is known by key in
 * `loadingCheckKeys`, above this component, and shows again on unfolding. The key therefore has to
 * be unique among the checks, or two rows would show the same load.
 */
function CheckGroup({ group, collapsed, onToggle, onAddLogsToChat, loadingCheckKeys }: GroupProps) {
  return (
    <View testID={`pr-pane-check-group-${group.status}`}>
      <Pressable
        role="button"
        aria-expanded={!collapsed}
        onPress={() => onToggle(group.status)}
        style={styles.groupHeader}
      >
        <Text style={styles.groupLabel}>{group.label}</Text>
        <ThemedIcon icon={collapsed ? ChevronRight : ChevronDown} size={ICON_SIZE.xs} color={foregroundMuted} />
      </Pressable>
      {!collapsed &&
        group.checks.map((check) => (
          <CheckRow
            key={check.key}
            check={check}
            isAddingLogsToChat={loadingCheckKeys.has(check.key)}
            onAddLogsToChat={onAddLogsToChat}
          />
        ))}
    </View>
  );
}

interface RowProps extends Pick<ChatProps, "onAddLogsToChat"> {
  check: PrPaneCheck;
  /**
   * Already looked up by the group, so a row doesn't need the whole set.
   */
  isAddingLogsToChat: boolean;
}

/** Leads to the check's page. */
function CheckRow({ check, isAddingLogsToChat, onAddLogsToChat }: RowProps) {
  const openUrl = useOpenExternalUrl();
  // These go into the label with the missing ones left out: name "build", workflow "CI" and status
  // "failure" without a timing read "build, CI, failure". As the label tells the timing, its text
  // below is hidden from screen readers.
  const { name, workflow, timing, status, url } = check;
  // The button depends on the raw `status` being "failure", the icon on what `classifyCheck` makes
  // of the check, so a row with an icon other than the failure one may still offer its logs. While
  // these load, the button stays and changes its text.
  return (
    <RowWithActions
      testID="pr-pane-check-row"
      label={[name, workflow, status, timing].filter(Boolean).join(", ")}
      onPress={() => openUrl(url)}
      style={sectionKitStyles.checkRow}
      actions={
        <>
          {onAddLogsToChat && canAddPullRequestCheckLogsToChat(check) && (
            <Button
              variant="ghost"
              size="xs"
              leftIcon={MessageSquarePlus}
              loading={isAddingLogsToChat}
              onPress={() => onAddLogsToChat(check)}
            >
              {isAddingLogsToChat ? "Adding..." : "Add to chat"}
            </Button>
          )}
          {timing && (
            <Text aria-hidden style={[sectionKitStyles.checkDuration, styles.timing]}>
              {timing}
            </Text>
          )}
        </>
      }
    >
      <CheckPresentationIcon presentation={classifyCheck(check)} size={14} />
      <Text numberOfLines={1} style={sectionKitStyles.checkName}>
        {name}
      </Text>
      {workflow && (
        <Text numberOfLines={1} style={[sectionKitStyles.checkWorkflow, styles.workflow]}>
          {workflow}
        </Text>
      )}
    </RowWithActions>
  );
}

/**
 * In a narrow row `workflow` gives way first: with a factor of 1000 it takes nearly all of the
 * shrinking next to a sibling with a factor of 1. `timing` keeps its width and ignores the
 * pointer, so a press on it reaches what lies beneath. The negative outline offsets draw the focus
 * ring inside the row, where the edge of the scrolling list can't cut it off.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[3],
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    _web: { outlineOffset: -2, _hover: { backgroundColor: colors.surfaceSidebarHover } },
  },
  texts: { flex: 1, minWidth: 0 },
  headline: { color: colors.foreground, ...text.bodyStrong },
  detail: { color: colors.foregroundMuted, ...text.caption },
  groups: { maxHeight: 268, flexGrow: 0 },
  groupHeader: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    minHeight: { xs: 44, md: 0 },
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[1],
    _web: { outlineOffset: -2 },
  },
  groupLabel: { color: colors.foregroundMuted, ...text.captionStrong },
  workflow: { flexShrink: 1000 },
  timing: { flexShrink: 0, pointerEvents: "none" },
}));
