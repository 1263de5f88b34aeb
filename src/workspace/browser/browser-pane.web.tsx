/*
 * Shows a browser tab's live page inside a workspace pane, below the toolbar and the last error.
 * The page is no React child: an effect gets the browser's webview and hands it, with two host
 * elements, to `showPage`. The stored record drives what is drawn around it, and the effect's
 * cleanup parks the page on unmount or when a mobile panel covers it.
 */
import { useEffect, useRef } from "react";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { Alert } from "@/ui/controls/alert";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { domElement } from "@/ui/dom-element";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableEvent } from "@/ui/use-stable-event";
import type { BrowserPaneProps } from "./browser-pane-props";
import { RESPONSIVE_BROWSER_VIEWPORT } from "./browser-records";
import { getBrowserRecord } from "./browser-store";
import { BrowserToolbar } from "./browser-toolbar";
import { BrowserUnavailable } from "./browser-unavailable";
import { DEFAULT_BROWSER_URL } from "./browser-url";
import { canShowPages, ensureResidentBrowserWebview } from "./resident-webviews";
import { showPage } from "./show-page";
import { useBrowserRecord, useHasReadBrowsers } from "./use-browser-record";

export function BrowserPane(props: BrowserPaneProps) {
  // Until the kept browsers are read nothing is drawn, since a missing record would make the
  // effect below load the default address instead of the kept one.
  const isReady = useHasReadBrowsers();
  if (!canShowPages()) return <BrowserUnavailable browserId={props.browserId} />;
  return isReady && <LivePane {...props} />;
}

function LivePane({ browserId, serverId, workspaceId, onFocusPane }: BrowserPaneProps) {
  const record = useBrowserRecord(browserId);
  const { viewport = RESPONSIVE_BROWSER_VIEWPORT, lastError = null } = record ?? {};
  const scroller = useRef<HostInstance>(null);
  const target = useRef<HostInstance>(null);
  // Both functions are dependencies of the effect; a new identity on each render would park the
  // page and show it again each time.
  const getViewport = useStableEvent(() => viewport);
  const focusPane = useStableEvent(onFocusPane);
  // What slides over a compact screen belongs to the app, and would lie below the page.
  const isCompact = useIsCompactFormFactor();
  // The store hook stands left of the && so that it runs on each render, as hooks must.
  const isCovered = useStore(getPanelStore(), ({ mobilePanel }) => mobilePanel.target !== "agent") && isCompact;

  useEffect(() => {
    const [frame, place] = [domElement(scroller.current), domElement(target.current)];
    if (isCovered || !frame || !place) return;
    // Read from the store and not from `record`, so a navigation that changes the address does not
    // rerun the effect.
    const url = getBrowserRecord(browserId)?.url ?? DEFAULT_BROWSER_URL;
    const view = ensureResidentBrowserWebview({ browserId, workspaceId, url });
    if (!view) return;
    view.addEventListener("focus", focusPane);
    const park = showPage({ browserId, view, target: place, scroller: frame, getViewport });
    return () => {
      view.removeEventListener("focus", focusPane);
      park();
    };
  }, [browserId, workspaceId, isCovered, focusPane, getViewport]);

  // A fixed 390 × 844 page keeps that size without growing or shrinking, and a smaller pane
  // scrolls around it; a responsive one gives false here and fills the pane.
  const size = viewport.mode === "fixed" && { width: viewport.width, height: viewport.height };
  return (
    <View style={styles.pane}>
      <BrowserToolbar browserId={browserId} record={record} place={{ serverId, workspaceId }} />
      {lastError && (
        <View style={styles.problem}>
          <Alert size="xs" variant="error" title={lastError} />
        </View>
      )}
      <View ref={scroller} style={[styles.scroller, inlineDynamicStyle({ overflow: "auto" as "scroll" })]}>
        <View
          ref={target}
          style={[styles.page, size && inlineDynamicStyle({ ...size, flexGrow: 0, flexShrink: 0, flexBasis: "auto" })]}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }) => ({
  pane: { flex: 1, backgroundColor: colors.surface0 },
  problem: { padding: spacing[2] },
  scroller: { flex: 1, minHeight: 0 },
  page: { flex: 1 },
}));
