import { Stack, useNavigationContainerRef } from "expo-router";
import { useEffect, type ReactNode } from "react";
import { MobilePanelsProvider } from "@/chrome/mobile-panels/mobile-panels-provider";
import { registerWorkspaceRouteNavigationRef } from "@/navigation/navigate-to-workspace-route";
import { FloatingPanelPortalHost } from "@/ui/autocomplete/floating-panel-portal";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { CompactPanels } from "./compact-panels";
import { ExplorerBesideScreens } from "./explorer-beside-screens";
import { WorkspaceDeckHolder } from "./host-routes/workspace-deck-holder";
import { ShellCompanions } from "./late-shell";
import { OpenProjectListener } from "./listeners/open-project-listener";
import { useCompactWebViewportZoomLock } from "./page/page-adjustments";
import { SidebarModel } from "./sidebar-model";
import { useStoreReady } from "./start-up/bootstrap-provider";
import { ThemedStack } from "./themed-stack";
import { WindowFrame } from "./window-frame";

/** The screens, in the app's frame. */
export function AppShell() {
  return (
    <>
      <OpenProjectListener />
      <AppContainer>
        <WorkspaceRouteNavigationBridge />
        <WorkspaceDeckHolder>
          <RootStack />
        </WorkspaceDeckHolder>
      </AppContainer>
    </>
  );
}

/**
 * The frame around every screen. What stays beside the screens (the sidebar, the window's own controls) is laid out
 * here around the children; a dialog that can open over any screen stands among the companions.
 */
function AppContainer({ children }: { children: ReactNode }) {
  useCompactWebViewportZoomLock(useIsCompactFormFactor());
  return (
    <MobilePanelsProvider>
      <SidebarModel>
        <ExplorerBesideScreens>
          <CompactPanels>
            <WindowFrame>{children}</WindowFrame>
            <FloatingPanelPortalHost />
          </CompactPanels>
        </ExplorerBesideScreens>
        <ShellCompanions />
      </SidebarModel>
    </MobilePanelsProvider>
  );
}

function WorkspaceRouteNavigationBridge() {
  const container = useNavigationContainerRef();
  useEffect(() => registerWorkspaceRouteNavigationRef(container), [container]);
  return null;
}

/**
 * A "singular" screen is there once for each address: opened again, it comes to the top, and only the browser's history
 * grows. It is for what people go to and fro between.
 *
 * While the desktop shell starts its own daemon, most screens wait behind the splash. Those that only a person without a
 * host needs give way to the index instead, which knows by then whether there is one.
 */
function RootStack() {
  const storeReady = useStoreReady();
  return (
    <ThemedStack>
      <Stack.Screen name="index" />
      <Stack.Screen name="new" />
      <Stack.Screen name="open-project" dangerouslySingular />
      <Stack.Screen name="sessions" dangerouslySingular />
      <Stack.Screen name="schedules" dangerouslySingular />
      <Stack.Protected guard={storeReady}>
        <Stack.Screen name="welcome" />
        <Stack.Screen name="pair-scan" />
      </Stack.Protected>
      <Stack.Screen name="h/[serverId]" dangerouslySingular />
      <Stack.Screen name="settings" />
    </ThemedStack>
  );
}
