import { useState } from "react";
import type { ViewProps } from "react-native";

/**
 * What a header has room for beside the workspace's name: for all that plugins add, for controls with labels, with icons
 * alone, for menus in place of groups of controls, or for nothing more than what leads on from here.
 */
export type HeaderRoom = "plugins" | "labels" | "icons" | "menus" | "name";

/** The width is what the window's buttons leave of the header, in px. */
function resolveHeaderRoom(width: number): HeaderRoom {
  if (width >= 760) return "plugins";
  if (width >= 596) return "labels";
  if (width >= 436) return "icons";
  return width >= 290 ? "menus" : "name";
}

/** Of the header that was measured last. The next workspace's is as wide, and should not change after its first paint. */
let latest: HeaderRoom = "plugins";

function measureRoom(width: number): HeaderRoom {
  // A workspace that is out of sight has no width.
  if (width > 0) latest = resolveHeaderRoom(width);
  return latest;
}

/** The sidebars leave the header less room than the window has, so it is the header itself that is measured. */
export function useHeaderRoom(): { room: HeaderRoom; onContentLayout: NonNullable<ViewProps["onLayout"]> } {
  const [room, setRoom] = useState(latest);
  return {
    room,
    onContentLayout: ({ nativeEvent }) => setRoom(measureRoom(nativeEvent.layout.width)),
  };
}
