import { getDesktopHost } from "@/device/desktop-bridge";
import type { WorkspaceBrowsers } from "../actions/open-tabs";
import { createWorkspaceBrowser, getBrowserStore } from "./browser-store";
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
