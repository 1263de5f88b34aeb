/*
 * Gives plugins a dialog in two parts. PluginModal draws no sheet: it passes its state and header
 * down by context, and Modal.Content shows them in an adaptive sheet. The sheet may draw its
 * children elsewhere in the tree, so Content gathers the query client, the toasts and the plugin's
 * runtime where it stands, and wraps them around the children again.
 */
import { QueryClientProvider, useQueryClient } from "@tanstack/react-query";
import { createContext, use, type ReactElement, type ReactNode } from "react";
import type { StyleProp, ViewStyle } from "react-native";
import { ToastApiProvider, useToast } from "@/ui/overlays/toast";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useStableEvent } from "@/ui/use-stable-event";
import { SurfaceErrorBoundary } from "../boundaries/surface-error-boundary";
import { usePluginRuntimeContextBridge } from "../runtime/plugin-contexts";

interface ModalState {
  open: boolean;
  dismiss: () => void;
  header: { title: string; leading?: ReactElement };
}

const ModalContext = createContext<ModalState | null>(null);

interface PluginModalProps {
  title: string;
  icon?: ReactElement;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  children?: ReactNode;
}

/** A dialog of a plugin's. What it shows stands in its `Modal.Content`. */
export function PluginModal({ title, icon, open, onOpenChange, children }: PluginModalProps) {
  // Closing is a request: `open` stays as it is until the owner answers `onOpenChange(false)` by
  // passing false.
  const dismiss = useStableEvent(() => onOpenChange(false));
  return <ModalContext value={{ open, dismiss, header: { title, leading: icon } }}>{children}</ModalContext>;
}

interface ContentProps {
  style?: StyleProp<ViewStyle>;
  contentContainerStyle?: StyleProp<ViewStyle>;
  /**
   * True when left out. False also gives the sheet a desktop height of 85%, where otherwise none
   * is set.
   */
  scrollable?: boolean;
  children?: ReactNode;
}

PluginModal.Content = function PluginModalContent({
  style,
  contentContainerStyle,
  scrollable = true,
  children,
}: ContentProps) {
  const modal = use(ModalContext);
  if (!modal) throw new Error("Modal.Content must be rendered inside Modal");
  const queryClient = useQueryClient();
  const toast = useToast();
  // Read here and not within `bridge`, whose content may lie where these contexts don't reach.
  const bridgeRuntime = usePluginRuntimeContextBridge();
  // The boundary stands inside the two providers but around the plugin's runtime and content, so
  // it catches what either throws and can itself use the query client and the toasts.
  const bridge = (content: ReactNode) => (
    <QueryClientProvider client={queryClient}>
      <ToastApiProvider api={toast}>
        {/* On phones a sheet is drawn outside of the boundary around the plugin's place. */}
        <SurfaceErrorBoundary Surface={PluginModal}>{bridgeRuntime(content)}</SurfaceErrorBoundary>
      </ToastApiProvider>
    </QueryClientProvider>
  );
  return (
    <AdaptiveModalSheet
      visible={modal.open}
      onClose={modal.dismiss}
      header={modal.header}
      bodyStyle={style}
      contentStyle={contentContainerStyle}
      scrollable={scrollable}
      desktopHeight={scrollable ? undefined : "85%"}
      contextBridge={bridge}
    >
      {children}
    </AdaptiveModalSheet>
  );
};
