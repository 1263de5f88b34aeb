import { useEffect, useMemo, useState, useSyncExternalStore } from "react";
import { useProviderFeatures } from "../../form/provider-features-query";
import { useProvidersSnapshot } from "../../snapshot/use-providers-snapshot";
import { AgentProfileFormModel, type AgentProfileFormInput } from "./profile-form-model";

/** The form of one opening, kept up to date with what the host offers. Later inputs are not looked at. */
export function useAgentProfileFormModel(serverId: string, input: AgentProfileFormInput) {
  const [model] = useState(() => new AgentProfileFormModel(input));
  const state = useSyncExternalStore(model.subscribe, model.getState);

  const { entries } = useProvidersSnapshot(serverId, { cwd: null });
  useEffect(() => {
    if (entries) model.applyProviderCatalog(entries);
  }, [model, entries]);

  const { featureRequestKey: key, featureRequest } = state;
  const request = useMemo(() => featureRequest && { ...featureRequest, cwd: "~" }, [featureRequest]);
  const { data, isError } = useProviderFeatures(serverId, request);
  // These effects must not depend on the whole state: each of them changes it, and would run again.
  useEffect(() => {
    if (data && key !== null) model.applyFeatures(key, data);
  }, [model, key, data]);
  useEffect(() => {
    if (isError && key !== null) model.applyFeaturesUnavailable(key);
  }, [model, key, isError]);
  return { model, state };
}
