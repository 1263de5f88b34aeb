/*
 * Carries the state of agents and workspaces to the browser's tab and to the dock of a Mac. On
 * each render the hook derives an image path and a badge count from live data, and effects write
 * them out when they change. The icon follows the agents and the browser's colour scheme, the
 * badge the workspaces alone. The icon's tag is shared with the page: one that is there is reused,
 * otherwise one is added and stays.
 */
import { useEffect, useRef, useSyncExternalStore } from "react";
import { getDesktopHost } from "@/device/desktop-bridge";
import { getIsDesktopShellMac } from "@/device/platform";
import { useAggregatedAgents } from "@/host-runtime/across-hosts/use-aggregated-agents";
import { useWorkspaceStatusesForBadges } from "@/replica/workspace/use-workspaces";
import {
  deriveFaviconStatus,
  deriveMacDockBadgeCountFromWorkspaceStatuses,
  getFaviconPath,
  type ColorScheme,
} from "./favicon-status";

/** The browser's own appearance, since its tabs don't follow the app's. */
const darkScheme = () => globalThis.matchMedia?.("(prefers-color-scheme: dark)");

/**
 * The query is held on to because matchMedia gives a new object at each call, and the listener has
 * to be removed from the one that got it. Being defined outside the hook keeps the function the
 * same, so React does not subscribe anew at each render.
 */
function subscribeToColorScheme(onChange: () => void) {
  const query = darkScheme();
  query?.addEventListener("change", onChange);
  return () => query?.removeEventListener("change", onChange);
}

/**
 * Dark where the browser can't be asked. A plain string compares equal from one read to the next,
 * as useSyncExternalStore needs.
 */
const readColorScheme = (): ColorScheme => ((darkScheme()?.matches ?? true) ? "dark" : "light");

function showFavicon(path: string): void {
  let link = document.querySelector<HTMLLinkElement>('link[rel="icon"]');
  if (!link) {
    link = document.createElement("link");
    link.rel = "icon";
    link.type = "image/png";
    document.head.append(link);
  }
  // The attribute holds the path as written, while `link.href` reads as a full address and would
  // differ each time.
  if (link.getAttribute("href") !== path) link.href = path;
}

async function showMacDockBadge(count: number | undefined): Promise<void> {
  if (!getIsDesktopShellMac()) return;
  try {
    // Each step may be absent, and then nothing happens. A call that fails is only logged, since
    // the effect doesn't wait for it.
    await getDesktopHost()?.window?.getCurrentWindow?.()?.setBadgeCount?.(count);
  } catch (error) {
    console.warn("[useFaviconStatus] Failed to update macOS dock badge", error);
  }
}

/** Lets the page's icon say what the agents do, and the dock how many workspaces wait for the person. */
export function useFaviconStatus(): void {
  const { agents } = useAggregatedAgents({ demand: true });
  const favicon = getFaviconPath(
    useSyncExternalStore(subscribeToColorScheme, readColorScheme),
    deriveFaviconStatus(agents),
  );
  useEffect(() => showFavicon(favicon), [favicon]);

  const badgeCount = deriveMacDockBadgeCountFromWorkspaceStatuses(useWorkspaceStatusesForBadges());
  // What the dock was last told. It starts as undefined, like a dock without a badge, so a first
  // render with nothing to do makes no call.
  const shownBadgeCount = useRef<number | undefined>(undefined);
  useEffect(() => {
    if (badgeCount === shownBadgeCount.current) return;
    shownBadgeCount.current = badgeCount;
    void showMacDockBadge(badgeCount);
  }, [badgeCount]);
}
