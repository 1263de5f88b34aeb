import { getDesktopHost } from "@/device/desktop-bridge";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { collectAllTabs, type WorkspaceLayout } from "@/session/workspace-layout/layout";
import type { WorkspaceBrowsers } from "../actions/open-tabs";
import { createWorkspaceBrowser, getBrowserRecord, getBrowserStore } from "./browser-store";
import { canShowPages, removeResidentBrowserWebview } from "./resident-webviews";

/** Ends a browser with its page. Resolves when the desktop shell has forgotten it too. */
export async function removeWorkspaceBrowser(browserId: string): Promise<void> {
  getBrowserStore().getState().removeBrowser(browserId);
  removeResidentBrowserWebview(browserId);
  await getDesktopHost()?.browser?.unregisterWorkspaceBrowser?.(browserId);
}

const browsers: WorkspaceBrowsers = {
  create: (initialUrl) => createWorkspaceBrowser({ initialUrl }).browserId,
  remove(browserId) {
    removeWorkspaceBrowser(browserId).catch((error: unknown) =>
      console.warn("[Browser] The desktop shell has not forgotten a closed tab", error),
    );
  },
};

/** What opens and closes the tabs of a workspace needs of their pages. Null where no tab can show a page. */
export function getWorkspaceBrowsers(): WorkspaceBrowsers | null {
  return canShowPages() ? browsers : null;
}

const listBrowserIds = ({ root }: WorkspaceLayout) =>
  collectAllTabs(root).flatMap(({ target }) => (target.kind === "browser" ? target.browserId : []));

/**
 * A page goes with its tab, be that closed or gone with its whole workspace: out of sight it would play and work on, and
 * the agents of all hosts could use it. Gives back what ends this.
 */
export function endPagesWithTheirTabs(): () => void {
  const store = getWorkspaceLayoutStore();
  return store.subscribe(({ layoutByWorkspace }, { layoutByWorkspace: before }) => {
    if (layoutByWorkspace === before) return;
    const changed = Object.entries(before).filter(([key, layout]) => layout !== layoutByWorkspace[key]);
    const candidates = changed.flatMap(([, layout]) => listBrowserIds(layout));
    if (candidates.length === 0) return;
    // An agent that closes a tab ends its page too, in the same moment.
    queueMicrotask(() => {
      const open = new Set(Object.values(store.getState().layoutByWorkspace).flatMap(listBrowserIds));
      for (const browserId of candidates)
        if (!open.has(browserId) && getBrowserRecord(browserId)) browsers.remove(browserId);
    });
  });
}
