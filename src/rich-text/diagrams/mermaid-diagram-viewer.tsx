/*
 * Opens a drawn diagram as a modal dialog over the app. The code and colour scheme go through the
 * render model, whose request is handed to an interactive web view; the page's answers come back
 * through `rendered` and `renderFailed`, which update the model. The remaining block props serve
 * only the source listing, which is laid over the diagram on demand. Escape, the overlay's back
 * action and the close button all end in the same `onClose`, so closing is left to the parent.
 */
import { useState, type ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, View } from "react-native";
import { ScrollView } from "@/ui/scroll-view";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { StyleSheet } from "react-native-unistyles";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { CodeXml, Workflow, X } from "@/ui/icons";
import { Overlay } from "@/ui/overlays/overlay";
import { useGlobalWebOverlayLayer } from "@/ui/overlays/overlay-layers";
import { closeOnEscape } from "@/ui/overlays/overlay-stack";
import { useWebOverlayRegistration } from "@/ui/overlays/use-web-overlay-registration";
import { foreground, ThemedIcon } from "@/ui/themed-icon";
import { HighlightedCodeBlock, type CodeBlockProps } from "../code/highlighted-code-block";
import { MermaidWebView } from "./mermaid-web-view";
import { useMermaidRenderModel } from "./use-mermaid-render-model";

/**
 * `language` is left out because the source block is given "mermaid" here.
 */
interface Props extends Omit<CodeBlockProps, "language"> {
  /**
   * The fence passes the scheme of the drawing it shows, which may differ from the current theme
   * while a new one is pending.
   */
  colorScheme: "light" | "dark";
  onClose: () => void;
}

/** The diagram over the whole window, to be moved and zoomed; its source lies on top when asked for. */
export function MermaidDiagramViewer({ code, colorScheme, onClose, ...block }: Props) {
  const { t } = useTranslation();
  const { top, bottom } = useSafeAreaInsets();
  // "complete", since the fence hands over the source of a finished drawing, not a text that still
  // grows.
  const model = useMermaidRenderModel(code, "complete", colorScheme);
  // Covers the page instead of replacing it: the web view stays mounted, so the position and zoom
  // kept inside the page survive a look at the source.
  const [isSourceShown, setSourceShown] = useState(false);
  const layer = useGlobalWebOverlayLayer("modal", true);
  // Escape arrives here even after a click on the diagram, because the page prevents the default
  // of `mousedown` and so leaves the focus with the app.
  const registration = useWebOverlayRegistration({ active: true, layer, onKeyDown: closeOnEscape(onClose) });
  // The order of the children matters: the source comes after the web view to cover it, and the
  // buttons come last to stay within reach above both.
  return (
    <Overlay layer={layer} onBack={onClose}>
      <View
        ref={registration}
        role="dialog"
        aria-modal
        aria-label={t("message.diagram.diagram")}
        tabIndex={-1}
        style={[styles.backdrop, inlineDynamicStyle({ paddingTop: top, paddingBottom: bottom })]}
      >
        <View style={styles.content}>
          <MermaidWebView
            request={model.request}
            interactive
            onRendered={model.rendered}
            onRenderFailed={model.renderFailed}
            style={styles.content}
          />
          {isSourceShown && (
            <ScrollView style={styles.source} contentContainerStyle={styles.sourceContent}>
              <HighlightedCodeBlock {...block} code={code} language="mermaid" />
            </ScrollView>
          )}
          <View style={styles.buttons}>
            <ViewerButton
              icon={isSourceShown ? Workflow : CodeXml}
              label={t(isSourceShown ? "message.diagram.viewDiagram" : "message.diagram.viewSource")}
              onPress={() => setSourceShown(!isSourceShown)}
            />
            <ViewerButton icon={X} label={t("common.actions.close")} onPress={onClose} />
          </View>
        </View>
      </View>
    </Overlay>
  );
}

interface ViewerButtonProps {
  icon: ComponentType<{ size: number; color: string }>;
  /**
   * Read out by screen readers; the button itself shows just the icon.
   */
  label: string;
  onPress: () => void;
}

function ViewerButton({ icon, label, onPress }: ViewerButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      hitSlop={12}
      onPress={onPress}
      style={styles.button}
    >
      <ThemedIcon icon={icon} size={20} color={foreground} />
    </Pressable>
  );
}

/**
 * The large top padding of the source keeps its first lines clear of the buttons. The backdrop can
 * take the focus, hence no outline on the web.
 */
const styles = StyleSheet.create(({ colors, spacing, borderRadius }) => ({
  backdrop: { flex: 1, pointerEvents: "auto", backgroundColor: colors.surface0, _web: { outlineWidth: 0 } },
  content: { flex: 1 },
  source: { ...StyleSheet.absoluteFillObject, backgroundColor: colors.surface0 },
  sourceContent: { padding: spacing[4], paddingTop: spacing[12] },
  buttons: { position: "absolute", top: spacing[2], right: spacing[4], flexDirection: "row", gap: spacing[2] },
  button: { padding: spacing[2], borderRadius: borderRadius.lg, backgroundColor: colors.surface2 },
}));
