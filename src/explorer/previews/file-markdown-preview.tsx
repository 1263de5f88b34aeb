/*
 * Draws a markdown file as one centred column: the front matter as a table of keys and values,
 * then the body through the shared renderer. The parser splits the two, and where it finds no
 * usable block the whole text is the body.
 */
import { useMemo } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MarkdownRenderer } from "@/rich-text/markdown/markdown-renderer";
import { MAX_CONTENT_WIDTH } from "@/ui/layout";
import { parseMarkdownPreviewDocument } from "./markdown-document";

/** A markdown file as a text to read. */
export function FileMarkdownPreview({ source }: { source: string }) {
  // Parsed anew only when the source changes, not at each render.
  const { frontMatter, body } = useMemo(() => parseMarkdownPreviewDocument(source), [source]);
  // The keys come from one record and can't repeat, so they serve as React keys. The length is
  // compared with 0 because a bare 0 would be rendered, and React Native rejects that outside a
  // `Text`.
  return (
    <View style={styles.gutter}>
      <View style={styles.frame}>
        {frontMatter.length > 0 && (
          <View testID="markdown-front-matter" style={styles.table}>
            {frontMatter.map(({ key, value }, index) => (
              <View key={key} style={[styles.row, index > 0 && styles.later]}>
                <View style={styles.keyCell}>
                  <Text selectable style={styles.key}>
                    {key}
                  </Text>
                </View>
                <View style={styles.valueCell}>
                  <Text selectable style={styles.value}>
                    {value}
                  </Text>
                </View>
              </View>
            ))}
          </View>
        )}
        <MarkdownRenderer text={body} />
      </View>
    </View>
  );
}

/**
 * The key column takes 30% within its bounds: a table 300 wide gives 90, raised to 116, and one
 * 800 wide gives 240, cut to 180. `later` leaves out the first row, whose top edge is the table's
 * own border.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, fontFamily, spacing, text }) => ({
  gutter: { width: "100%", paddingHorizontal: { xs: spacing[3], md: spacing[4] }, paddingVertical: spacing[4] },
  frame: { width: "100%", maxWidth: MAX_CONTENT_WIDTH, alignSelf: "center", paddingHorizontal: spacing[2] },
  table: {
    marginBottom: spacing[6],
    overflow: "hidden",
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.lg,
  },
  row: { flexDirection: "row" },
  later: { borderTopWidth: borderWidth[1], borderTopColor: colors.border },
  keyCell: {
    width: "30%",
    // In a narrow pane "description" still stands on one line.
    minWidth: 116,
    maxWidth: 180,
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    backgroundColor: colors.surface2,
  },
  valueCell: { flex: 1, minWidth: 0, paddingHorizontal: spacing[3], paddingVertical: spacing[2] },
  key: { ...text.body, fontFamily: fontFamily.mono, color: colors.foregroundMuted },
  value: { ...text.body, color: colors.foreground },
}));
