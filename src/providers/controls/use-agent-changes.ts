import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import { useToast } from "@/ui/overlays/toast";
import { useStableEvent } from "@/ui/use-stable-event";
import { mergeProviderPreferences, type ProviderPreferenceUpdates } from "../form/form-preferences";
import { useUpdateFormPreferences } from "../form/use-form-preferences";
import { showProviderNoticeToast } from "../profiles/provider-notice-toast";

interface RunningAgent {
  /** Null while the host can't be reached: then nothing happens. */
  client: DaemonClient | null;
  agentId: string;
  provider: string | undefined;
  /** To which a thinking option belongs in the next new agent. Null: it is not remembered. */
  rememberedModelId: string | null;
}

/**
 * Changes what an agent runs with, and remembers the choice for new ones. Nothing is shown until the host has said that it
 * is so.
 */
export function useAgentChanges({ client, agentId, provider, rememberedModelId: model }: RunningAgent) {
  const toast = useToast();
  const updatePreferences = useUpdateFormPreferences();
  const remember = (updates: ProviderPreferenceUpdates) =>
    updatePreferences((preferences) =>
      provider ? mergeProviderPreferences({ preferences, provider, updates }) : preferences,
    );
  const rememberBeside = (name: string, updates: ProviderPreferenceUpdates) =>
    void remember(updates).catch((error: unknown) =>
      console.warn(`[AgentControls] persist ${name} preference failed`, error),
    );
  const reportFailure = (what: string) => (error: unknown) => {
    console.warn(`[AgentControls] ${what} failed`, error);
    toast.error(toErrorMessage(error));
  };
  const isReachable = client && provider;

  const selectModel = useStableEvent((modelId: string) => {
    if (!isReachable) return;
    // Remembered only once the host has taken it: a model that it refuses would greet each new agent.
    client
      .setAgentModel(agentId, modelId)
      .then(() => remember({ model: modelId }))
      .catch(reportFailure("setAgentModel or persist preference"));
  });

  const selectThinkingOption = useStableEvent((optionId: string) => {
    if (!isReachable) return;
    if (model) rememberBeside("thinking", { model, thinkingByModel: { [model]: optionId } });
    client
      .setAgentThinkingOption(agentId, optionId)
      .then((notice) => showProviderNoticeToast(toast, notice))
      .catch(reportFailure("setAgentThinkingOption"));
  });

  const setFeature = useStableEvent((featureId: string, value: boolean | string) => {
    if (!isReachable) return;
    rememberBeside("feature", { featureValues: { [featureId]: value } });
    client
      .setAgentFeature(agentId, featureId, value)
      .then((notice) => showProviderNoticeToast(toast, notice))
      .catch(reportFailure("setAgentFeature"));
  });

  const selectMode = useStableEvent((modeId: string) => {
    if (!isReachable) return;
    rememberBeside("mode", { mode: modeId || undefined });
    client
      .setAgentMode(agentId, modeId)
      .then((notice) => showProviderNoticeToast(toast, notice))
      .catch(reportFailure("setAgentMode"));
  });

  return { selectModel, selectThinkingOption, setFeature, selectMode };
}
