/*
 * Draws the inside of one result row, to which the row around it adds the press, the highlight and
 * the height. The kind of the result picks the layout: a file gets a single line, a workspace or
 * an agent a title above a subtitle, and a contribution what its own presentation asks for. Each
 * layout has to fit the height that `resultHeight` in the sections code gives to the same kind,
 * since the list reckons its offsets from those numbers and not from what is drawn.
 */
import { Fragment, type ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { CommandCenterContribution } from "@/ui/commands/command-center-registry";
import { AgentStatusDot } from "@/ui/controls/agent-status-dot";
import { MaterialFileIcon } from "@/ui/file-icons/material-file-icon";
import { Check, ChevronRight, Folder } from "@/ui/icons";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { CommandCenterResult, FileResult } from "./results";

export function ResultContent({ result }: { result: CommandCenterResult }) {
  // Each kind in the union has a case that returns. A new kind needs one here and a fitting height
  // in `resultHeight`.
  switch (result.kind) {
    case "file":
      return <FileContent {...result} />;
    case "contribution":
      return <ContributionContent {...result.contribution} />;
    case "workspace":
      // A string pattern replaces only the first colon, so an id such as "a:b:c" ends in "a-b:c"
      // in the test id. The same goes for agents.
      return (
        <TwoLines
          testID={`command-center-${result.id.replace(":", "-")}`}
          subtitleTestID="command-center-workspace-subtitle"
          icon={<ThemedIcon icon={Folder} size={16} color={foregroundMuted} />}
          title={result.title}
          subtitle={result.subtitle}
        />
      );
    case "agent": {
      const { status, requiresAttention, attentionReason, pendingPermissionCount } = result.agent;
      return (
        <TwoLines
          testID={`command-center-${result.id.replace(":", "-")}`}
          subtitleTestID="command-center-agent-subtitle"
          icon={
            <AgentStatusDot
              status={status}
              requiresAttention={requiresAttention}
              attentionReason={attentionReason}
              pendingPermissionCount={pendingPermissionCount}
              showInactive
            />
          }
          title={result.title}
          subtitle={result.subtitle}
        />
      );
    }
  }
}

interface TwoLinesProps {
  testID?: string;
  subtitleTestID?: string;
  icon: ReactNode;
  title: string;
  subtitle: string | undefined;
}

/**
 * Without a subtitle only the title is drawn. That is why an action gets a height of 36 without
 * one and 56 with one. The place of the icon keeps its width even when there is no icon, so that
 * titles stay in line.
 */
function TwoLines({ testID, subtitleTestID, icon, title, subtitle }: TwoLinesProps) {
  return (
    <>
      <View style={styles.icon}>{icon}</View>
      <View testID={testID} style={styles.texts}>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        {subtitle && (
          <Text testID={subtitleTestID} numberOfLines={1} style={styles.subtitle}>
            {subtitle}
          </Text>
        )}
      </View>
    </>
  );
}

/**
 * Name and directory are nested in one text, so they are cut off together as one line. "a.ts" in
 * "src" reads "a.ts src"; at the top the space before the directory goes too.
 */
function FileContent({ title, subtitle }: FileResult) {
  return (
    <>
      <View testID="command-center-file-icon" style={styles.icon}>
        <MaterialFileIcon fileName={title} size={16} />
      </View>
      <Text testID="command-center-file-line" numberOfLines={1} style={[styles.texts, styles.title]}>
        <Text testID="command-center-file-name">{title}</Text>
        {subtitle !== "" && (
          <Text testID="command-center-file-path" style={styles.subtitle}>
            {` ${subtitle}`}
          </Text>
        )}
      </Text>
    </>
  );
}

function ContributionContent({ presentation }: CommandCenterContribution) {
  // The capital matters: JSX takes a lowercase tag for a built-in element, not for a component
  // held in a variable.
  const { icon: Icon } = presentation;
  if (presentation.kind === "action") {
    const { title, subtitle, shortcutKeys } = presentation;
    return (
      <>
        <TwoLines icon={Icon && <Icon size={16} />} title={title} subtitle={subtitle} />
        <Shortcut chord={shortcutKeys} />
      </>
    );
  }
  // From here on it is a choice. A path of ["Theme", "Dark"] becomes a muted "Theme", a chevron
  // and then "Dark" in the main colour; a path with one part has no chevron. Parts are keyed by
  // index, so the same word may occur twice.
  const { path, selected } = presentation;
  return (
    <>
      <View style={styles.icon}>{Icon && <Icon size={16} />}</View>
      <View style={[styles.texts, styles.path]}>
        {path.map((part, index) =>
          index === path.length - 1 ? (
            <Text key={index} numberOfLines={1} style={[styles.title, styles.choice]}>
              {part}
            </Text>
          ) : (
            <Fragment key={index}>
              <Text style={styles.group}>{part}</Text>
              <ThemedIcon icon={ChevronRight} size={13} color={foregroundMuted} />
            </Fragment>
          ),
        )}
      </View>
      {selected && <ThemedIcon icon={Check} size={16} color={foregroundMuted} />}
    </>
  );
}

/**
 * `minWidth: 0` lets a long text be cut off instead of pushing the shortcut or the check out of
 * the row. In a path only the last part shrinks, the groups before it keep their full width.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  icon: { width: 16, alignItems: "center", justifyContent: "center" },
  texts: { flex: 1, minWidth: 0 },
  title: { color: colors.foreground, ...text.body },
  subtitle: { color: colors.foregroundMuted, ...text.caption },
  path: { flexDirection: "row", alignItems: "center", gap: spacing[1] },
  group: { flexShrink: 0, color: colors.foregroundMuted, ...text.body },
  choice: { flexShrink: 1, minWidth: 0 },
}));
