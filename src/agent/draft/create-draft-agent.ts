import { toErrorMessage } from "@/base/error-message";
import { DaemonConnectionError } from "@/client/errors";
import { inOneTab } from "@/device/in-one-tab";
import { lastingStore } from "@/device/lasting-store";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { i18n } from "@/i18n/i18n";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import { withComments } from "@/protocol/review-comments";
import { applyLegacyDaemonWorkspaceOwnership } from "@/replica/directory/legacy-workspace-ownership";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { userAttachmentsOnly, isWorkspaceAttachment } from "@/session/composer-attachment";
import { createFlowStore, getInitialClientMessageId } from "@/session/create-flow/create-flow-store";
import {
  describeCreateFlow,
  describeFirstMessage,
  identifyDraftCreation,
  keptDraftCreations,
  type DraftCreation,
} from "@/session/create-flow/draft-creation";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { getDraftStore } from "@/session/drafts/draft-store";
import { moveDraft } from "@/session/drafts/move-draft";
import { returnToDraft } from "@/session/drafts/return-to-draft";
import { describeEmptiedDraft, keepBeforeDrafts, readTextMoves } from "@/session/drafts/text-moves";
import { isEchoOf } from "@/session/message-submissions";
import { returnReviewComments, takeReviewComments } from "@/session/reviews/review-draft-store";
import { saveMovedTexts } from "@/session/sending/save-moved-texts";
import { whenHostIsOnline, whenHostIsThere } from "@/session/sending/wait-for-host";
import { sessionStore } from "@/session/session-store";
import { planTimelineTailFetch } from "@/session/timeline/timeline-fetch-plans";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { buildDraftWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import {
  buildDraftStoreKey,
  buildNewWorkspaceDraftKey,
  NEW_WORKSPACE_DRAFT_KEY,
} from "@/session/workspace-tabs/draft-keys";
import { findDraftAgent } from "./request-draft-agent";
import { keepDraftTab, turnDraftTabIntoAgent } from "./draft-tab";

/** The key of the draft's own box. */
const draftKeyOf = ({ serverId, draftId }: DraftCreation) => buildDraftStoreKey({ serverId, draftId, agentId: "" });

/** Puts a first message back into its draft, which then has this id. */
type TakeBack = (id: string) => Promise<unknown>;

/**
 * Makes an agent with `make`, and turns the draft's tab into the agent's, whatever became of that tab meanwhile.
 * Until the outcome is known, the first message stays on screen and is kept on the device. Rejects only when there is
 * no agent; the message is back in its draft by then.
 */
export async function createDraftAgent(
  sent: DraftCreation,
  make: () => Promise<AgentSnapshotPayload>,
  takeBack: TakeBack,
): Promise<void> {
  const { draftId } = sent;
  const emptied = describeEmptiedDraft(getDraftStore().getState().drafts, draftKeyOf(sent));
  const creation = { ...sent, ...(emptied && { emptied }) };
  const flows = createFlowStore.getState();
  // An earlier attempt counts only if it was given up: otherwise the entry may come from another screen that has just
  // begun to create this same agent.
  const wasTried = flows.pendingByDraftId.get(draftId)?.lifecycle === "abandoned";
  flows.setPending(describeCreateFlow(creation));
  // Kept now, and not only when this draft has its turn below: the page may be closed before that.
  const kept = keepBeforeDrafts(keptDraftCreations.keep(creation));
  await inOneTab(draftId, async () => {
    await kept;
    const known = sessionStore.getState().sessions.get(creation.serverId)?.agents;
    try {
      const agent = await make();
      // Another window may have sent this draft before: each keeps its own tabs while it is open.
      const isOlder = wasTried || (creation.kind === "agent" && known?.has(agent.id));
      const isTold = !isOlder || (await wasToldThis(creation, agent.id));
      handOver(creation, agent, { isTold });
    } catch (error) {
      giveUp(creation, toErrorMessage(error) || i18n.t("composer.errors.failedToCreateAgent"));
      await takeBack(identifyDraftCreation(creation));
      await end(creation);
      throw error;
    }
    await end(creation);
  });
}

/**
 * Forgets the creation, but only once the moved texts are saved. If the app ends before that, the kept creation tells
 * the next start where the first message belongs.
 */
async function end(creation: DraftCreation): Promise<void> {
  await saveMovedTexts();
  await keptDraftCreations.forget(creation);
}

/** Goes on with an agent that another screen has begun to make, when this is the draft for it. */
export async function continuePendingSubmission(place: {
  serverId: string;
  workspaceId: string;
  draftId: string;
}): Promise<void> {
  const submission = workspaceDraftSubmissions.getState().consumePending(place);
  if (!submission) return;
  const { text, timestamp: sentAt, emptied, agentCreation } = submission;
  const attachments = [...submission.attachments];
  const creation: DraftCreation = { ...place, kind: "workspace", text, attachments, sentAt, emptied };
  try {
    await createDraftAgent(
      creation,
      () => agentCreation.result,
      () => returnDraftCreation(creation),
    );
  } catch {
    // The tab shows the failure.
  }
}

/** Takes up what was being made when the app ended. Nothing is made anew unasked. */
export async function resumeDraftCreations(): Promise<void> {
  const creations = await keptDraftCreations.readAll();
  await Promise.all(creations.map(resume));
}

/** The app may have ended after the text had come back, and before the creation was forgotten. */
async function isBack(creation: DraftCreation): Promise<boolean> {
  return (await readTextMoves(lastingStore)).returned.has(identifyDraftCreation(creation));
}

async function resume(creation: DraftCreation): Promise<void> {
  const { draftId } = creation;
  const layoutsAreRead = getWorkspaceLayoutStore().kept?.ready;
  if (await isBack(creation)) {
    await layoutsAreRead;
    const { hydrateDraftInput } = getDraftStore().getState();
    const hasIt = await hydrateDraftInput({ draftKey: draftKeyOf(creation) });
    if (hasIt) keepDraftTab(creation);
    return keptDraftCreations.forget(creation);
  }
  if (!createFlowStore.getState().trySetPending(describeCreateFlow(creation))) return;
  if (creation.kind === "workspace" && !creation.emptied) await emptyLaunchBoxes(creation);
  await Promise.all([whenHostIsThere(creation.serverId), layoutsAreRead]);
  await inOneTab(draftId, async () => {
    // Otherwise another tab has seen to the message.
    const isOurs = (await keptDraftCreations.isKept(creation)) && !(await isBack(creation));
    let reason = i18n.t("composer.errors.messageLost");
    try {
      const agent = await findDraftAgent(creation);
      if (agent) {
        // The app may have ended before they were taken from their lines.
        if (isOurs) await takeReviewComments(creation.attachments);
        handOver(creation, agent, { isTold: true });
        return await end(creation);
      }
    } catch (error) {
      reason = toErrorMessage(error);
    }
    if (isOurs) await returnDraftCreation(creation);
    giveUp(creation, reason);
    await end(creation);
  });
}

/**
 * Empties the message field in which the new workspace was asked for, since the app may have ended before that was
 * done. Earlier versions did not write down which field it was, so each one that still holds the message is emptied.
 */
async function emptyLaunchBoxes({ draftId, text }: DraftCreation): Promise<void> {
  const { hydrateDraftInput, clearDraftInput } = getDraftStore().getState();
  for (const draftKey of [NEW_WORKSPACE_DRAFT_KEY, buildNewWorkspaceDraftKey(draftId)]) {
    const draft = await hydrateDraftInput({ draftKey });
    if (draft?.text.trim() === text.trim()) clearDraftInput({ draftKey, lifecycle: "sent" });
  }
}

/** Puts the message back where it was written. */
async function returnDraftCreation(creation: DraftCreation): Promise<void> {
  const { draftId, text, attachments } = creation;
  const scopeKey = buildDraftWorkspaceAttachmentScopeKey(draftId);
  returnReviewComments(attachments);
  for (const attachment of attachments.filter(isWorkspaceAttachment))
    if (attachment.kind !== "review")
      workspaceAttachmentsStore.getState().addWorkspaceAttachment({ scopeKey, attachment });
  const unsent = { text, attachments: userAttachmentsOnly(attachments) };
  await returnToDraft(draftKeyOf(creation), unsent, [identifyDraftCreation(creation)]);
}

/** A host that has made this draft's agent before gives that one, and does not tell it anything else. */
async function wasToldThis(creation: DraftCreation, agentId: string): Promise<boolean> {
  const { serverId, draftId } = creation;
  const { text, attachments } = describeCreateFlow(creation);
  const client = await whenHostIsOnline(serverId);
  try {
    const page = await client?.fetchAgentTimeline(agentId, planTimelineTailFetch());
    if (!page) return true;
    const echo = page.entries.find(({ item }) => isEchoOf(item, getInitialClientMessageId(draftId)))?.item;
    if (echo?.type !== "user_message") return !page.hasOlder;
    // Older hosts leave the comments out.
    return withComments(echo.text, attachments).trim() === withComments(text, attachments).trim();
  } catch (error) {
    return !(error instanceof DaemonConnectionError) || wasToldThis(creation, agentId);
  }
}

/** All in one step: the next frame shows the agent's own conversation, with its first message in it. */
function handOver(creation: DraftCreation, payload: AgentSnapshotPayload, { isTold }: { isTold: boolean }): void {
  const { serverId, draftId, text, attachments } = creation;
  const { id: agentId } = payload;
  const flows = createFlowStore.getState();
  const agent = applyLegacyDaemonWorkspaceOwnership({ serverId, agent: normalizeAgentSnapshot(payload, serverId) });
  getHostRuntimeStore().acceptAgentSnapshot(serverId, agent);
  flows.updateAgentId({ draftId, agentId });
  if (isTold) {
    const message = describeFirstMessage(describeCreateFlow(creation));
    sessionStore.getState().handoffCreatedAgentUserMessage(serverId, agentId, message);
  } else {
    const unsent = { text, attachments: userAttachmentsOnly(attachments) };
    returnReviewComments(attachments);
    void returnToDraft(buildDraftStoreKey({ serverId, agentId }), unsent, [identifyDraftCreation(creation)]);
  }
  flows.markLifecycle({ draftId, lifecycle: "sent" });
  // With what has been typed since the first message.
  moveDraft(draftKeyOf(creation), buildDraftStoreKey({ serverId, agentId }));
  const scopeKey = buildDraftWorkspaceAttachmentScopeKey(draftId);
  workspaceAttachmentsStore.getState().clearWorkspaceAttachments({ scopeKey });
  workspaceDraftSubmissions.getState().clearDraftSetup({ draftId });
  turnDraftTabIntoAgent(creation, agentId);
}

function giveUp(creation: DraftCreation, errorMessage: string): void {
  createFlowStore.getState().markLifecycle({ draftId: creation.draftId, lifecycle: "abandoned", errorMessage });
  keepDraftTab(creation);
}
