/*
 * Draws the frame around every screen and makes the page-wide adjustments when it mounts. The
 * nesting settles what each part can rely on: a component reads only the contexts of the providers
 * above it, so the listeners and the shell sit innermost.
 */
import { useEffect } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AppearanceProvider } from "@/chrome/appearance-provider";
import { rememberPluginThemeHost, usePluginThemeCatalog } from "@/plugins/themes/use-plugin-theme-catalog";
import { installMarkdownCopy } from "@/rich-text/markdown/copy-selection";
import { WindowChromeProvider } from "@/ui/window-regions/window-chrome-provider";
import { AppShell } from "./app-shell";
import { ErrorNotices } from "./error-notices";
import { OfferLinkListener } from "./listeners/offer-link-listener";
import { PushNotificationRouter } from "./listeners/push-notification-router";
import {
  installWebScrollbarStyles,
  keepMiddleClicksFromPasting,
  keepPageFromDroppedFiles,
  recordReleasesOfPressesOnly,
} from "./page/page-adjustments";
import { StatusBar } from "./page/status-bar";
import { useFaviconStatus } from "./page/use-favicon-status";
import { WindowChromeLookSync } from "./page/window-chrome-look-sync";
import { Providers } from "./providers";
import { HostRuntimeBootstrapProvider } from "./start-up/bootstrap-provider";

/**
 * All that is there whatever screen is shown. The hosts begin to connect, and a tapped notification is caught, while
 * the settings still load; everything inside the appearance waits for those.
 */
export function RootLayout() {
  // Each of these is handed to useEffect as it is, so whatever it returns is taken for its
  // cleanup: it may return a function or nothing. The empty lists keep redraws from installing
  // anything twice.
  useEffect(installWebScrollbarStyles, []);
  useEffect(keepPageFromDroppedFiles, []);
  useEffect(keepMiddleClicksFromPasting, []);
  useEffect(recordReleasesOfPressesOnly, []);
  useEffect(installMarkdownCopy, []);
  // Though written deep inside the tree, usePluginThemeCatalog runs as a hook of RootLayout
  // itself. It therefore cannot read a context that the providers below supply, and a change it
  // reports redraws this layout.
  return (
    <View style={styles.app}>
      <Providers>
        <WindowChromeProvider>
          <HostRuntimeBootstrapProvider>
            <PushNotificationRouter />
            <AppearanceProvider pluginThemes={usePluginThemeCatalog()} onSelectPluginTheme={rememberPluginThemeHost}>
              <WindowChromeLookSync />
              <OfferLinkListener />
              <ErrorNotices />
              <FaviconStatusSync />
              <StatusBar />
              <AppShell />
            </AppearanceProvider>
          </HostRuntimeBootstrapProvider>
        </WindowChromeProvider>
      </Providers>
    </View>
  );
}

/**
 * A component only so that the hook runs beneath the providers, and so that its updates redraw
 * this empty node and not the whole layout.
 */
function FaviconStatusSync() {
  useFaviconStatus();
  return null;
}

const styles = StyleSheet.create(({ colors }, { insets }) => ({
  app: {
    flex: 1,
    // Clear of the notch when the phone lies on its side.
    paddingLeft: insets.left,
    paddingRight: insets.right,
    backgroundColor: colors.surface0,
  },
}));
