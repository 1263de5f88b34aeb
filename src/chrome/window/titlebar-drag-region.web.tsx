import type { CSSProperties } from "react";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { titlebarDragSurfaceStyle } from "./titlebar-drag-surface-style";

type ShellStyle = CSSProperties & { WebkitAppRegion: "drag" | "no-drag" };

const place = { position: "absolute", top: 0, left: 0, width: "100%" } as const;
const area: ShellStyle = { ...place, ...titlebarDragSurfaceStyle, display: "block", height: "100%" };
/** Here the window's own edge is grabbed, to make it taller. */
const edge: ShellStyle = { ...place, height: 4, WebkitAppRegion: "no-drag" };

/** The shell does not ask what lies on top: it takes every press on the area, unless the control there refuses. */
const controls = `:is(a, input, textarea, select, [tabindex="0"], [role="dialog"], [role="menu"], [role="listbox"])`;
const refusal = `${controls} { -webkit-app-region: no-drag; }`;

/** Lets the window be moved by the row whose first child this is. */
export function TitlebarDragRegion() {
  if (!isDesktopShellRuntime()) return null;
  return (
    <>
      <style href="titlebar-controls" precedence="default">
        {refusal}
      </style>
      <div style={area} />
      <div style={edge} />
    </>
  );
}
