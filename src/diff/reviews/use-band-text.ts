import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";

/** Of which two lines fit into the room that a comment has. */
const LARGEST_FONT_SIZE = 19;
const LINE_HEIGHT = 1.4;

/** Text as large as people like it, but never so large that it would grow over the code below. */
export function useBandText() {
  const { fontSize: wanted } = useThemeWhileActive().text.content;
  const fontSize = Math.min(wanted, LARGEST_FONT_SIZE);
  return {
    maxFontSizeMultiplier: LARGEST_FONT_SIZE / fontSize,
    textStyle: { fontSize, lineHeight: Math.round(fontSize * LINE_HEIGHT) },
  };
}
