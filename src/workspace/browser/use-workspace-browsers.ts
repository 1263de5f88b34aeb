import { useEffect, useRef } from "react";
import { isRecord } from "@/base/is-record";
import { getDesktopHost } from "@/device/desktop-bridge";
import { listenToDesktopEvent } from "@/device/desktop-events";
import { collectAllTabs, getFocusedBrowserId, type WorkspaceLayout } from "@/session/workspace-layout/layout";
import { useStableEvent } from "@/ui/use-stable-event";
import { isLoadableUrl } from "./browser-url";

/** So many tabs may the pages of a workspace open within so many ms. Each one loads at once, and may open others. */
const MOST_NEW_TABS = 10;
const NEW_TABS_MS = 10_000;

/** What a page asks to open in a new tab, if the page is one of this workspace. */
export function resolveBrowserNewTabRequest(payload: unknown, layout: WorkspaceLayout): string | null {
  if (!isRecord(payload)) return null;
  const { sourceBrowserId, url } = payload;
  if (typeof sourceBrowserId !== "string" || !sourceBrowserId.trim()) return null;
  if (typeof url !== "string" || !isLoadableUrl(url)) return null;
  const isOwn = collectAllTabs(layout.root).some(
    ({ target }) => target.kind === "browser" && target.browserId === sourceBrowserId,
  );
  return isOwn ? url : null;
}

/** Joins a workspace's browser tabs to the desktop shell: what their pages open, and which one is in front. */
export function useWorkspaceBrowsers(
  workspaceId: string,
  layout: WorkspaceLayout,
  openUrl: (url: string) => void,
): void {
  const openedAt = useRef<readonly number[]>([]);
  const receive = useStableEvent((payload: unknown) => {
    const url = resolveBrowserNewTabRequest(payload, layout);
    const now = Date.now();
    const lately = openedAt.current.filter((time) => now - time < NEW_TABS_MS);
    if (!url || lately.length >= MOST_NEW_TABS) return;
    openedAt.current = [...lately, now];
    openUrl(url);
  });
  useEffect(() => {
    if (!getDesktopHost()?.events?.on) return;
    const listening = listenToDesktopEvent("browser-new-tab-request", receive);
    listening.catch((error: unknown) => console.warn("[Browser] Pages cannot open new tabs", error));
    return () => void listening.then((stop) => stop()).catch(() => {}); // reported above
  }, [receive]);

  const browserId = getFocusedBrowserId(layout);
  useEffect(() => {
    getDesktopHost()?.browser?.setWorkspaceActiveBrowser?.({ workspaceId, browserId });
  }, [workspaceId, browserId]);
}
