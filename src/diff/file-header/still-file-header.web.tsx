/*
 * Draws a file's name, directory and counts with plain DOM elements and inline styles, on the same
 * measures as the full header so that one can take the other's place without a shift. It takes no
 * handlers and shows no icon, but keeps the icon's room free.
 */
import type { CSSProperties } from "react";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import {
  DIFF_FILE_HEADER_CONTENT_HEIGHT,
  DIFF_FILE_HEADER_HEIGHT,
  DIFF_FILE_HEADER_ICON_SIZE,
  DIFF_FILE_HEADER_LEFT,
  DIFF_FILE_HEADER_RIGHT,
  directorySuffix,
  fileNameForPath,
} from "@/ui/diff-stat/diff-file-header";
import { formatDiffCount } from "@/ui/diff-stat/format-diff-count";
import type { Theme } from "@/ui/theme/themes";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";

/**
 * The line height needs its unit: CSS reads a bare 18 as eighteen times the font size. React adds
 * "px" to a bare `fontSize` by itself.
 */
const toCss = ({ fontSize, lineHeight, fontWeight }: Theme["text"]["body"], color: string): CSSProperties => ({
  fontSize,
  lineHeight: `${lineHeight}px`,
  fontWeight,
  color,
});

/**
 * What a `FileHeader` above changes looks like, but for its icon. It does nothing, and takes so little time to draw that the
 * first frame of a diff can have it.
 */
export function StillFileHeader({ file: { path, additions, deletions } }: { file: CheckoutDiffFile }) {
  const { colors, text, spacing } = useThemeWhileActive();
  // The right padding adds the width of the missing icon and the gap before it, so the counts end
  // where they do in the full header.
  return (
    <div
      style={{
        ...styles.header,
        gap: spacing[1],
        paddingRight: DIFF_FILE_HEADER_RIGHT + DIFF_FILE_HEADER_ICON_SIZE + spacing[2],
        background: colors.surface0,
        borderBottom: `1px solid ${colors.borderAccent}`,
      }}
    >
      <span style={toCss(text.body, colors.foreground)}>{fileNameForPath(path)}</span>
      <span style={{ ...styles.directory, ...toCss(text.body, colors.foregroundMuted) }}>
        {directorySuffix(path).trimStart()}
      </span>
      <span style={toCss(text.caption, colors.statusSuccess)}>+{formatDiffCount(additions)}</span>
      <span style={toCss(text.caption, colors.statusDanger)}>-{formatDiffCount(deletions)}</span>
    </div>
  );
}

/**
 * A div's height leaves out padding and border by default; `border-box` counts them in, as React
 * Native does, and keeps both headers equally high.
 */
const styles = {
  header: {
    display: "flex",
    alignItems: "center",
    boxSizing: "border-box",
    height: DIFF_FILE_HEADER_HEIGHT,
    paddingBottom: DIFF_FILE_HEADER_HEIGHT - DIFF_FILE_HEADER_CONTENT_HEIGHT - 1,
    paddingLeft: DIFF_FILE_HEADER_LEFT,
    whiteSpace: "nowrap",
    overflow: "hidden",
  },
  directory: { flex: 1, minWidth: 0, overflow: "hidden", textOverflow: "ellipsis" },
} satisfies Record<string, CSSProperties>;
