import { BottomSheetModalProvider } from "@gorhom/bottom-sheet";
import type { ReactNode } from "react";
import { useKeyboardShift } from "../keyboard/keyboard-shift";
import { AnimatedView, useAnimatedStyle } from "../animation";
import { Overlay } from "../overlays/overlay";
import { useGlobalWebOverlayLayer } from "../overlays/overlay-layers";

/**
 * Gives a page's sheet its place among the other overlays, so that what opened last stands on top. It ends where a
 * phone's keyboard begins: the kit knows of none on a page.
 */
export function SheetHost({ children }: { children: ReactNode }) {
  const { shift } = useKeyboardShift();
  const aboveKeyboard = useAnimatedStyle(() => ({ bottom: shift.get() }), [shift]);
  return (
    <Overlay layer={useGlobalWebOverlayLayer("modal", true)}>
      <AnimatedView pointerEvents="box-none" style={[place, aboveKeyboard]}>
        <BottomSheetModalProvider>{children}</BottomSheetModalProvider>
      </AnimatedView>
    </Overlay>
  );
}

const place = { position: "absolute", top: 0, left: 0, right: 0 } as const;
