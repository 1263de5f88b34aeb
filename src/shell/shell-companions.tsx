/*
 * Mounts, side by side, the parts of the app that belong to no single screen. None of them is
 * given props, so each has to find out for itself when to open, what to offer and when to go away.
 * They live as long as ShellCompanions does, so moving between screens beneath it does not reset
 * them, while unmounting it ends them all together. A new part of this kind needs only its own
 * line here.
 */
import { useEffect } from "react";
import { ChangelogHost } from "@/chrome/changelog/changelog-sheet";
import { AppDiagnosticHost } from "@/chrome/diagnostics/app-diagnostic-sheet";
import { DownloadToast } from "@/chrome/downloads/download-toast";
import { KeyboardShortcutsDialog } from "@/chrome/keyboard-shortcuts-dialog";
import { VoiceOutOfSight } from "@/chrome/voice/voice-out-of-sight";
import { CommandCenter } from "@/command-center/command-center";
import { connectVoice } from "@/host-runtime/voice/get-voice";
import { ProviderSettingsHost } from "@/providers/settings-sheet/provider-settings-host";
import { HostChooserModal } from "@/screens/hosts/host-chooser-modal";
import { WorkspaceSetupDialog } from "@/screens/new-workspace/setup-dialog/workspace-setup-dialog";
import { AddProjectFlowHost } from "@/screens/projects/add-project/add-project-flow";
import { ImportSessionHost } from "@/screens/projects/import-session/import-session-host";
import { LabelManagerHost } from "@/sidebar/labels/label-manager-host";
import { SidebarRenameHost } from "@/sidebar/menus/sidebar-rename-host";
import { RosettaCalloutSource } from "./callouts/rosetta-callout-source";
import { UpdateCalloutSource } from "./callouts/update-callout-source";
import { WorktreeSetupCalloutSource } from "./callouts/worktree-setup-callout-source";
import { CommandCenterRootActions } from "./command-center-root-actions";
import { HelpActions } from "./help-actions";
import { ImportSessionActions } from "./import-session-actions";
import { KeyboardShortcuts } from "./keys/keyboard-shortcuts";
import { AgentNavigationListener } from "./listeners/agent-navigation-listener";
import { LegacyAgentSkillsMigration } from "./migrations/legacy-agent-skills-migration";
import { NewWorkspaceActions } from "./new-workspace-actions";
import { QuittingOverlay } from "./quitting-overlay";
import { CommandCenterWorkspaceActions } from "./workspace-commands/command-center-workspace-actions";
import { PluginCommandCenterActions } from "./workspace-commands/plugin-command-center-actions";
import { WorkspaceOnScreenActions } from "./workspace-on-screen-actions";

/** Dialogs that can open over any screen, and sources of notices, actions and keys. None is seen in the first drawing. */
export function ShellCompanions() {
  // React runs the effects of children before those of their parent, so the first effects of the
  // parts below run before the voice is connected and must not count on it. What connectVoice
  // returns, if anything, is the cleanup for when this unmounts.
  useEffect(connectVoice, []);
  // A fragment adds no view of its own, so whatever these parts draw is laid out directly in the
  // parent. Their order still counts: first effects run from top to bottom, and of siblings that
  // overlap with equal stacking, the later one lies on top.
  return (
    <>
      <LegacyAgentSkillsMigration />
      <AgentNavigationListener />
      <AddProjectFlowHost />
      <ImportSessionHost />
      <WorkspaceSetupDialog />
      <HostChooserModal />
      <SidebarRenameHost />
      <LabelManagerHost />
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
    </>
  );
}
