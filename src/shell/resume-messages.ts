import { toErrorMessage } from "@/base/error-message";
import { hostPorts } from "@/host-runtime/session/host-ports";
import { returnToMessageDraft } from "@/screens/first-light/use-message-draft";
import { resumeSentMessages } from "@/session/sending/resume-messages";

/** Sees to what was being sent when the app ended. */
export function resumeMessages(): void {
  resumeSentMessages((message, error) => {
    void returnToMessageDraft(message);
    hostPorts.showError.current?.(toErrorMessage(error));
  }).catch((error: unknown) => console.warn("[Sending] What was being sent could not be read", error));
}
