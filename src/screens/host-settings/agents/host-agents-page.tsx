/*
 * Shows a host's agent settings: switches and the system prompt while it is connected, a notice in
 * their place otherwise. The prompt's sheet and the sections for skills and profiles stand outside
 * that choice, so a lost connection does not unmount them. The page's own state is whether the
 * sheet is open; the rest is found through the serverId.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { AgentProfilesSection } from "@/providers/profiles/agent-profiles-section";
import { SettingsAction } from "@/ui/settings-rows/settings-action";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { HostConfigSwitch } from "../host-config-switch";
import type { HostPageProps } from "../host-page-props";
import { BrowserToolsOptInCard } from "./browser-tools-opt-in-card";
import { AgentSkillsSection } from "./skills/agent-skills-section";
import { SystemPromptSheet } from "./system-prompt-sheet";

/** What all agents of a host are given. */
export function HostAgentsPage({ serverId }: HostPageProps) {
  const { t } = useTranslation();
  const isConnected = useHostRuntimeIsConnected(serverId);
  // Held by the page and not by the card with the button, which goes away with the connection.
  const [isWriting, setWriting] = useState(false);
  // The tools switch counts anything but an explicit false as on, so it also shows on while there
  // is no config; the browser card does the opposite and needs an explicit true. switchTo names
  // just the setting it changes: turning it off gives { mcp: { injectIntoAgents: false } }.
  return (
    <>
      {isConnected ? (
        <SettingsSection title={t("settings.hostSections.agents")}>
          <SettingsCard>
            <HostConfigSwitch
              serverId={serverId}
              label={t("settings.host.orchestration.enableTools.title")}
              hint={t("settings.host.orchestration.enableTools.hint")}
              accessibilityLabel={t("settings.host.orchestration.enableTools.accessibilityLabel")}
              isOn={(config) => config?.mcp.injectIntoAgents !== false}
              switchTo={(injectIntoAgents) => ({ mcp: { injectIntoAgents } })}
            />
          </SettingsCard>
          <BrowserToolsOptInCard serverId={serverId} />
          <SettingsCard>
            <SettingsAction
              label={t("settings.host.orchestration.systemPrompt.title")}
              hint={t("settings.host.orchestration.systemPrompt.hint")}
              actionLabel={t("settings.host.orchestration.systemPrompt.edit")}
              onPress={() => setWriting(true)}
            />
          </SettingsCard>
        </SettingsSection>
      ) : (
        <SettingsSection title={t("settings.hostSections.agents")}>
          <SettingsNotice>{t("settings.host.agents.unavailable")}</SettingsNotice>
        </SettingsSection>
      )}
      {/* Stays when the host goes away: the person may be writing in it. */}
      <SystemPromptSheet serverId={serverId} visible={isWriting} onClose={() => setWriting(false)} />
      <AgentSkillsSection serverId={serverId} />
      <AgentProfilesSection serverId={serverId} />
    </>
  );
}
