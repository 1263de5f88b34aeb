import { useTranslation } from "react-i18next";
import { getCommandCenterIcon } from "@/ui/commands/command-center-icon";
import { useCommandCenterActions } from "@/ui/commands/use-command-center-actions";
import type { ProviderDefinition } from "../definitions/provider-definitions";
import { getProviderIcon } from "../icons/get-provider-icon";
import { getAgentFeatureIcon, getAgentModeIcon, PlanModeIcon, ThinkingIcon } from "../models/control-icons";
import { buildAgentControlContributions, type AgentControlChoices } from "./agent-control-contributions";

interface Options {
  /** One for each agent, be it there already or not. */
  sourceId: string;
  enabled: boolean;
  /** Whose icons are shown. */
  serverId: string;
  providerDefinitions: readonly ProviderDefinition[];
  choices: Omit<AgentControlChoices, "icons">;
}

/** Lets the command center change what an agent runs with. */
export function useAgentControlCommandCenterActions({
  sourceId,
  enabled,
  serverId,
  providerDefinitions,
  choices,
}: Options): void {
  const { t } = useTranslation();
  const provider = choices.provider ?? "";
  const icons: AgentControlChoices["icons"] = {
    provider: (id) => getCommandCenterIcon(getProviderIcon(id, serverId)),
    thinking: getCommandCenterIcon(ThinkingIcon),
    planMode: getCommandCenterIcon(PlanModeIcon),
    mode: (modeId) => getCommandCenterIcon(getAgentModeIcon(provider, modeId, providerDefinitions)),
    feature: (icon) => getCommandCenterIcon(getAgentFeatureIcon(icon)),
  };
  const actions = enabled ? buildAgentControlContributions({ ...choices, icons }, t) : [];
  useCommandCenterActions({ sourceId, enabled, actions });
}
