/*
 * Makes a workspace together with an agent that is told the first message, and takes the person
 * there as soon as the workspace exists, before the agent does. `beginChat` joins presses for the
 * same host and draft, and `makeWorkspaceWithChat` builds the request and listens to the creation
 * through `follow`. The first snapshot with a workspace goes to `handOver`, which stores the
 * message and the unfinished creation for the draft's tab before it navigates. The launch itself
 * settles only with the agent's creation.
 */
import type { AgentCreateOptions } from "@/client/creations/creation-options";
import { buildWorkspaceDraftAgentConfig } from "@/agent/draft/agent-config";
import type { ComposerMessage } from "@/composer/composer-props";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import type { CreationSnapshot } from "@/protocol/creation-records";
import type { DraftComposerState } from "@/providers/form/use-agent-input-draft";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { encodeImages } from "@/session/attachments/attachment-store";
import { createFlowStore, getInitialClientMessageId } from "@/session/create-flow/create-flow-store";
import { describeCreateFlow, keptDraftCreations, type DraftCreation } from "@/session/create-flow/draft-creation";
import { workspaceDraftSubmissions, type DraftSetupEntry } from "@/session/create-flow/draft-submission-store";
import {
  resolveComposerAttachmentSubmitFormat,
  splitComposerAttachmentsForSubmit,
} from "@/session/sending/sent-attachments";
import { normalizeWorkspaceDescriptor, type WorkspaceDescriptor } from "@/session/workspace-descriptors";
import type { WorkspaceDraftTabSetup } from "@/session/workspace-tabs/workspace-tab-target";
import { remapDraftCwdToWorkspace } from "../model/remap-cwd";
import { getWorkspaceNamingAttachments, makeWorkspace, type WorkspaceChoice } from "./make-workspace";
import type { WorkspaceSlot } from "./workspace-slot";

/** Whether the person was taken to the new workspace, or has gone elsewhere meanwhile. */
export type LaunchOutcome = "navigated" | "background";

interface ChatLaunch {
  choice: WorkspaceChoice;
  /**
   * Its `draftId` ties everything together: the in-flight key, the id of the first message, the
   * pending flow and the tab that opens.
   */
  slot: WorkspaceSlot;
  message: ComposerMessage & { cwd: string };
  /** What the agent will run on. */
  form: DraftComposerState;
  /** Of an agent that goes on in a workspace of its own. */
  forkSetup: DraftSetupEntry | null;
  supportsForgeSearch: boolean;
  /**
   * A function and not a flag, since it is asked when the workspace arrives, long after the press.
   */
  isStillOnScreen: () => boolean;
  /** The message is on its way. */
  clearDraft: (lifecycle: "sent") => void;
}

/**
 * Holds a launch only while it runs. It is removed on failure too, so a later press can start
 * afresh.
 */
const inFlight = new Map<string, Promise<LaunchOutcome>>();

/** Makes a workspace with an agent that is told the message. A second press joins the first. */
export function beginChat(launch: ChatLaunch): Promise<LaunchOutcome> {
  // Encoded as an array to keep the parts apart: "a-b" with "c" and "a" with "b-c" would both give
  // "a-b-c" if joined by a dash.
  const key = JSON.stringify([launch.choice.serverId, launch.slot.draftId]);
  const running = inFlight.get(key);
  if (running) return running;
  // Nothing is awaited between the lookup and `set`, so two presses cannot both miss the map. The
  // `finally` callback runs later than `set` even if the launch fails at once, so no stale entry
  // is left.
  const outcome = makeWorkspaceWithChat(launch).finally(() => inFlight.delete(key));
  inFlight.set(key, outcome);
  return outcome;
}

