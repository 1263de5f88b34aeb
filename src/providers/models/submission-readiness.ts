/*
 * Checks what a new agent needs, in a fixed order, and stops at the first thing that is missing.
 * The reason comes back as translated text, ready to be shown. Reordering the checks changes which
 * reason people see when several things are missing.
 */
import { i18n } from "@/i18n/i18n";
import type { AgentModelDefinition } from "@/protocol/provider-records";

/** Whether an agent can be made now, and if not, what the person has to do first. */
export type SubmissionReadiness = { ok: true } | { ok: false; reason: string };

function fail(
  reason:
    | "initialPromptRequired"
    | "noProviders"
    | "modelDefaultsLoading"
    | "noModelAvailable"
    | "workspaceDirectoryNotFound"
    | "hostDisconnected",
): SubmissionReadiness {
  return { ok: false, reason: i18n.t(`providerSelection.readiness.${reason}`) };
}

export function resolveSubmissionReadiness({
  text,
  allowsEmptyAutoSubmit,
  providerCount,
  selection,
  autoSubmitConfig,
  workspaceDirectory,
  hasClient,
}: {
  text: string;
  allowsEmptyAutoSubmit: boolean;
  providerCount: number;
  selection: {
    provider: string | null;
    modelId: string;
    availableModels: readonly AgentModelDefinition[];
    isModelLoading: boolean;
  };
  /** Takes the selection's place, field by field. */
  autoSubmitConfig?: { provider?: string; model?: string } | null;
  workspaceDirectory: string | null | undefined;
  hasClient: boolean;
}): SubmissionReadiness {
  if (!text.trim() && !allowsEmptyAutoSubmit) return fail("initialPromptRequired");
  if (providerCount === 0) return fail("noProviders");
  // With ?? an empty provider in autoSubmitConfig counts as given and fails here, even if the
  // selection has one.
  if (!(autoSubmitConfig?.provider ?? selection.provider))
    return { ok: false, reason: i18n.t("providerSelection.selectModel") };
  // Comes before the check of the model, so that an empty id during loading is not reported as a
  // missing choice.
  if (selection.isModelLoading) return fail("modelDefaultsLoading");
  const model = autoSubmitConfig?.model ?? selection.modelId;
  // An empty model passes if none are listed; there is nothing to choose then.
  if (!model && selection.availableModels.length > 0) return fail("noModelAvailable");
  if (!workspaceDirectory) return fail("workspaceDirectoryNotFound");
  if (!hasClient) return fail("hostDisconnected");
  return { ok: true };
}
