/*
 * Turns the controls of one agent into command center actions and registers them under the agent's
 * sourceId. Icons are passed on as lookups, because a mode's icon depends on the provider and its
 * definitions and a provider's icon on the host. The actions are built anew in each render from
 * the current controls.
 */
import { useTranslation } from "react-i18next";
import { getCommandCenterIcon } from "@/ui/commands/command-center-icon";
import { useCommandCenterActions } from "@/ui/commands/use-command-center-actions";
import { getProviderIcon } from "../icons/get-provider-icon";
import { getAgentFeatureIcon, getAgentModeIcon, PlanModeIcon, ThinkingIcon } from "../models/control-icons";
import {
  buildAgentControlContributions,
  type AgentControlCommandSource,
  type AgentControlIcons,
} from "./agent-control-contributions";

export interface AgentControlCommandOptions {
  /** A different id for each agent, whether it is there already or still a draft. */
  sourceId: string;
  enabled: boolean;
  controls: AgentControlCommandSource;
}

/** Lets the command center change what an agent runs with. */
export function useAgentControlCommandCenterActions({ sourceId, enabled, controls }: AgentControlCommandOptions): void {
  const { t } = useTranslation();
  const { serverId, providerDefinitions } = controls;
  const provider = controls.provider ?? "";
  const icons: AgentControlIcons = {
    provider: (id) => getCommandCenterIcon(getProviderIcon(id, serverId)),
    thinking: getCommandCenterIcon(ThinkingIcon),
    planMode: getCommandCenterIcon(PlanModeIcon),
    mode: (modeId) => getCommandCenterIcon(getAgentModeIcon(provider, modeId, providerDefinitions)),
    feature: (icon) => getCommandCenterIcon(getAgentFeatureIcon(icon)),
  };
  // While disabled nothing is built, but the hook below still has to run in each render, so it
  // gets an empty list.
  const actions = enabled ? buildAgentControlContributions({ ...controls, icons }, t) : [];
  useCommandCenterActions({ sourceId, enabled, actions });
}
