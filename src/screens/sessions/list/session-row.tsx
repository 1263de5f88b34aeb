/*
 * Draws one session in two layouts: stacked lines on a compact screen, a single line with columns
 * on a wide one. Names and title are prepared once, with the ranges that match the search, and
 * both layouts spread them into highlighted text. The markup is chosen by form factor and the
 * styles by breakpoint, so a change to one layout usually touches both.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatTimeAgo } from "@/i18n/time-ago";
import { ModelProviderGlyph } from "@/providers/controls/model-browser/model-provider-glyph";
import { findHighlightRanges } from "@/ui/highlighted-text/highlight-ranges";
import { HighlightedText } from "@/ui/highlighted-text/highlighted-text";
import { ChevronRight } from "@/ui/icons";
import { rowHighlightStyle } from "@/ui/row/row-highlight";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { AgentHistoryRow } from "../history/agent-history";
import { SessionRowBadges } from "./session-badges";

interface Props {
  /**
   * Handed back whole to both callbacks, so the list needs no lookup by id.
   */
  agent: AgentHistoryRow;
  /** What was searched for: it is marked. */
  search: string;
  onPress: (agent: AgentHistoryRow) => void;
  onLongPress: (agent: AgentHistoryRow) => void;
}

/** One session: where it was, what it was about, and when. */
export function SessionRow({ agent, search, onPress, onLongPress }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const { projectPlacement: placement, serverLabel, lastActivityAt } = agent;
  // Gives the props for one line of highlighted text. A missing value becomes an empty string,
  // which the compact layout leaves out and the wide one keeps as an empty column.
  const marked = (text: string | null | undefined) => ({
    text: text ?? "",
    ranges: findHighlightRanges(search, text ?? ""),
    numberOfLines: 1,
  });
  const project = marked(placement?.projectName);
  const branch = marked(placement?.checkout.currentBranch);
  // Without a workspace name the project stands in front. On a compact screen it is then seen
  // twice, as label and in the line below.
  const label = placement?.workspaceName ? marked(placement.workspaceName) : project;
  // The fallback title gets no ranges: it is our own wording, not something the search could have
  // found.
  const title = agent.title ? marked(agent.title) : { text: t("agentList.fallbackTitle"), numberOfLines: 1 };
  const time = formatTimeAgo(lastActivityAt, t);

  // Shared by both layouts: below the label on a compact screen, beside it on a wide one.
  const session = (
    <View style={styles.session}>
      <View style={styles.glyph}>
        <ModelProviderGlyph provider={agent.provider} serverId={agent.serverId} size={14} />
      </View>
      <HighlightedText {...title} style={styles.title} />
    </View>
  );
  return (
    <Pressable
      role="button"
      testID={`session-row-${agent.id}`}
      onPress={() => onPress(agent)}
      onLongPress={() => onLongPress(agent)}
      style={({ pressed }) => [styles.row, rowHighlightStyle({ pressed }, { hovers: true })]}
    >
      {isCompact ? (
        <>
          <View style={styles.line}>
            <HighlightedText {...label} style={styles.label} />
            <SessionRowBadges agent={agent} />
          </View>
          {session}
          <Meta>
            {project.text && <HighlightedText {...project} style={styles.meta} />}
            {branch.text && <HighlightedText {...branch} style={styles.meta} />}
            <Text style={styles.meta}>{time}</Text>
            {serverLabel && (
              <Text numberOfLines={1} style={styles.meta}>
                {serverLabel}
              </Text>
            )}
          </Meta>
        </>
      ) : (
        <>
          <View style={[styles.line, styles.main]}>
            <HighlightedText {...label} style={styles.label} />
            <View style={styles.glyph}>
              <ThemedIcon icon={ChevronRight} size={14} color={foregroundMuted} />
            </View>
            {session}
            <SessionRowBadges agent={agent} />
          </View>
          <View style={styles.columns}>
            <View style={styles.firstOfLine} />
            <HighlightedText {...project} style={[styles.meta, styles.place]} />
            <Text numberOfLines={1} style={[styles.meta, styles.host]}>
              {serverLabel}
            </Text>
            <HighlightedText {...branch} style={[styles.meta, styles.place]} />
          </View>
          <Text numberOfLines={1} style={[styles.meta, styles.time]}>
            {time}
          </Text>
        </>
      )}
    </Pressable>
  );
}

/** What is known of the session, with dots between. It wraps where it is too long. */
function Meta({ children }: { children: ReactNode[] }) {
  // Absent parts arrive as empty strings or false. They are dropped before the dots are placed, so
  // project, no branch and time give two parts with one dot, not two dots in a row.
  const parts = children.filter(Boolean);
  return (
    <View style={styles.metaLine}>
      {parts.map((part, index) => (
        <View key={index} style={styles.metaPart}>
          {index > 0 && <Text style={styles.meta}>·</Text>}
          {part}
        </View>
      ))}
    </View>
  );
}

/**
 * On a wide row the main part keeps at least 240, and the columns give way. Project, host and
 * branch take 132 + 120 + 132 = 384, plus three gaps counting the empty first item. With less room
 * the last one wraps out of sight first: the branch, then the host, then the project. Their widths
 * are fixed and do not shrink, so columns line up from row to row and are shown whole or not at
 * all. The time stands outside them and always stays.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  row: {
    flexDirection: { xs: "column", md: "row" },
    alignItems: { xs: "stretch", md: "center" },
    gap: { xs: spacing[1], md: spacing[4] },
    minHeight: 40,
    paddingHorizontal: spacing[3],
    paddingVertical: { xs: spacing[3], md: spacing[2] },
    borderRadius: borderRadius.md,
    _web: { outlineOffset: -2 },
  },
  line: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  main: { flex: 1, minWidth: 240 },
  label: { flexShrink: { xs: 1, md: 0 }, maxWidth: { md: "50%" }, color: colors.foreground, ...text.bodyStrong },
  glyph: { flexShrink: 0 },
  // Long titles make room for the name before them, which tells more.
  session: { flexShrink: 1000, minWidth: 0, flexDirection: "row", alignItems: "center", gap: spacing[1.5] },
  title: { flexShrink: 1, color: colors.foreground, ...text.body },
  meta: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
  metaLine: { flexDirection: "row", flexWrap: "wrap", columnGap: spacing[1] },
  metaPart: { maxWidth: "100%", flexDirection: "row", gap: spacing[1] },
  // The columns that have no room beside the session go to a second line, which is not in sight.
  columns: {
    flexShrink: 1,
    flexDirection: "row",
    flexWrap: "wrap",
    justifyContent: "flex-end",
    columnGap: spacing[4],
    height: text.caption.lineHeight,
    overflow: "hidden",
  },
  // Otherwise the first column would stay, however narrow.
  firstOfLine: { height: text.caption.lineHeight },
  place: { width: 132, flexShrink: 0 },
  host: { width: 120, flexShrink: 0, textAlign: "right" },
  time: { width: 92, flexShrink: 0, textAlign: "right" },
}));
