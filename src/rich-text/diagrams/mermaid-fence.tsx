import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, View, type TextStyle, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import { HighlightedCodeBlock, type CodeBlockProps } from "../code/highlighted-code-block";
import type { TextPhase } from "../reveal/text-reveal";
import { MermaidDiagramViewer } from "./mermaid-diagram-viewer";
import { MermaidWebView } from "./mermaid-web-view";
import { useMermaidRenderModel } from "./use-mermaid-render-model";

const MAX_HEIGHT = 480;
/** Enough for the page to draw in before it is known how high the diagram is. */
const UNSEEN_HEIGHT = 240;

export interface MermaidFenceProps extends Omit<CodeBlockProps, "language"> {
  phase: TextPhase;
}

/** Shows the source until it is drawn, and again when it cannot be. */
export function MermaidFence({ code, phase, ...block }: MermaidFenceProps) {
  const { t } = useTranslation();
  const { colorScheme } = useThemeWhileActive();
  const model = useMermaidRenderModel(code, phase, colorScheme);
  const [isDrawnHere, setDrawnHere] = useState(false);
  const [isViewerOpen, setViewerOpen] = useState(false);
  // It must not cover another conversation, to which a notification may have led.
  const isInSight = useRetainedPanelActive();
  if (isViewerOpen && !isInSight) setViewerOpen(false);
  const { visible } = model.state;
  const drawing = isDrawnHere ? visible : null;
  return (
    <View>
      {!drawing && (
        <View style={visible && styles.over}>
          <HighlightedCodeBlock
            {...block}
            code={code}
            language="mermaid"
            textStyle={{ ...block.textStyle, flexGrow: 1 }}
          />
        </View>
      )}
      <View style={!visible && styles.unseen}>
        <View style={[getDiagramBoxStyle(block.textStyle), styles.box]}>
          <MermaidWebView
            request={model.request}
            interactive={false}
            onRendered={(message) => {
              setDrawnHere(true);
              model.rendered(message);
            }}
            onRenderFailed={model.renderFailed}
            style={inlineDynamicStyle({ height: visible ? Math.min(visible.height, MAX_HEIGHT) : UNSEEN_HEIGHT })}
          />
          {drawing && (
            <Pressable
              // A page knows no button that is an image.
              accessibilityRole={isWeb ? "button" : "imagebutton"}
              accessibilityLabel={t("message.diagram.diagram")}
              onPress={() => setViewerOpen(true)}
              style={styles.cover}
            />
          )}
        </View>
      </View>
      {isViewerOpen && drawing && (
        <MermaidDiagramViewer
          {...block}
          code={drawing.source}
          colorScheme={drawing.colorScheme}
          onClose={() => setViewerOpen(false)}
        />
      )}
    </View>
  );
}

/** What of the fence's style makes its box. */
function getDiagramBoxStyle(textStyle: TextStyle = {}): ViewStyle {
  const { backgroundColor, borderColor, borderRadius, borderWidth, padding } = textStyle;
  const { marginBottom, marginTop, marginVertical } = textStyle;
  return { backgroundColor, borderColor, borderRadius, borderWidth, padding, marginBottom, marginTop, marginVertical };
}

const styles = StyleSheet.create({
  box: { overflow: "hidden" },
  /** The size of an earlier drawing is known: the code takes no more room than the diagram will. */
  over: { ...StyleSheet.absoluteFillObject, zIndex: 1, overflow: "hidden" },
  /** Takes the touches, so that none reaches the page. */
  cover: StyleSheet.absoluteFillObject,
  /** In its place in the text: where something comes from elsewhere, browsers let the text in view jump. */
  unseen: { height: 0, overflow: "hidden", opacity: 0, pointerEvents: "none" },
});
