import type { DesktopWindowChromeMode } from "@/device/desktop-bridge";
import { HEADER_INNER_HEIGHT } from "../layout";

/** The systems on which the app draws the window's buttons itself. */
export type CustomWindowChromeMode = Exclude<DesktopWindowChromeMode, "native-mac">;

export interface DesktopWindowControlsPresentation {
  controlWidth: number;
  controlHeight: number;
  /** What lies below the buttons leaves this much free. */
  railHeight: number;
  glyphSize: number;
  glyphStrokeWidth: number;
  /** What lights up under the pointer: a circle of 24 pixels, or the whole button. */
  hoverShape: "circle" | "button";
}

// The buttons end where a header's line begins, so that the line runs through below them.
const row = { controlHeight: HEADER_INNER_HEIGHT - 1, railHeight: HEADER_INNER_HEIGHT };

const presentations: Record<CustomWindowChromeMode, DesktopWindowControlsPresentation> = {
  "custom-windows": { ...row, controlWidth: 46, glyphSize: 16, glyphStrokeWidth: 1, hoverShape: "button" },
  "custom-linux": { ...row, controlWidth: 34, glyphSize: 16, glyphStrokeWidth: 1.25, hoverShape: "circle" },
};

export function getDesktopWindowControlsPresentation(mode: CustomWindowChromeMode): DesktopWindowControlsPresentation {
  return presentations[mode];
}

/** The width of the three buttons together. */
export function getDesktopWindowControlsWidth(mode: CustomWindowChromeMode): number {
  return 3 * presentations[mode].controlWidth;
}
