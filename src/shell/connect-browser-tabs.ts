import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { pluginBrowserTabs } from "@/plugins/boundaries/plugin-browser-tabs";

/** Where the app can show pages in tabs, plugins can open some, and none stays behind without its tab. */
export function connectBrowserTabs(): void {
  if (!isDesktopShellRuntime()) return;
  void import("@/workspace/browser/browser-store").then(({ createWorkspaceBrowser }) =>
    pluginBrowserTabs.connect(createWorkspaceBrowser),
  );
  void import("@/workspace/browser/workspace-browsers").then(({ endPagesWithTheirTabs }) => endPagesWithTheirTabs());
}
