import { BottomSheetModalProvider } from "@gorhom/bottom-sheet";
import type { ReactNode } from "react";
import { Overlay } from "../overlays/overlay";
import { useGlobalWebOverlayLayer } from "../overlays/overlay-layers";

/** Gives a page's sheet its place among the other overlays, so that what opened last stands on top. */
export function SheetHost({ children }: { children: ReactNode }) {
  return (
    <Overlay layer={useGlobalWebOverlayLayer("modal", true)}>
      <BottomSheetModalProvider>{children}</BottomSheetModalProvider>
    </Overlay>
  );
}
