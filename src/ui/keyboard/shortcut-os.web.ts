import { getIsDesktopShellMac } from "@/device/platform";
import type { ShortcutOs } from "./format-shortcut";

/** Whose names the keys in front of the person have. */
export function getShortcutOs(): ShortcutOs {
  return getIsDesktopShellMac() || isMacUserAgent() ? "mac" : "non-mac";
}

function isMacUserAgent(): boolean {
  const { userAgent, platform } = navigator;
  return /Macintosh|Mac OS|iPhone|iPad|iPod/i.test(userAgent) || /Mac|iPhone|iPad|iPod/i.test(platform);
}
