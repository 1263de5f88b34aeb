import { memo } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatTimeAgo } from "@/i18n/time-ago";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { ChevronRight } from "@/ui/icons";
import { rowHighlightStyle } from "@/ui/row/row-highlight";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { CheckoutCommit } from "./checkout-commits";
import { CommitGraphNode } from "./commit-graph-node";

interface Props {
  commit: CheckoutCommit;
  isFirst: boolean;
  isLast: boolean;
  now: Date;
  onCommitPress: (sha: string) => void;
}

export const CommitRow = memo(function CommitRow({ commit, isFirst, isLast, now, onCommitPress }: Props) {
  const { t } = useTranslation();
  const { sha, shortSha, subject, authorDate } = commit;
  return (
    <Pressable
      role="button"
      testID={`commit-row-${shortSha}`}
      onPress={() => onCommitPress(sha)}
      style={({ pressed }) => [styles.row, rowHighlightStyle({ pressed }, { hovers: true })]}
    >
      <CommitGraphNode commit={commit} isFirst={isFirst} isLast={isLast} />
      <View style={styles.details}>
        <Text dataSet={CODE_SURFACE_DATASET} numberOfLines={1} style={styles.sha}>
          {shortSha}
        </Text>
        <Text numberOfLines={1} style={styles.subject}>
          {subject}
        </Text>
      </View>
      <Text style={styles.time}>{formatTimeAgo(new Date(authorDate), t, now)}</Text>
      <View style={styles.caret}>
        <ThemedIcon icon={ChevronRight} size={14} color={foregroundMuted} />
      </View>
    </Pressable>
  );
});

const styles = StyleSheet.create(({ colors, fontFamily, spacing, text }) => ({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingHorizontal: spacing[2],
    paddingVertical: spacing[1],
    _web: { outlineOffset: -2 },
  },
  details: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: spacing[1] },
  sha: { width: 70, color: colors.foregroundMuted, ...text.caption, fontFamily: fontFamily.mono },
  subject: { flex: 1, minWidth: 0, color: colors.foreground, ...text.body },
  time: { flexShrink: 0, color: colors.foregroundMuted, ...text.caption },
  caret: { width: 16, height: 16, alignItems: "center", justifyContent: "center" },
}));
