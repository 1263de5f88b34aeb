/*
 * Draws one release of the change log: a heading with the version, a badge if it is the installed
 * one and the date if there is one, then each section with its markdown body. Sections get their
 * keys from `withKeys`, as their titles need not be unique or even present.
 */
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MarkdownRenderer } from "@/rich-text/markdown/markdown-renderer";
import { StatusBadge } from "@/ui/controls/status-badge";
import { formatChangelogDate } from "./format-changelog-date";
import type { ChangelogRelease, ChangelogSection } from "./parse-changelog";

interface Props {
  release: ChangelogRelease;
  isInstalled: boolean;
}

/**
 * With `memo`, showing more releases does not redraw those already there, provided the same
 * release objects are passed again.
 */
export const ChangelogReleaseView = memo(function ChangelogReleaseView({ release, isInstalled }: Props) {
  const { t } = useTranslation();
  const { version, date, sections } = release;
  return (
    <View testID={`changelog-release-${version}`} style={styles.release}>
      <View style={styles.heading}>
        <Text role="heading" aria-level={2} style={styles.version}>
          {version}
        </Text>
        {isInstalled && <StatusBadge label={t("changelog.installed")} />}
        <View style={styles.gap} />
        {date !== "" && <Text style={styles.date}>{formatChangelogDate(date)}</Text>}
      </View>
      {withKeys(sections).map(({ key, title, body }) => (
        <View key={key} style={styles.section}>
          {title && (
            <Text role="heading" aria-level={3} style={styles.title}>
              {title}
            </Text>
          )}
          <MarkdownRenderer text={body} compact />
        </View>
      ))}
    </View>
  );
});

/** Several sections of a release may have the same title. */
function withKeys(sections: ChangelogSection[]): (ChangelogSection & { key: string })[] {
  const counts = new Map<string, number>();
  return sections.map((section) => {
    // Sections without a title are counted together under the empty string.
    const title = section.title ?? "";
    const earlier = counts.get(title) ?? 0;
    counts.set(title, earlier + 1);
    // Two sections titled "Fixed" with an untitled one between them get "0:Fixed", "0:" and
    // "1:Fixed". The number ends at the first colon, so a colon within a title can't make two keys
    // equal.
    return { ...section, key: `${earlier}:${title}` };
  });
}

const styles = StyleSheet.create(({ borderWidth, colors, spacing, text }) => ({
  release: { gap: spacing[3] },
  heading: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingBottom: spacing[2],
    borderBottomWidth: borderWidth[1],
    borderBottomColor: colors.border,
  },
  version: { color: colors.foreground, ...text.heading },
  gap: { flex: 1 },
  date: { color: colors.foregroundMuted, ...text.caption },
  section: { gap: spacing[1] },
  title: { color: colors.foregroundMuted, ...text.captionStrong, letterSpacing: 0.5, textTransform: "uppercase" },
}));
