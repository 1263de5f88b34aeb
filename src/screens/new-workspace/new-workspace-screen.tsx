/*
 * Renders the form for a new workspace and joins its hooks into one launch. The selected host and
 * project decide which isolation, refs and terminal profiles are on offer. `prepare` gathers the
 * choices and the slot for the launcher on show, chat or terminal, and `useLaunch` supplies the
 * pending state and the error. While a launch is pending the pickers are disabled. A change of
 * host or project goes through `changeTarget`, which drops what belonged to the one before.
 */
import { useIsFocused } from "expo-router";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MenuHeader } from "@/chrome/header/menu-header";
import { TitlebarDragRegion } from "@/chrome/window/titlebar-drag-region";
import { FileDropZone } from "@/composer/attachments/file-drop/file-drop-zone";
import { getHostProjectId, getWorktreeSupportForHostProject } from "@/host-runtime/across-hosts/host-projects";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { useFormPreferences } from "@/providers/form/use-form-preferences";
import { useHostFeature } from "@/session/host-features";
import { buildNewWorkspaceDraftKey } from "@/session/workspace-tabs/draft-keys";
import { resolveTerminalProfiles } from "@/workspace/terminal-profiles/terminal-profiles";
import { ChatLauncher } from "./chat-launcher";
import { createWorkspaceSlots, type WorkspaceSlot } from "./creation/launches";
import { HostWait } from "./host-wait";
import { LaunchError } from "./launch-error";
import { resolveLaunchTarget, type LaunchTarget } from "./model/launch-target";
import { NewWorkspaceLayout } from "./new-workspace-layout";
import { HostControl } from "./pickers/host-control";
import { IsolationPicker } from "./pickers/isolation-picker";
import { LaunchControl } from "./pickers/launch-control";
import { ProjectPicker } from "./pickers/project-picker";
import { RefPicker } from "./pickers/ref-picker";
import { createTerminalPrompt, TerminalLauncher } from "./terminal-launcher";
import { useNewWorkspaceInitialContext, type NewWorkspaceRouteOrigin } from "./use-initial-context";
import { useIsHandedOver } from "./use-is-handed-over";
import { useLaunch } from "./use-launch";
import { useNewWorkspaceProjectPicker } from "./use-project-picker";
import { useRefPicker } from "./use-ref-picker";
import { useWorkspaceIsolation } from "./use-workspace-isolation";

interface Props extends NewWorkspaceRouteOrigin {
  /**
   * Goes into the draft key, the workspace slots and the check for a handover, so all three have
   * to get the same value.
   */
  draftId: string | undefined;
  /** The person has been taken to the new workspace. */
  onDone: () => void;
}

