import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { pluginBrowserTabs } from "@/plugins/boundaries/plugin-browser-tabs";

/** Where the app can show pages in tabs, plugins can open some. */
export function connectPluginBrowserTabs(): void {
  if (!isDesktopShellRuntime()) return;
  void import("@/workspace/browser/browser-store").then(({ createWorkspaceBrowser }) =>
    pluginBrowserTabs.connect(createWorkspaceBrowser),
  );
}
