import { Stack, useNavigationContainerRef } from "expo-router";
import { useEffect, type ReactNode } from "react";
import { ChangelogHost } from "@/chrome/changelog/changelog-sheet";
import { AppDiagnosticHost } from "@/chrome/diagnostics/app-diagnostic-sheet";
import { DownloadToast } from "@/chrome/downloads/download-toast";
import { MobilePanelsProvider } from "@/chrome/mobile-panels/mobile-panels-provider";
import { KeyboardShortcutsDialog } from "@/chrome/keyboard-shortcuts-dialog";
import { VoiceOutOfSight } from "@/chrome/voice/voice-out-of-sight";
import { CommandCenter } from "@/command-center/command-center";
import { registerWorkspaceRouteNavigationRef } from "@/navigation/navigate-to-workspace-route";
import { ProviderSettingsHost } from "@/providers/settings-sheet/provider-settings-host";
import { AddProjectFlowHost } from "@/screens/projects/add-project/add-project-flow";
import { WorkspaceSetupDialog } from "@/screens/new-workspace/setup-dialog/workspace-setup-dialog";
import { ImportSessionHost } from "@/screens/projects/import-session/import-session-host";
import { HostChooserModal } from "@/screens/hosts/host-chooser-modal";
import { FloatingPanelPortalHost } from "@/ui/autocomplete/floating-panel-portal";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { RosettaCalloutSource } from "./callouts/rosetta-callout-source";
import { UpdateCalloutSource } from "./callouts/update-callout-source";
import { WorktreeSetupCalloutSource } from "./callouts/worktree-setup-callout-source";
import { CommandCenterRootActions } from "./command-center-root-actions";
import { CompactPanels } from "./compact-panels";
import { ExplorerBesideScreens } from "./explorer-beside-screens";
import { HelpActions } from "./help-actions";
import { ImportSessionActions } from "./import-session-actions";
import { WorkspaceDeckHolder } from "./host-routes/workspace-deck-holder";
import { KeyboardShortcuts } from "./keys/keyboard-shortcuts";
import { AgentNavigationListener } from "./listeners/agent-navigation-listener";
import { OpenProjectListener } from "./listeners/open-project-listener";
import { LegacyAgentSkillsMigration } from "./migrations/legacy-agent-skills-migration";
import { NewWorkspaceActions } from "./new-workspace-actions";
import { useCompactWebViewportZoomLock } from "./page/page-adjustments";
import { QuittingOverlay } from "./quitting-overlay";
import { SidebarModel } from "./sidebar-model";
import { useStoreReady } from "./start-up/bootstrap-provider";
import { ThemedStack } from "./themed-stack";
import { WindowFrame } from "./window-frame";
import { CommandCenterWorkspaceActions } from "./workspace-commands/command-center-workspace-actions";
import { PluginCommandCenterActions } from "./workspace-commands/plugin-command-center-actions";
import { WorkspaceOnScreenActions } from "./workspace-on-screen-actions";

/** The screens, in the app's frame. */
export function AppShell() {
  return (
    <>
      <OpenProjectListener />
      <AgentNavigationListener />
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
 * here around the children; a dialog that can open over any screen stands after them.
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
        <LegacyAgentSkillsMigration />
        <AddProjectFlowHost />
        <ImportSessionHost />
        <WorkspaceSetupDialog />
        <HostChooserModal />
        <UpdateCalloutSource />
        <RosettaCalloutSource />
        <WorktreeSetupCalloutSource />
        <NewWorkspaceActions />
        <ImportSessionActions />
        <WorkspaceOnScreenActions />
        <CommandCenterRootActions />
        <CommandCenterWorkspaceActions />
        <PluginCommandCenterActions />
        <KeyboardShortcuts />
        <KeyboardShortcutsDialog />
        <AppDiagnosticHost />
        <ChangelogHost />
        <ProviderSettingsHost />
        <HelpActions />
        <DownloadToast />
        <VoiceOutOfSight />
        <QuittingOverlay />
        <CommandCenter />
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
 */
function RootStack() {
  const storeReady = useStoreReady();
  return (
    <ThemedStack>
      <Stack.Screen name="index" />
      <Stack.Protected guard={storeReady}>
        <Stack.Screen name="welcome" />
        <Stack.Screen name="new" />
        <Stack.Screen name="open-project" dangerouslySingular />
        <Stack.Screen name="sessions" dangerouslySingular />
        <Stack.Screen name="schedules" dangerouslySingular />
        <Stack.Screen name="pair-scan" />
      </Stack.Protected>
      <Stack.Screen name="h/[serverId]" dangerouslySingular />
      <Stack.Screen name="settings" />
    </ThemedStack>
  );
}