/** From an idea to a workspace with an agent, or a terminal, at work in it. */
export function NewWorkspaceScreen({ draftId, onDone, ...origin }: Props) {
  const { t } = useTranslation();
  const isOnScreen = useIsFocused();
  const draftKey = buildNewWorkspaceDraftKey(draftId);
  const context = useNewWorkspaceInitialContext(origin, draftKey);
  // What remains in `known` goes on to the project picker unchanged.
  const { allHosts, selectedServerId: serverId, handleSelectHost, ...known } = context;
  // Features are asked of the selected host, so what the form allows can change with it.
  const supportsMultiplicity = useHostFeature(serverId, "workspaceMultiplicity");
  const supportsForgeSearch = useHostFeature(serverId, "forgeSearch");
  const projects = useNewWorkspaceProjectPicker({
    ...known,
    selectedServerId: serverId,
    allowAllProjects: supportsMultiplicity,
  });
  // The directory can be null. The ref picker is disabled then, and the launchers get an empty
  // `cwd`.
  const { selectedProject, selectedSourceDirectory: sourceDirectory } = projects;
  // Worktree support is looked up for the project on this host, so both a new host and a new
  // project can change the isolation on offer.
  const isolation = useWorkspaceIsolation({
    supportsMultiplicity,
    worktreeSupport: getWorktreeSupportForHostProject({ project: selectedProject, serverId }),
  });
  const refs = useRefPicker({ serverId, sourceDirectory, supportsForgeSearch });

  // The profiles come from the selected host's config and are resolved without any while there is
  // no config.
  const profiles = resolveTerminalProfiles(useDaemonConfig(serverId).config?.terminalProfiles);
  const { preferences, updatePreferences } = useFormPreferences();
  // Undefined until the person chooses, so that the remembered target applies, even if the
  // preferences arrive late.
  const [chosenTarget, setChosenTarget] = useState<LaunchTarget>();
  // The resolved target is not written back. After a change of host the original choice is
  // resolved anew against that host's profiles.
  const target = resolveLaunchTarget(chosenTarget ?? preferences.launchTarget, profiles);

  // Held here because `TerminalLauncher` unmounts while the target is a chat: the same prompt is
  // there when the person switches back.
  const [prompt] = useState(createTerminalPrompt);

  // Made once and kept for the life of the screen, so that later presses ask the same `slotFor`. A
  // later `draftId` would not reach it, but the route's key gives each draft a new screen.
  const [slotFor] = useState(() => createWorkspaceSlots(draftId));
  const ownLaunch = useLaunch(onDone);
  const isHandedOver = useIsHandedOver(draftId, serverId);
  // A draft that has been handed over locks the form just as a launch of its own does.
  const isPending = ownLaunch.isPending || isHandedOver;
  // The launchers have to see the combined flag, or they would stay open during a handover while
  // the pickers are locked.
  const launch = { ...ownLaunch, isPending };
  // The host and slot of the last press, kept apart from the selection: an error goes on naming
  // the host it came from even after another one is selected.
  const [lastPress, setLastPress] = useState<{ serverId: string; slot: WorkspaceSlot }>();
  const lastState = lastPress?.slot.state;
  /** Read when the button is pressed. */
  const prepare = async () => {
    // A project without an id on this host is filed under an empty string.
    const slot = slotFor(serverId, getHostProjectId(selectedProject, serverId) ?? "");
    setLastPress({ serverId, slot });
    // Should the host go now, the screen must not move on to another one by itself.
    handleSelectHost(serverId);
    // A full device is no reason not to make the workspace.
    await updatePreferences({ launchTarget: target }).catch((error: unknown) =>
      console.warn("[NewWorkspace] What was launched could not be remembered", error),
    );
    // Host and project are those of the render that this function came from, so a change during
    // the wait above does not reach the launch.
    return {
      choice: {
        serverId,
        project: selectedProject,
        isolation: isolation.effectiveIsolation,
        startingRef: refs.selectedItem,
      },
      slot,
    };
  };
  // Stays true until the chat launcher reports that it has followed, so a change made while the
  // terminal is shown is still known when the chat comes back.
  const [isOfOtherRepository, setOfOtherRepository] = useState(false);
  /** The change requests that were chosen belong to the repository before. */
  function changeTarget() {
    // An error from the former target goes as well, since it says nothing about the new one.
    refs.dispatch({ type: "target-changed" });
    setOfOtherRepository(true);
    launch.forgetError();
  }

  // What both launchers take alike. Only the one that fits the target is mounted.
  const launcher = { serverId, cwd: sourceDirectory ?? "", isOnScreen, launch, prepare };
  return (
    <FileDropZone style={styles.screen}>
      <MenuHeader borderless />
      <View style={styles.content}>
        <TitlebarDragRegion />
        <NewWorkspaceLayout
          title={t("newWorkspace.title")}
          mostPickers={allHosts.length > 1 ? 4 : 3}
          pickers={[
            <ProjectPicker
              key="project"
              isOnScreen={isOnScreen}
              serverId={serverId}
              selectedProject={selectedProject}
              options={projects.projectPickerOptions}
              projectByOptionId={projects.projectByOptionId}
              selectedOptionId={projects.selectedProjectOptionId}
              allowAllProjects={supportsMultiplicity}
              disabled={isPending}
              onSelect={(id) => {
                // The selection has to run first, because its result tells whether the id was
                // accepted. `selectedProjectOptionId` is still the one before, so picking the same
                // project again keeps the chosen ref.
                if (projects.handleSelectProjectOption(id) && id !== projects.selectedProjectOptionId) changeTarget();
              }}
            />,
            allHosts.length > 1 && (
              <HostControl
                key="host"
                hosts={allHosts}
                serverId={serverId}
                disabled={isPending}
                onSelect={(id) => {
                  // Called for the same host too, since a choice by hand also keeps the screen
                  // from moving on by itself.
                  handleSelectHost(id);
                  // `serverId` is still the host of this render, so this compares the new one with
                  // the old.
                  if (id !== serverId) changeTarget();
                }}
              />
            ),
            isolation.canCreateWorktree && (
              <IsolationPicker
                key="isolation"
                isolation={isolation.effectiveIsolation}
                disabled={isPending}
                onSelect={isolation.setIsolation}
              />
            ),
            isolation.showRefPicker && (
              <RefPicker
                key="ref"
                picker={refs}
                disabled={isPending || sourceDirectory === null}
                // A copy, since the same one again is another choice: the message carries it anew.
                onSelect={(item) => refs.dispatch({ type: "picker-selected", item: { ...item }, place: refs.place })}
              />
            ),
          ]}
          launch={
            <LaunchControl
              serverId={serverId}
              target={target}
              profiles={profiles}
              disabled={isPending}
              onChange={(chosen) => {
                // Only this screen changes here. The preference is written when a launch is
                // prepared.
                setChosenTarget(chosen);
                launch.forgetError();
              }}
            />
          }
        >
          {target.kind === "chat" ? (
            <ChatLauncher
              {...launcher}
              draftId={draftId}
              refs={refs}
              isOfOtherRepository={isOfOtherRepository}
              onRepositoryFollowed={() => setOfOtherRepository(false)}
              supportsForgeSearch={supportsForgeSearch}
            />
          ) : (
            <TerminalLauncher {...launcher} prompt={prompt} target={target} profiles={profiles} />
          )}
          {launch.pendingServerId !== null && <HostWait serverId={launch.pendingServerId} onGiveUp={launch.giveUp} />}
          {launch.error !== null && (
            <LaunchError
              message={launch.error}
              serverId={lastPress?.serverId ?? serverId}
              workspaceId={lastState?.name === "made" ? lastState.workspace.id : undefined}
            />
          )}
        </NewWorkspaceLayout>
      </View>
    </FileDropZone>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  content: { flex: 1 },
}));
