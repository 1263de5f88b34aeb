import { Overlay } from "@/ui/overlays/overlay";
import { useGlobalWebOverlayLayer } from "@/ui/overlays/overlay-layers";
import type { OverlayKeyEvent } from "@/ui/overlays/overlay-stack";
import { useWebOverlayRegistration } from "@/ui/overlays/use-web-overlay-registration";
import { isControlFocused } from "@/ui/row/focused-control";
import type { CommandCenterFrameProps } from "./command-center-frame-props";
import { CommandCenterPanel } from "./command-center-panel";

/** The next letters are meant for the field, wherever else the mouse was pressed. */
function keepFieldFocused(event: { target: unknown; preventDefault: () => void }): void {
  if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
}

export function CommandCenterFrame({ visible, onClose, onKey, children }: CommandCenterFrameProps) {
  const layer = useGlobalWebOverlayLayer("modal", visible);
  const panel = useWebOverlayRegistration({
    active: visible,
    layer,
    // What was chosen may lead elsewhere: the command center sees to the focus itself.
    returnsFocus: false,
    onKeyDown(event: OverlayKeyEvent) {
      // Tab may have led to a button, which has Enter for itself.
      if ((event.key === "Enter" && isControlFocused()) || !onKey(event.key)) return false;
      event.preventDefault();
      event.stopPropagation();
      return true;
    },
  });
  return (
    visible && (
      <Overlay layer={layer} onBack={onClose}>
        <CommandCenterPanel panelRef={panel} onClose={onClose} onMouseDown={keepFieldFocused}>
          {children}
        </CommandCenterPanel>
      </Overlay>
    )
  );
}
