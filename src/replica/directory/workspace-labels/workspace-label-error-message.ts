import { toErrorMessage } from "@/base/error-message";
import { i18n } from "@/i18n/i18n";

/** What the host says of a change that failed, without the codes that are for logs. */
export function workspaceLabelErrorMessage(error: unknown): string {
  const message = error instanceof Error ? toErrorMessage(error) : "";
  return message.trim() || i18n.t("workspaceLabels.errors.update");
}
