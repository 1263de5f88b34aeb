import { isDesktopShellRuntime } from "@/device/desktop-bridge";

/** Where the app can show pages in tabs, none stays behind without one. */
export function keepBrowserPagesToTabs(): void {
  if (isDesktopShellRuntime())
    void import("@/workspace/browser/workspace-browsers").then(({ endPagesWithTheirTabs }) => endPagesWithTheirTabs());
}
