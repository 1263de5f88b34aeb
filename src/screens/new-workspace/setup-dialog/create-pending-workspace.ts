/*
 * Turns a pending setup and the first message into a workspace with an agent on the host.
 * `buildCreateAgentOptions` prepares the agent's part from the message and the form;
 * `createPendingWorkspace` takes the result, calls the host through `callWorkspaceCreation` and
 * enters the workspace in the local stores. The host can answer with a workspace and still report
 * an error or no agent, so the workspace is handled first and failure is judged after it.
 */
import { buildWorkspaceDraftAgentConfig } from "@/agent/draft/agent-config";
import type { AgentCreateOptions } from "@/client/creations/creation-options";
import type { DaemonClient } from "@/client/daemon-client";
import type { ComposerMessage } from "@/composer/composer-props";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { i18n } from "@/i18n/i18n";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import type { DraftComposerState } from "@/providers/form/use-agent-input-draft";
import { encodeImages } from "@/session/attachments/attachment-store";
import { getInitialClientMessageId } from "@/session/create-flow/create-flow-store";
import {
  resolveComposerAttachmentSubmitFormat,
  splitComposerAttachmentsForSubmit,
} from "@/session/sending/sent-attachments";
import { sessionStore } from "@/session/session-store";
import { normalizeWorkspaceDescriptor, type WorkspaceDescriptor } from "@/session/workspace-descriptors";
import type { PendingWorkspaceSetup } from "@/session/workspace-setup/setup-store";
import { createWorkspaceOnHost } from "../creation/create-on-host";

/**
 * The composer's message plus the directory that the agent's config is built for.
 */
type Message = ComposerMessage & { cwd: string };

/**
 * The fallback text for when the host gives no reason of its own. Any method other than
 * "create_worktree" gets the text for opening a project.
 */
export function failureMessageForCreationMethod(method: PendingWorkspaceSetup["creationMethod"]): string {
  return method === "create_worktree"
    ? i18n.t("workspaceSetup.errors.failedCreateWorktree")
    : i18n.t("workspaceSetup.errors.failedOpenProject");
}

/** Asked again for the same setup, the host goes on with what it has made. */
export function callWorkspaceCreation({
  serverId,
  creationMethod,
  connectedClient,
  creationId,
  worktreeSlug,
  input: { cwd, agent },
}: Pick<PendingWorkspaceSetup, "serverId" | "creationMethod" | "creationId" | "worktreeSlug"> & {
  /**
   * Names just the two methods needed, so a caller can hand in less than a full client.
   */
  connectedClient: Pick<DaemonClient, "createWorkspace" | "getLastServerInfoMessage">;
  input: { cwd: string; agent: AgentCreateOptions };
}) {
  // `creationId` serves as the idempotency key, so a retry has to bring the same one; a new id
  // would count as a new request.
  return createWorkspaceOnHost(serverId, connectedClient, {
    idempotencyKey: creationId,
    agent,
    source:
      creationMethod === "create_worktree" ? { kind: "worktree", cwd, worktreeSlug } : { kind: "directory", path: cwd },
  });
}

/** What the first agent is made with. */
export async function buildCreateAgentOptions({
  creationId,
  message,
  form,
  supportsForgeSearch,
}: Pick<PendingWorkspaceSetup, "creationId"> & {
  message: Message;
  form: DraftComposerState;
  supportsForgeSearch: boolean;
}): Promise<AgentCreateOptions> {
  const config = buildWorkspaceDraftAgentConfig(form, message.cwd);
  // The format depends on what the host supports and decides how the split below sorts the
  // attachments.
  const format = resolveComposerAttachmentSubmitFormat({ supportsForgeAttachments: supportsForgeSearch });
  const { images, attachments } = splitComposerAttachmentsForSubmit(message.attachments, { format });
  const encoded = await encodeImages(images);
  // A message of blanks alone trims to "", which is falsy, so the spread below leaves
  // `initialPrompt` out entirely. Images and attachments are likewise left out when there are
  // none, not sent as empty lists.
  const initialPrompt = message.text.trim();
  return {
    config,
    clientMessageId: getInitialClientMessageId(creationId),
    ...(initialPrompt && { initialPrompt }),
    ...(encoded?.length && { images: encoded }),
    ...(attachments.length > 0 && { attachments }),
  };
}

/** Makes the workspace with its first agent. `onWorkspace` hears of it also when there is no agent. */
export async function createPendingWorkspace(
  setup: PendingWorkspaceSetup,
  input: { cwd: string; agent: AgentCreateOptions },
  onWorkspace: (workspace: WorkspaceDescriptor) => void,
): Promise<AgentSnapshotPayload> {
  const { serverId, creationMethod } = setup;
  const connectedClient = getHostRuntimeStore().getClient(serverId);
  // Checked before anything is sent, so this failure leaves no workspace behind. It also covers a
  // host that has no client.
  if (!connectedClient?.isConnected) throw new Error(i18n.t("workspaceSetup.errors.hostDisconnected"));
  const { workspace: payload, agent, error } = await callWorkspaceCreation({ ...setup, connectedClient, input });
  // Runs even if `error` is set too: a workspace that exists has to be known here although its
  // agent failed.
  if (payload) {
    const workspace = normalizeWorkspaceDescriptor(payload);
    // Comes before `onWorkspace`, so the store has been given the workspace by the time the caller
    // hears of it.
    getHostRuntimeStore().acceptWorkspaceSnapshots(serverId, [workspace]);
    // Opening a project also marks the host's workspaces as hydrated; creating a worktree leaves
    // that mark as it was.
    if (creationMethod === "open_project") sessionStore.getState().setHasHydratedWorkspaces(serverId, true);
    onWorkspace(workspace);
  }
  // The host's own text goes first. An empty one counts as no error if there is a workspace, and
  // gives way to the fallback if there is none.
  if (error || !payload) throw new Error(error || failureMessageForCreationMethod(creationMethod));
  // A workspace without an agent still ends in a throw, but `onWorkspace` has run by then, so a
  // caller must expect both.
  if (!agent) throw new Error("The daemon did not create the requested agent");
  return agent;
}
