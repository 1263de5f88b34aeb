import { Stack, useNavigationContainerRef } from "expo-router";
import { useEffect } from "react";
import { StyleSheet } from "react-native-unistyles";
import { View } from "react-native";
import { AppearanceProvider } from "@/chrome/appearance-provider";
import { registerWorkspaceRouteNavigationRef } from "@/navigation/go-to-workspace";
import { HostSessionManager } from "./host-session/host-session-manager";
import { AgentNavigationListener } from "./listeners/agent-navigation-listener";
import { OfferLinkListener } from "./listeners/offer-link-listener";
import { PushNotificationRouter } from "./listeners/push-notification-router";
import { installWebScrollbarStyles } from "./page/page-adjustments";
import { useFaviconStatus } from "./page/use-favicon-status";
import { Providers } from "./providers";
import { HostRuntimeBootstrapProvider, useStoreReady } from "./start-up/bootstrap-provider";
import { ThemedStack } from "./themed-stack";

/**
 * All that is there whatever screen is shown. The hosts begin to connect, and a tapped notification is caught, while
 * the settings still load; everything inside the appearance waits for those.
 */
export function RootLayout() {
  useEffect(installWebScrollbarStyles, []);
  return (
    <View style={styles.app}>
      <Providers>
        <HostRuntimeBootstrapProvider>
          <PushNotificationRouter />
          <AppearanceProvider>
            <OfferLinkListener />
            <HostSessionManager />
            <FaviconStatusSync />
            <AgentNavigationListener />
            <WorkspaceRouteNavigationBridge />
            <RootStack />
          </AppearanceProvider>
        </HostRuntimeBootstrapProvider>
      </Providers>
    </View>
  );
}

function FaviconStatusSync() {
  useFaviconStatus();
  return null;
}

function WorkspaceRouteNavigationBridge() {
  const container = useNavigationContainerRef();
  useEffect(() => registerWorkspaceRouteNavigationRef(container), [container]);
  return null;
}

function RootStack() {
  const storeReady = useStoreReady();
  return (
    <ThemedStack>
      <Stack.Screen name="index" />
      <Stack.Protected guard={storeReady}>
        <Stack.Screen name="welcome" />
        <Stack.Screen name="settings/index" />
        <Stack.Screen name="settings/[section]" />
        <Stack.Screen name="new" />
        <Stack.Screen name="open-project" />
        <Stack.Screen name="sessions" />
        <Stack.Screen name="schedules" />
        <Stack.Screen name="pair-scan" />
      </Stack.Protected>
      <Stack.Screen name="h/[serverId]" />
      <Stack.Screen name="settings/hosts/[serverId]/index" />
      <Stack.Screen name="settings/hosts/[serverId]/[hostSection]" />
      <Stack.Screen name="settings/hosts/[serverId]/plugins/[pluginId]/[screenId]" />
      <Stack.Screen name="settings/hosts/[serverId]/projects/index" />
      <Stack.Screen name="settings/hosts/[serverId]/projects/[projectId]" />
    </ThemedStack>
  );
}

const styles = StyleSheet.create(({ colors }) => ({ app: { flex: 1, backgroundColor: colors.surface0 } }));
