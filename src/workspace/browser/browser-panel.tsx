/*
 * Registers the "browser" panel: what to draw in a tab, and how to name and mark the tab itself.
 * The component joins pane context and tab target into props for the pane, while the descriptor
 * hook reads the same browser's record for label, icon and busy state.
 */
import { useMemo } from "react";
import { Image } from "react-native";
import { usePaneContext, usePaneFocus, usePaneTarget } from "@/panels/panes/pane-context";
import { definePanel, type PanelIcon } from "@/panels/registry/panel-registry";
import { Globe } from "@/ui/icons";
import { BrowserPane } from "./browser-pane";
import { readUrl } from "@/base/read-url";
import { DEFAULT_BROWSER_URL } from "./browser-url";
import { useBrowserRecord } from "./use-browser-record";

function BrowserPanel() {
  const { serverId, workspaceId } = usePaneContext();
  const { browserId } = usePaneTarget("browser");
  const { focusPane } = usePaneFocus();
  // The key remounts the pane for another browser, so typed text and picking state do not carry
  // over.
  return <BrowserPane key={browserId} {...{ browserId, serverId, workspaceId }} onFocusPane={focusPane} />;
}

function createFaviconIcon(uri: string): PanelIcon {
  return ({ size }) => (
    <Image accessibilityIgnoresInvertColors source={{ uri }} style={{ width: size, height: size, borderRadius: 3 }} />
  );
}

/**
 * A blank title gives way to the host name, and about:blank, which has no host, to the address
 * itself.
 */
function resolveBrowserLabel(title: string, url: string): string {
  return title.trim() || readUrl(url)?.hostname || url;
}

export const browserPanelRegistration = definePanel("browser", {
  component: BrowserPanel,
  presentation: {
    label: (t) => t("workspace.tabs.fallback.browser"),
    subtitle: (t) => t("workspace.tabs.fallback.browser"),
    tooltip: (t) => t("workspace.tabs.fallback.browser"),
    icon: Globe,
  },
  useDescriptor({ browserId }) {
    const record = useBrowserRecord(browserId);
    const { url = DEFAULT_BROWSER_URL, title = "", faviconUrl = null } = record ?? {};
    // A new function is a new component type to React, so without the memo the favicon would
    // remount on each render.
    const icon = useMemo(() => (faviconUrl ? createFaviconIcon(faviconUrl) : Globe), [faviconUrl]);
    const label = resolveBrowserLabel(title, url);
    const statusBucket = record?.isLoading ? "running" : null;
    return { label, subtitle: url, tooltip: url || label, titleState: "ready", icon, statusBucket };
  },
});
