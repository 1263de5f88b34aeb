/*
 * Takes a first message in a composer, turns it into agent options, creates the pending workspace
 * with that agent and then goes to the agent's page. The sheet is drawn from the `setup` it was
 * given, but the shared setup store is asked again after the waits, because the pending setup may
 * have changed meanwhile. A workspace that the creation reports on the way is kept in state, where
 * the title and the draft's locked folder pick it up. A failure leaves the sheet open with the
 * error below the composer.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { Composer } from "@/composer/composer";
import { FileDropZone } from "@/composer/attachments/file-drop/file-drop-zone";
import type { ComposerMessage } from "@/composer/composer-props";
import { useHostProjects } from "@/host-runtime/across-hosts/use-projects";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useAgentInputDraft } from "@/providers/form/use-agent-input-draft";
import { applyLegacyDaemonWorkspaceOwnership } from "@/replica/directory/legacy-workspace-ownership";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { useHostFeature } from "@/session/host-features";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { workspaceSetupStore, type PendingWorkspaceSetup } from "@/session/workspace-setup/setup-store";
import { createProjectIconTarget } from "@/sidebar/model/project-places";
import { ProjectIconView } from "@/sidebar/project-icons/project-icon-view";
import { useProjectIcons } from "@/sidebar/project-icons/use-project-icons";
import { useToast } from "@/ui/overlays/toast";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { ICON_SIZE } from "@/ui/theme/scales";
import { useSingleAttempt } from "@/ui/use-single-attempt";
import { useStableValue } from "@/ui/use-stable-value";
import { captureWorkspaceDraftCleanup } from "../creation/draft-cleanup";
import { buildFirstMessageComposer } from "../first-message-composer";
import { buildCreateAgentOptions, createPendingWorkspace } from "./create-pending-workspace";

const { clearWorkspaceSetup } = workspaceSetupStore.getState();
/** The person may have closed the dialog, or begun with another workspace. */
const isStillWanted = ({ creationId }: PendingWorkspaceSetup) =>
  workspaceSetupStore.getState().pendingWorkspaceSetup?.creationId === creationId;

/** Takes the first message to the agent of a workspace that is about to be made. */
export default function WorkspaceSetupSheet({ setup }: { setup: PendingWorkspaceSetup }) {
  const { serverId, sourceDirectory, creationId } = setup;
  const { t } = useTranslation();
  const toast = useToast();
  const { isBusy: isPending, error, run } = useSingleAttempt();
  // Filled by the creation through `setCreated`. From then on the draft is locked to the new
  // workspace's folder instead of the source directory, and the title prefers the workspace's own
  // name.
  const [created, setCreated] = useState<WorkspaceDescriptor | null>(null);
  const supportsForgeSearch = useHostFeature(serverId, "forgeSearch");
  // Holds host and folder but not the creation id, so a second setup for the same folder of the
  // same host finds the same draft. Host "h1" and folder "/src/app" give
  // "workspace-setup:h1:/src/app".
  const draftKey = `workspace-setup:${serverId}:${sourceDirectory}`;
  const draft = useAgentInputDraft({
    draftKey,
    composer: {
      initialServerId: serverId || null,
      isVisible: true,
      lockedWorkingDir: created?.workspaceDirectory ?? sourceDirectory,
    },
  });
  const { composerState: form } = draft;

  async function create(message: ComposerMessage & { cwd: string }) {
    // Captured before the first wait, with the text as it was sent, but called only after the
    // creation has succeeded. If a step in between throws, the draft is left alone and the message
    // can be sent again.
    const emptyBox = captureWorkspaceDraftCleanup({ draftKey, text: message.text });
    const agent = await buildCreateAgentOptions({ creationId, message, form, supportsForgeSearch });
    const payload = await createPendingWorkspace(setup, { cwd: message.cwd, agent }, setCreated);
    // Comes before the check below: the message has been used even if the dialog was closed in the
    // meantime, so its draft has to go in that case too.
    emptyBox();
    // Without this return, a late result would clear a setup that was begun after this one and
    // take the person to an agent they no longer wait for.
    if (!isStillWanted(setup)) return;
    const made = applyLegacyDaemonWorkspaceOwnership({ serverId, agent: normalizeAgentSnapshot(payload, serverId) });
    // The snapshot goes into the host's store before the navigation, so that the agent is known
    // there when its page opens.
    getHostRuntimeStore().acceptAgentSnapshot(serverId, made);
    clearWorkspaceSetup();
    navigateToAgent({ serverId, agentId: payload.id });
  }
  // `run` gets the reason as well as the toast: swallowing it here would make a failed attempt
  // look like a finished one, and no `error` would be left to show below the composer.
  const submit = (message: ComposerMessage & { cwd: string }) =>
    run(async () => {
      try {
        await create(message);
      } catch (reason) {
        toast.error(toErrorMessage(reason));
        throw reason;
      }
    });

  return (
    <AdaptiveModalSheet
      visible
      onClose={clearWorkspaceSetup}
      snapPoints={["82%", "94%"]}
      desktopMaxWidth={640}
      header={{
        title: t("workspaceSetup.title"),
        subtitle: <SetupSubtitle setup={setup} title={resolveWorkspaceTitle(setup, created)} />,
      }}
    >
      <FileDropZone style={styles.content}>
        <Composer
          {...buildFirstMessageComposer({ draftKey, draft, isPending })}
          serverId={serverId}
          cwd={sourceDirectory}
          onSubmitMessage={submit}
        />
        {error && (
          <Text role="alert" style={styles.error}>
            {error}
          </Text>
        )}
      </FileDropZone>
    </AdaptiveModalSheet>
  );
}

/**
 * Uses `||` rather than `??`, so that an empty name falls through to the next candidate just as a
 * missing one does.
 */
function resolveWorkspaceTitle(
  { displayName, sourceDirectory }: PendingWorkspaceSetup,
  created: WorkspaceDescriptor | null,
): string {
  // Splits at both kinds of slash and takes the last part that is not empty: "/home/me/app/" gives
  // "", "home", "me", "app", "" and so "app". For "/" no part is left, and the whole path becomes
  // the title.
  const folder = sourceDirectory.split(/[\\/]/).findLast(Boolean);
  return created?.name || created?.projectDisplayName || displayName?.trim() || folder || sourceDirectory;
}

function SetupSubtitle({
  setup: { serverId, sourceDirectory },
  title,
}: {
  setup: PendingWorkspaceSetup;
  title: string;
}) {
  const projects = useHostProjects(useStableValue([serverId]));
  // A project counts only if this host has it at exactly this folder. Others yield an empty array,
  // which `flatMap` drops.
  const targets = projects.flatMap(({ viewKey, hosts }) => {
    const place = hosts.find((host) => host.serverId === serverId && host.iconWorkingDir === sourceDirectory);
    return (place && createProjectIconTarget(viewKey, place)) ?? [];
  });
  // Takes the first icon, if there is one. Without a target `icon` is undefined, and the source
  // directory stands in for the project's view key below.
  const [icon] = useProjectIcons(useStableValue(targets)).values();
  return (
    <View style={styles.subtitle}>
      <ProjectIconView
        iconDataUri={icon}
        projectName={title}
        projectViewKey={targets[0]?.projectViewKey ?? sourceDirectory}
        size={ICON_SIZE.md}
      />
      <Text numberOfLines={1} style={styles.title}>
        {title}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  content: { gap: spacing[3] },
  error: { color: colors.statusDanger, ...text.body },
  subtitle: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  title: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
}));
