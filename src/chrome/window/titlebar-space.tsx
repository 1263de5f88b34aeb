import { WindowChromeSafeArea } from "@/ui/window-regions/window-chrome-safe-area";
import { TitlebarDragRegion } from "./titlebar-drag-region";

/** At the top of a screen without a header: keeps it clear of the window's buttons, and moves the window. */
export function TitlebarSpace() {
  return (
    <WindowChromeSafeArea placement="below">
      <TitlebarDragRegion />
    </WindowChromeSafeArea>
  );
}