async function makeWorkspaceWithChat(launch: ChatLaunch): Promise<LaunchOutcome> {
  const { choice, slot, message, form, clearDraft } = launch;
  const config = buildWorkspaceDraftAgentConfig(form, message.cwd);
  const format = resolveComposerAttachmentSubmitFormat({ supportsForgeAttachments: launch.supportsForgeSearch });
  const { images, attachments } = splitComposerAttachmentsForSubmit(message.attachments, { format });
  const encoded = await encodeImages(images);
  // Kept for `retry`, which reuses its `clientMessageId`. Images and attachments are left out
  // entirely when there are none.
  const firstAgent: AgentCreateOptions = {
    config,
    initialPrompt: message.text,
    clientMessageId: getInitialClientMessageId(slot.draftId),
    ...(encoded?.length && { images: encoded }),
    ...(attachments.length > 0 && { attachments }),
  };

  let outcome: LaunchOutcome = "background";
  // Separate from `outcome`: it also becomes true when the person has left or opening fails, and
  // then `outcome` stays "background".
  let isHandedOver = false;
  // Holds back `create` until `begin()` is called. `follow` hands `result` on, so `result` must be
  // assigned before the first event can arrive.
  const { promise: begun, resolve: begin } = Promise.withResolvers<void>();
  const result = begun.then(() => create(firstAgent));

  /** As soon as there is a workspace, the conversation goes on there, while its agent is still being made. */
  function follow({ workspace: payload }: CreationSnapshot): void {
    if (!payload || isHandedOver) return;
    // Set before the screen is checked, so someone who was away at the first snapshot is not
    // pulled over by a later one.
    isHandedOver = true;
    if (!launch.isStillOnScreen()) return;
    // A workspace that cannot be opened does not fail its creation: the error is logged and the
    // agent is still awaited.
    try {
      handOver(launch, normalizeWorkspaceDescriptor(payload), { result, retry });
      outcome = "navigated";
    } catch (error) {
      console.error("[NewWorkspace] The new workspace could not be opened", error);
    }
  }
  // Serves the first try and every retry with the same slot and the same `follow`. The workspace
  // is named after the original message even when a retry carries another prompt.
  async function create(agent: AgentCreateOptions): Promise<AgentSnapshotPayload> {
    const made = await makeWorkspace(choice, slot, {
      agent,
      prompt: message.text,
      attachments: getWorkspaceNamingAttachments(attachments),
      onEvent: follow,
    });
    if (!made.agent) throw new Error("Workspace creation returned no agent");
    return made.agent;
  }
  /** With what the person has chosen since, but as the same creation and the same first message. */
  function retry({ config: changed, initialPrompt = "", ...request }: AgentCreateOptions) {
    // Taken from the retried request alone, so what was removed since the first try is not sent
    // again.
    const { images: again, attachments: with_ } = request;
    const { clientMessageId } = firstAgent;
    return create({
      config: { ...config, ...changed, cwd: message.cwd },
      initialPrompt,
      clientMessageId,
      ...(again && { images: again }),
      ...(with_ && { attachments: with_ }),
    });
  }

  begin();
  await result;
  // Only after the agent exists, so a failed creation in the background leaves the message in the
  // box. When the conversation was handed over, `handOver` has cleared it already.
  if (outcome === "background") clearDraft("sent");
  return outcome;
}

function handOver(
  { choice: { serverId }, slot: { draftId }, message, form, forkSetup, clearDraft }: ChatLaunch,
  workspace: WorkspaceDescriptor,
  agentCreation: {
    /**
     * Usually still pending at this point; the draft's tab receives the promise along with
     * `retry`.
     */
    result: Promise<AgentSnapshotPayload>;
    retry: (request: AgentCreateOptions) => Promise<AgentSnapshotPayload>;
  },
): void {
  const { id: workspaceId, workspaceDirectory } = workspace;
  // Shown as running from the start, though the agent is still being made.
  const running = { ...workspace, status: "running" as const, statusEnteredAt: new Date() };
  getHostRuntimeStore().acceptWorkspaceSnapshots(serverId, [running]);
  const creation: DraftCreation = {
    serverId,
    workspaceId,
    draftId,
    kind: "workspace",
    text: message.text,
    attachments: [...message.attachments],
    sentAt: Date.now(),
  };
  // Claims the flow before anything is stored, cleared or opened. If the claim is refused, none of
  // that happens.
  if (!createFlowStore.getState().trySetPending(describeCreateFlow(creation))) return;
  // The page may be gone before the draft's tab takes it over.
  keptDraftCreations.keep(creation).catch((error: unknown) => {
    console.error("[NewWorkspace] The first message could not be kept", error);
  });
  const { text, attachments, sentAt: timestamp } = creation;
  // Stored before navigating, so that the tab finds the message and the creation when it opens.
  workspaceDraftSubmissions
    .getState()
    .setPending({ serverId, workspaceId, draftId, text, attachments, timestamp, agentCreation });
  clearDraft("sent");
  // Only a forked draft brings a setup. Its folder is mapped into the new workspace, while the
  // provider, mode and model are those in the form now.
  const setup =
    forkSetup &&
    describeSetup(
      form,
      remapDraftCwdToWorkspace({
        cwd: forkSetup.setup.cwd,
        sourceDirectory: forkSetup.sourceDirectory ?? "",
        workspaceDirectory,
      }),
    );
  navigateToWorkspace({ serverId, workspaceId, target: { kind: "draft", draftId, ...(setup && { setup }) } });
}

/**
 * Empty choices become null through `||`: a `selectedMode` of "" gives `modeId` null.
 */
function describeSetup(form: DraftComposerState, cwd: string): WorkspaceDraftTabSetup {
  return {
    provider: form.selectedProvider ?? "",
    cwd,
    modeId: form.selectedMode || null,
    model: form.effectiveModelId || null,
    thinkingOptionId: form.effectiveThinkingOptionId || null,
    featureValues: form.featureValues ?? {},
  };
}
