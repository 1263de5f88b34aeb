import { buildWorkspaceDraftAgentConfig } from "@/agent/draft/agent-config";
import type { AgentCreateOptions } from "@/client/creations/creation-options";
import type { ComposerMessage } from "@/composer/composer-props";
import { getHostProjectId } from "@/host-runtime/across-hosts/host-projects";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { i18n } from "@/i18n/i18n";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import type { CreationSnapshot } from "@/protocol/creation-records";
import type { DraftComposerState } from "@/providers/form/use-agent-input-draft";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { encodeImages } from "@/session/attachments/attachment-store";
import { createFlowStore, getInitialClientMessageId } from "@/session/create-flow/create-flow-store";
import { describeCreateFlow, keptDraftCreations, type DraftCreation } from "@/session/create-flow/draft-creation";
import { workspaceDraftSubmissions, type DraftSetupEntry } from "@/session/create-flow/draft-submission-store";
import { getDraftStore } from "@/session/drafts/draft-store";
import { describeEmptiedDraft, keepBeforeDrafts } from "@/session/drafts/text-moves";
import {
  resolveComposerAttachmentSubmitFormat,
  splitComposerAttachmentsForSubmit,
} from "@/session/sending/sent-attachments";
import { sessionStore } from "@/session/session-store";
import { normalizeWorkspaceDescriptor, type WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { buildNewWorkspaceDraftKey } from "@/session/workspace-tabs/draft-keys";
import type { WorkspaceDraftTabSetup } from "@/session/workspace-tabs/workspace-tab-target";
import { remapDraftCwdToWorkspace } from "../model/remap-cwd";
import { captureWorkspaceDraftCleanup, forgetDraftContext } from "./draft-cleanup";
import {
  getWorkspaceNamingAttachments,
  makeWorkspace,
  requireConnectedClient,
  type WorkspaceChoice,
} from "./ensure-workspace";
import {
  carryOutLaunch,
  createSlot,
  findLaunchUnderWay,
  handOverLaunch,
  type ChatLaunchRequest,
  type LaunchAttempt,
  type Launched,
  type LaunchOutcome,
  type WorkspaceSlot,
} from "./launches";

interface ChatLaunch {
  choice: WorkspaceChoice;
  slot: WorkspaceSlot;
  attempt: LaunchAttempt;
  /** Of the box that the message was written in. */
  draftKey: string;
  message: ComposerMessage & { cwd: string };
  /** What the agent will run on. */
  form: DraftComposerState;
  /** Of an agent that goes on in a workspace of its own. */
  forkSetup: DraftSetupEntry | null;
  supportsForgeSearch: boolean;
  /** The message is on its way. */
  clearDraft: (lifecycle: "sent") => void;
}

function describeLaunch({ choice, draftKey, message: { text, attachments } }: ChatLaunch): ChatLaunchRequest {
  const { serverId, project } = choice;
  // The host's own id of the project, since the project's key is another one while the lists are still loading. The
  // next press would not be recognized as the same, and make a second workspace.
  const projectKey = getHostProjectId(project, serverId) ?? "";
  return { serverId, projectKey, draftKey, text, attachmentCount: attachments.length, sentAt: Date.now() };
}

/**
 * Makes a workspace with an agent that is told the message. Pressing once more after leaving the screen and coming back
 * joins the first press, or goes on with what is left of it.
 */
export async function runCreateChatAgent(launch: ChatLaunch): Promise<LaunchOutcome> {
  const { choice, attempt } = launch;
  const { serverId } = choice;
  const request = describeLaunch(launch);
  const running = findLaunchUnderWay(request);
  if (running) {
    const { workspaceId } = await running;
    if (!attempt.isStillOnScreen()) return "background";
    navigateToWorkspace({ serverId, workspaceId });
    return "navigated";
  }
  requireConnectedClient(serverId); // Else its models would seem to load for ever.
  // What was made for a terminal gets no agent, however often it is asked for.
  const slot = launch.slot.state.name === "made" ? createSlot() : launch.slot;
  const make = () => createWorkspaceChatAgent({ ...launch, slot });
  return (await carryOutLaunch(slot, request, attempt.signal, make)).outcome;
}

async function createWorkspaceChatAgent(launch: ChatLaunch): Promise<Launched> {
  const { choice, slot, attempt, draftKey, message, form } = launch;
  const emptyBox = captureWorkspaceDraftCleanup({ draftKey, text: message.text });
  if (!form.selectedProvider && form.isModelLoading) {
    throw new Error(i18n.t("providerSelection.readiness.modelDefaultsLoading"));
  }
  const config = buildWorkspaceDraftAgentConfig(form, message.cwd);
  const format = resolveComposerAttachmentSubmitFormat({ supportsForgeAttachments: launch.supportsForgeSearch });
  const { images, attachments } = splitComposerAttachmentsForSubmit(message.attachments, { format });
  const encoded = await encodeImages(images);
  const firstAgent: AgentCreateOptions = {
    config,
    initialPrompt: message.text,
    clientMessageId: getInitialClientMessageId(slot.draftId),
    ...(encoded?.length && { images: encoded }),
    ...(attachments.length > 0 && { attachments }),
  };

  let workspaceId = "";
  let outcome: LaunchOutcome = "background";
  let isHandedOver = false;
  const { promise: begun, resolve: begin } = Promise.withResolvers<void>();
  const result = begun.then(() => create(firstAgent));

  /** As soon as there is a workspace, the conversation goes on there, while its agent is still being made. */
  function follow({ workspace: payload }: CreationSnapshot): void {
    if (!payload || isHandedOver) return;
    isHandedOver = true;
    if (!attempt.isStillOnScreen()) return;
    try {
      submitWorkspaceDraft(launch, normalizeWorkspaceDescriptor(payload), { result, retry });
      outcome = "navigated";
      attempt.onNavigated();
    } catch (error) {
      console.error("[NewWorkspace] The new workspace could not be opened", error);
    }
  }
  async function create(agent: AgentCreateOptions): Promise<AgentSnapshotPayload> {
    const made = await makeWorkspace(choice, slot, {
      agent,
      prompt: message.text,
      attachments: getWorkspaceNamingAttachments(attachments),
      onEvent: follow,
      signal: attempt.signal,
    });
    if (!made.agent) throw new Error("Workspace creation returned no agent");
    workspaceId = made.workspace.id;
    return made.agent;
  }
  /** With what the person has chosen since, but as the same creation and the same first message. */
  function retry({ config: chosen, initialPrompt = "", ...request }: AgentCreateOptions) {
    const { images: again, attachments: with_ } = request;
    const { clientMessageId } = firstAgent;
    return create({
      // Nothing of the first choice: another provider knows none of its modes and models.
      config: { ...chosen, cwd: message.cwd },
      initialPrompt,
      clientMessageId,
      ...(again && { images: again }),
      ...(with_ && { attachments: with_ }),
    });
  }

  begin();
  await result;
  if (outcome === "background") emptyBox();
  return { outcome, workspaceId };
}

const pickStatus = ({ status, statusEnteredAt }: WorkspaceDescriptor) => ({ status, statusEnteredAt });

function submitWorkspaceDraft(
  launch: ChatLaunch,
  workspace: WorkspaceDescriptor,
  agentCreation: {
    result: Promise<AgentSnapshotPayload>;
    retry: (request: AgentCreateOptions) => Promise<AgentSnapshotPayload>;
  },
): void {
  const { choice, slot, draftKey, message, form, forkSetup, clearDraft } = launch;
  const { serverId } = choice;
  const { draftId } = slot;
  const { id: workspaceId, workspaceDirectory } = workspace;
  const running = { ...workspace, status: "running" as const, statusEnteredAt: new Date() };
  const show = (row: WorkspaceDescriptor) => getHostRuntimeStore().acceptWorkspaceSnapshots(serverId, [row]);
  show(running);
  agentCreation.result.catch(() => {
    const now = sessionStore.getState().sessions.get(serverId)?.workspaces.get(workspaceId);
    // The host has said nothing of it since: there is no agent to wait for.
    if (now && now.statusEnteredAt === running.statusEnteredAt) show({ ...now, ...pickStatus(workspace) });
  });
  const flow: DraftCreation = {
    serverId,
    workspaceId,
    draftId,
    kind: "workspace",
    text: message.text,
    attachments: [...message.attachments],
    sentAt: Date.now(),
  };
  if (!createFlowStore.getState().trySetPending(describeCreateFlow(flow))) return;
  clearDraft("sent");
  const emptied = describeEmptiedDraft(getDraftStore().getState().drafts, draftKey);
  const creation = { ...flow, ...(emptied && { emptied }) };
  // The page may be gone before the draft's tab takes it over, which then sees to it.
  handOverLaunch(slot, keepBeforeDrafts(keptDraftCreations.keep(creation)));
  const { text, attachments, sentAt: timestamp } = creation;
  workspaceDraftSubmissions
    .getState()
    .setPending({ serverId, workspaceId, draftId, text, attachments, timestamp, agentCreation, emptied });
  // Under the draft's own id it stays until there is an agent: that may fail, and be tried again.
  if (draftKey !== buildNewWorkspaceDraftKey(draftId)) forgetDraftContext(draftKey);
  const setup =
    forkSetup &&
    buildWorkspaceDraftSetupFromComposer(
      form,
      remapDraftCwdToWorkspace({
        cwd: forkSetup.setup.cwd,
        sourceDirectory: forkSetup.sourceDirectory ?? "",
        workspaceDirectory,
      }),
    );
  navigateToWorkspace({ serverId, workspaceId, target: { kind: "draft", draftId, ...(setup && { setup }) } });
}

function buildWorkspaceDraftSetupFromComposer(form: DraftComposerState, cwd: string): WorkspaceDraftTabSetup {
  return {
    provider: form.selectedProvider ?? "",
    cwd,
    modeId: form.selectedMode || null,
    model: form.effectiveModelId || null,
    thinkingOptionId: form.effectiveThinkingOptionId || null,
    featureValues: form.featureValues ?? {},
  };
}
