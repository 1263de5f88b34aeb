/*
 * Draws the settings section where a person installs, updates, removes and chooses the skills of
 * one host. `useAgentSkills` supplies the status and the actions, `resolveSkillsState` turns the
 * status into the state that picks the hint and the buttons, and `SkillsActions` hands presses
 * back up. Updating and removing ask for confirmation first, while installing calls `reconcile`
 * directly. The sheet for choosing saves through the same hook, so one `isWorking` flag blocks the
 * controls of both.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { confirmDialog } from "@/device/confirm-dialog";
import { SKILLS_DOCS_URL } from "@/navigation/product-pages";
import type { AgentSkillsStatus } from "@/protocol/agent-skills";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { IconButton } from "@/ui/controls/icon-button";
import { Check, Settings } from "@/ui/icons";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { formatUpdateMessage, isSkillSelected, resolveSkillsState } from "./skill-selection";
import { SkillSelectionSheet } from "./skill-selection-sheet";
import { useAgentSkills } from "./use-agent-skills";

/** What a host teaches its agents about Ruvak. */
export function AgentSkillsSection({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const { isConnected, isSupported, status, isWorking, reconcile, uninstall, saveSelection } = useAgentSkills(serverId);
  const [isChoosing, setChoosing] = useState(false);
  // Stays null until the status has arrived, which keeps the buttons away. A drift made of
  // deletions alone comes out as "up-to-date", so neither the update hint nor the update button
  // appears for it.
  const state = status && resolveSkillsState(status);
  // Asks whether the choice covers a skill that the host offers now. With `available` of ["a"] and
  // a custom choice of ["b"] this is false, as it is for an empty `available` even in mode "all",
  // and then the action buttons are left out.
  const hasChoice = status?.available.some((name) => isSkillSelected(status.selection, name));

  async function update() {
    // The dialog text is built from `status.ops`, so without a status there is nothing to ask
    // about.
    if (!status) return;
    const isSure = await confirmDialog({
      title: t("settings.host.skills.updateTitle"),
      message: formatUpdateMessage(status.ops, t),
      confirmLabel: t("settings.host.skills.actions.update"),
      cancelLabel: t("common.actions.cancel"),
    });
    if (isSure) reconcile();
  }
  // Needs no status, unlike `update`, because its message is fixed.
  async function removeAll() {
    const isSure = await confirmDialog({
      title: t("settings.host.skills.uninstallTitle"),
      message: t("settings.host.skills.uninstallMessage"),
      confirmLabel: t("settings.host.skills.actions.uninstall"),
      cancelLabel: t("common.actions.cancel"),
      destructive: true,
    });
    if (isSure) uninstall();
  }

  return (
    <SettingsSection
      title={t("settings.host.skills.sectionTitle")}
      trailing={
        <ExternalLink
          href={SKILLS_DOCS_URL}
          label={t("settings.host.skills.docs")}
          accessibilityLabel={t("settings.host.skills.openDocs")}
        />
      }
    >
      {isConnected && isSupported ? (
        <SettingsCard>
          <SettingsRow
            label={t("settings.host.skills.title")}
            hint={t(`settings.host.skills.${state === "drift" ? "updateAvailable" : "description"}`)}
          >
            <View style={styles.controls}>
              <IconButton
                icon={Settings}
                size="small"
                label={t("settings.host.skills.choose")}
                disabled={!status || isWorking}
                onPress={() => setChoosing(true)}
              />
              {state && hasChoice && (
                <SkillsActions
                  state={state}
                  isWorking={isWorking}
                  onUpdate={() => void update()}
                  onInstall={reconcile}
                  onUninstall={() => void removeAll()}
                />
              )}
            </View>
          </SettingsRow>
        </SettingsCard>
      ) : (
        <SettingsNotice>{t(`settings.host.skills.${isConnected ? "unsupported" : "unavailable"}`)}</SettingsNotice>
      )}
      {/* Stays while the host is away: the person may be choosing in it. */}
      {status && (
        <SkillSelectionSheet
          visible={isChoosing}
          available={status.available}
          selection={status.selection}
          isSaving={isWorking}
          onSave={saveSelection}
          onClose={() => setChoosing(false)}
        />
      )}
    </SettingsSection>
  );
}

interface ActionsProps {
  /**
   * Has been through `resolveSkillsState`, so "drift" here means at least one operation other than
   * a deletion.
   */
  state: AgentSkillsStatus["state"];
  isWorking: boolean;
  onUpdate: () => void;
  onInstall: () => void;
  onUninstall: () => void;
}

function SkillsActions({ state, isWorking, onUpdate, onInstall, onUninstall }: ActionsProps) {
  const { t } = useTranslation();
  // `as const` keeps "sm" and "outline" as literal types, so that the spread fits props that take
  // a fixed set of words.
  const button = { size: "sm", variant: "outline", disabled: isWorking } as const;
  // Nothing is installed to remove, so this branch returns before the uninstall button.
  if (state === "not-installed") {
    return (
      <Button {...button} onPress={onInstall}>
        {t(`settings.host.skills.actions.${isWorking ? "installing" : "install"}`)}
      </Button>
    );
  }
  // States other than "drift" get the check mark. `isWorking` is shared by the hook's operations,
  // so the update button says "working" during an uninstall or a save as well.
  return (
    <>
      {state === "drift" ? (
        <Button {...button} onPress={onUpdate}>
          {t(`settings.host.skills.actions.${isWorking ? "working" : "update"}`)}
        </Button>
      ) : (
        <View style={styles.installed}>
          <ThemedIcon icon={Check} size={ICON_SIZE.sm} color={foregroundMuted} />
          <Text style={styles.installedText}>{t("settings.host.skills.actions.installed")}</Text>
        </View>
      )}
      <Button {...button} onPress={onUninstall}>
        {t("settings.host.skills.actions.uninstall")}
      </Button>
    </>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  controls: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: spacing[2] },
  installed: { flexDirection: "row", alignItems: "center", gap: spacing[1] },
  installedText: { color: colors.foregroundMuted, ...text.caption },
}));
