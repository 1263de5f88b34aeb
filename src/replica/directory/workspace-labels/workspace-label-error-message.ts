import { DaemonRpcError } from "@/client/errors";
import { i18n } from "@/i18n/i18n";

/** What the host says of a change that failed, without the codes that are for logs. */
export function workspaceLabelErrorMessage(error: unknown): string {
  let message = error instanceof Error ? error.message : "";
  if (error instanceof DaemonRpcError) {
    message = message.replace(` requestType=${error.requestType}`, "").replace(` code=${error.code}`, "");
  }
  return message.trim() || i18n.t("workspaceLabels.errors.update");
}
