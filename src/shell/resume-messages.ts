/*
 * Takes up, when the app starts, what had not reached a host when it last ended. The keepers of
 * drafts, images and queues are connected first; then drafts, launches and sent messages are
 * resumed side by side, and none waits for another. Queues are drained only after the catch-up
 * with other tabs. A message that can't be sent goes back to the draft it belongs to, and the
 * person is told why.
 */
import { resumeDraftCreations } from "@/agent/draft/create-draft-agent";
import { toErrorMessage } from "@/base/error-message";
import { hostPorts } from "@/host-runtime/session/host-ports";
import { drainQueuesOfHost } from "@/host-runtime/session/queue-drain";
import { i18n } from "@/i18n/i18n";
import { resumeLaunches } from "@/screens/new-workspace/creation/launches";
import { userAttachmentsOnly } from "@/session/composer-attachment";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { keepDraftContexts } from "@/session/create-flow/keep-draft-contexts";
import { draftsUnkept } from "@/session/drafts/draft-store";
import { returnToDraft } from "@/session/drafts/return-to-draft";
import { catchUpWithOtherTabs, keepQueuesOfApp } from "@/session/kept-queues";
import { resumeSentMessages } from "@/session/sending/resume-messages";
import { listReturned } from "@/session/sending/settle-message";
import { sessionStore } from "@/session/session-store";
import { republishWorkspaceAttachments } from "@/session/workspace-attachments/republish";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { keepImagesOfMessages } from "./keep-images";

/**
 * Shared by the four resumptions below, so that one that fails is logged and the others go on.
 */
const reportFailure = (error: unknown) => console.warn("[Sending] What was being sent could not be read", error);

/** Deals with what was being sent when the app ended, and to what waited for its agent. */
export function resumeMessages(): void {
  // The text is looked up inside the callback, and so comes in the language in use when the error
  // is shown.
  draftsUnkept.connect(() => hostPorts.showError.whenConnected((show) => show(i18n.t("composer.errors.draftNotKept"))));
  keepImagesOfMessages();
  keepQueuesOfApp();
  // The queues are drained after the catch-up and not beside it, so that sending starts from what
  // the other tabs have left.
  void catchUpWithOtherTabs().then(() => {
    // Hosts that were there earlier have told of their idle agents already.
    for (const serverId of sessionStore.getState().sessions.keys()) drainQueuesOfHost(serverId);
  });
  const stores = { attachments: workspaceAttachmentsStore, submissions: workspaceDraftSubmissions };
  keepDraftContexts(stores).catch(reportFailure);
  resumeDraftCreations().catch(reportFailure);
  resumeLaunches().catch(reportFailure);
  // Called with a message that could not be sent and the reason.
  resumeSentMessages(async (message, error) => {
    const { text, attachments } = message;
    // The draft gets back just what the person attached. What came from the workspace is published
    // again below, and would otherwise be there twice.
    const unsent = { text, attachments: userAttachmentsOnly(attachments) };
    hostPorts.showError.whenConnected((show) => show(toErrorMessage(error)));
    republishWorkspaceAttachments(message);
    // The key is built from the message itself, so the text returns to its own draft, whichever
    // one is open.
    await returnToDraft(buildDraftStoreKey(message), unsent, listReturned(message));
  }).catch(reportFailure);
}
