import type { ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { KeyboardTranslateView } from "@/ui/keyboard/keyboard-shift";
import { HEADER_INNER_HEIGHT, MAX_CONTENT_WIDTH } from "@/ui/layout";
import { ScrollView } from "@/ui/scroll-view";
import { SPACING } from "@/ui/theme/scales";
import { ComposerDockBackground } from "./composer-dock-background";
import { ComposerViewport, ComposerViewportContent } from "./composer-viewport";

interface Props {
  /** First what the composer stands below, then the composer, and last what lies over both. */
  children: readonly [content: ReactNode, composer: ReactNode, overlay?: ReactNode];
  /** Both as one block in the middle of the screen, for a form. */
  centered?: boolean;
}

/** The frame of a screen that ends in a composer. The keyboard lifts all of it. */
export function ComposerDock({ children, centered = false }: Props) {
  const [content, composer, overlay] = children;
  return centered ? (
    <ComposerViewport centered bottomInset={CENTERED_BOTTOM_INSET} style={styles.centered}>
      <KeyboardTranslateView style={styles.block}>
        <ComposerViewportContent style={styles.fitting}>
          <ScrollView style={styles.form}>{content}</ScrollView>
          <ComposerViewportContent style={styles.kept}>{composer}</ComposerViewportContent>
        </ComposerViewportContent>
        {overlay}
      </KeyboardTranslateView>
    </ComposerViewport>
  ) : (
    <ComposerViewport style={styles.viewport}>
      <KeyboardTranslateView style={styles.surface}>
        <View testID="composer-dock-content" collapsable={false} style={styles.content}>
          <ComposerDockBackground style={styles.background} />
          <View style={styles.content}>{content}</View>
        </View>
        <ComposerViewportContent style={styles.fitting}>
          <View style={styles.composer}>{composer}</View>
        </ComposerViewportContent>
        {overlay}
      </KeyboardTranslateView>
    </ComposerViewport>
  );
}

/** As much as the header takes at the top, so that the block stands in the middle of the window. */
const CENTERED_BOTTOM_INSET = HEADER_INNER_HEIGHT + SPACING[6];

const styles = StyleSheet.create((_theme, { insets }) => ({
  viewport: { flex: 1, overflow: "hidden" },
  surface: { flex: 1 },
  content: { flex: 1, justifyContent: "flex-end", pointerEvents: "box-none" },
  background: { position: "absolute", top: 0, right: 0, bottom: 0, left: 0 },
  fitting: { width: "100%", flexShrink: 1 },
  composer: { width: "100%", flexShrink: 1, paddingBottom: insets.bottom },

  centered: { flex: 1, alignItems: "center", justifyContent: "center", paddingBottom: CENTERED_BOTTOM_INSET },
  block: { width: "100%", maxWidth: MAX_CONTENT_WIDTH, flexShrink: 1 },
  form: { flexGrow: 0, flexShrink: 1, minHeight: 0 },
  kept: { width: "100%", flexShrink: 0 },
}));
