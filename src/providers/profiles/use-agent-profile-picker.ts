/*
 * Offers a host's profiles as rows to pick from and applies the picked one to a draft or to a
 * running agent. Profiles are first narrowed to the available providers, and rows and lookups both
 * work on that narrowed list. A draft gets the profile through its controls. For an agent, the
 * mode is first checked against those it has, then the choice is remembered as a preference and
 * sent to the host.
 */
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import type { AgentProfile } from "@/protocol/agent-profiles";
import { useSessionStore } from "@/session/use-session-store";
import { useToast } from "@/ui/overlays/toast";
import { useStableEvent } from "@/ui/use-stable-event";
import { useStableValue } from "@/ui/use-stable-value";
import { mergeCreateAgentSelectionPreferences } from "../form/form-preferences";
import { useUpdateFormPreferences } from "../form/use-form-preferences";
import { useProvidersSnapshot } from "../snapshot/use-providers-snapshot";
import { buildAgentProfileTags } from "./agent-profile-tags";
import {
  materializeAgentProfile,
  reconcileMaterializedProfileMode,
  toAgentConfigApply,
  type MaterializedAgentProfile,
} from "./materialized-profile";
import { showProviderNoticeToast } from "./provider-notice-toast";
import { useAgentProfiles } from "./use-agent-profiles";

/** A profile as pickers show it. What it does not set is empty. */
export interface AgentProfilePickerRow {
  id: string;
  provider: string;
  modelId: string;
  icon: string;
  color: string;
  name: string;
  summary: string;
}

/** What a profile is applied to. */
export type AgentProfilePickerTarget =
  | { kind: "draft"; controls: { applyProfile: (profile: MaterializedAgentProfile) => void } }
  | {
      kind: "agent";
      agentId: string;
      /** Null while they are not known: no profile can be applied then. */
      availableModeIds: readonly string[] | null;
    };

export interface AgentProfilePicker {
  rows: readonly AgentProfilePickerRow[];
  applyProfile: (profileId: string) => void;
}

/** Null while the host has no profiles, or has not sent them. */
export function useAgentProfilePicker({
  serverId,
  availableProviders,
  target,
}: {
  serverId: string | null;
  /** Whose profiles are on offer. */
  availableProviders: readonly string[];
  target: AgentProfilePickerTarget;
}): AgentProfilePicker | null {
  const { t } = useTranslation();
  const toast = useToast();
  const updatePreferences = useUpdateFormPreferences();
  const client = useSessionStore(({ sessions }) => sessions.get(serverId ?? "")?.client ?? null);
  const { profiles, isSupported } = useAgentProfiles(serverId);
  // The snapshot serves only to put labels into the summaries, so it is enabled only where there
  // are profiles to describe.
  const { entries } = useProvidersSnapshot(serverId, { cwd: null, enabled: isSupported && Boolean(profiles?.length) });
  const providers = useStableValue(availableProviders);

  // Keeps the host's order. Undefined while the profiles have not come, which later makes the
  // whole picker null.
  const offered = useMemo(
    () => profiles?.filter(({ provider }) => providers.includes(provider)),
    [profiles, providers],
  );
  // Entries may come after the profiles. The summaries are then built again, with labels in place
  // of ids.
  const rows = useMemo(
    () => offered?.map((profile) => describeProfile(profile, buildAgentProfileTags(profile, entries, t).join(" · "))),
    [offered, entries, t],
  );

  const applyProfile = useStableEvent((profileId: string) => {
    // Looks in the offered profiles, not in all of them, so an id that is gone or whose provider
    // is not available does nothing.
    const found = offered?.find(({ id }) => id === profileId);
    if (!found) return;
    const materialized = materializeAgentProfile(found);
    // A draft takes the profile as it is, with a mode that may not exist. Preferences and the host
    // are not touched on this path.
    if (target.kind === "draft") return target.controls.applyProfile(materialized);
    // This has to come before the two calls below, as both use its result. With available modes
    // ["default"], a profile's "plan" becomes empty and is not sent; with null, nothing is stored
    // or sent.
    const profile = reconcileMaterializedProfileMode(materialized, target.availableModeIds);
    if (!profile) return;

    // Not awaited: if storing fails, that is only logged, and the agent still gets its settings.
    updatePreferences((preferences) => mergeCreateAgentSelectionPreferences({ preferences, ...profile })).catch(
      (error: unknown) => console.warn("[useAgentProfilePicker] persist profile selection failed", error),
    );
    // Both handlers go to one then, so the second deals with a failed request, not with an error
    // thrown while showing the notice. Without a client the whole chain is skipped.
    client?.applyAgentConfig(target.agentId, toAgentConfigApply(profile)).then(
      (notice) => showProviderNoticeToast(toast, notice),
      (error: unknown) => {
        console.warn("[useAgentProfilePicker] applyAgentConfig failed", error);
        toast.error(toErrorMessage(error));
      },
    );
  });

  return useMemo(() => (isSupported && rows ? { rows, applyProfile } : null), [isSupported, rows, applyProfile]);
}

/**
 * Unset fields become empty strings, as the row type promises. The model id is trimmed as in
 * materializeAgentProfile, so that it can be compared with listed ids.
 */
function describeProfile(profile: AgentProfile, summary: string): AgentProfilePickerRow {
  const { id, provider, model = "", icon = "", color = "", name } = profile;
  return { id, provider, modelId: model.trim(), icon, color, name, summary };
}
