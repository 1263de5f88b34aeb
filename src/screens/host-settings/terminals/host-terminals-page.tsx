/*
 * Shows a host's switch for terminal agent hooks and its list of terminal profiles, which can be
 * added, edited, moved and removed. Every change to the profiles is a function from list to list
 * that goes through change into changeConfig. Saving the form waits for that call, so that the
 * form can show a failure, while moves and removals go through changeOrTell and show theirs as a
 * toast. The section holds which profile is being edited, and the form only hands back a draft.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { describeFailure } from "@/client/errors";
import { confirmDialog } from "@/device/confirm-dialog";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { IconButton } from "@/ui/controls/icon-button";
import { Plus } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { useOpening } from "@/ui/sheets/use-opening";
import { DEFAULT_TERMINAL_PROFILES } from "@/workspace/terminal-profiles/terminal-profiles";
import { HostConfigSwitch } from "../host-config-switch";
import type { HostPageProps } from "../host-page-props";
import {
  addTerminalProfile,
  editTerminalProfile,
  generateProfileId,
  moveTerminalProfile,
  removeTerminalProfile,
  type TerminalProfileDraft,
  type TerminalProfilesChange,
} from "./terminal-profile-changes";
import { TerminalProfileRow } from "./terminal-profile-row";
import { TerminalProfileEditModal } from "./terminal-profile-edit-modal";

/** What a host's terminals can start with one press, and what agents in them report. */
export function HostTerminalsPage({ serverId }: HostPageProps) {
  const { t } = useTranslation();
  // Without a connection the first section keeps its title but loses the switch, and the second
  // shows a notice in place of its list. A config that is missing, or lacks the hooks field, reads
  // as switched off.
  const isConnected = useHostRuntimeIsConnected(serverId);
  return (
    <>
      <SettingsSection title={t("settings.host.terminalAgents.sectionTitle")}>
        {isConnected && (
          <SettingsCard>
            <HostConfigSwitch
              serverId={serverId}
              label={t("settings.host.terminalAgents.hooks")}
              hint={t("settings.host.terminalAgents.hooksHint")}
              isOn={(config) => config?.enableTerminalAgentHooks === true}
              switchTo={(enableTerminalAgentHooks) => ({ enableTerminalAgentHooks })}
              errorTitle={t("settings.host.terminalAgents.updateFailed")}
            />
          </SettingsCard>
        )}
      </SettingsSection>
      <TerminalProfilesSection serverId={serverId} isConnected={isConnected} />
    </>
  );
}

function TerminalProfilesSection({ serverId, isConnected }: { serverId: string; isConnected: boolean }) {
  const { t } = useTranslation();
  const toast = useToast();
  const { config, changeConfig } = useDaemonConfig(serverId);
  // Nothing while there is no config, which also disables the add button. A host that has stored
  // no list shows the default one, but a stored empty list stays empty, so removing the last
  // profile does not bring the defaults back.
  const profiles = config && (config.terminalProfiles ?? DEFAULT_TERMINAL_PROFILES);
  /** Without a profile it is a new one, which has its id from the start, however often it is sent. */
  const [edited, setEdited] = useState<{ id: string; profile: TerminalProfile | null } | null>(null);
  // The form is filled from shown, whereas save reads edited. The key gives each opening a fresh
  // form, whose inputs start from the profile's values.
  const { key, shown, visible } = useOpening(edited);

  /** On the newest list, since several presses may come before the first has been answered. */
  const change = (next: TerminalProfilesChange) =>
    changeConfig(({ terminalProfiles = DEFAULT_TERMINAL_PROFILES }) => {
      // The lists are compared by identity: a change that hands back the very list it was given
      // results in null instead of a new config value. Otherwise the whole list is written, so the
      // first change to the defaults stores all of them, not just the one that was touched.
      const changed = next(terminalProfiles);
      return changed === terminalProfiles ? null : { terminalProfiles: [...changed] };
    });
  // For changes without a form that could show the error. The failure is handled here, so callers
  // need not wait for it.
  const changeOrTell = (next: TerminalProfilesChange) =>
    void change(next).catch((error: unknown) => toast.error(describeFailure(t("common.errors.unableToSave"), error)));
  // The promise has to reject when the change fails, since the form closes as soon as it resolves.
  const save = async (draft: TerminalProfileDraft) => {
    if (!edited) return;
    const { id, profile } = edited;
    // The test by identity finds only a profile that is gone: where the id exists,
    // editTerminalProfile makes a new list even if the draft changes nothing. A new profile needs
    // no such test, since adding always makes a new list, and a second try with the same id
    // replaces the first instead of adding a twin.
    await change((current) => {
      if (!profile) return addTerminalProfile(id, draft)(current);
      const next = editTerminalProfile(id, draft)(current);
      // Closed as if it were saved, the form would take along all that was typed.
      if (next === current) throw new Error(t("settings.host.agentProfiles.gone"));
      return next;
    });
  };
  // The list may change while the question is open. For that reason only the id is carried over,
  // and the removal is applied to the list that changeConfig passes in afterwards. Declining sends
  // nothing.
  const remove = async ({ id, name }: TerminalProfile) => {
    const isSure = await confirmDialog({
      title: t("settings.host.terminalProfiles.removeConfirmTitle"),
      message: t("settings.host.terminalProfiles.removeConfirmMessage", { name }),
      confirmLabel: t("settings.host.terminalProfiles.remove"),
      cancelLabel: t("common.actions.cancel"),
      destructive: true,
    });
    if (isSure) changeOrTell(removeTerminalProfile(id));
  };

  // A lost connection is asked for before the list, so its notice wins even when profiles are
  // known. A single profile has index 0 and is both first and last.
  return (
    <>
      <SettingsSection
        title={t("settings.host.terminalProfiles.sectionTitle")}
        trailing={
          isConnected && (
            <IconButton
              icon={Plus}
              label={t("settings.host.terminalProfiles.addProfileTitle")}
              disabled={!profiles}
              onPress={() => setEdited({ id: generateProfileId(), profile: null })}
            />
          )
        }
      >
        {!isConnected ? (
          <SettingsNotice>{t("settings.host.terminalProfiles.unavailable")}</SettingsNotice>
        ) : !profiles?.length ? (
          <SettingsNotice>{t("settings.host.terminalProfiles.emptyState")}</SettingsNotice>
        ) : (
          <SettingsCard>
            {profiles.map((profile, index) => (
              <TerminalProfileRow
                key={profile.id}
                profile={profile}
                isFirst={index === 0}
                isLast={index === profiles.length - 1}
                onEdit={(chosen) => setEdited({ id: chosen.id, profile: chosen })}
                onRemove={(removed) => void remove(removed)}
                onMove={(id, delta) => changeOrTell(moveTerminalProfile(id, delta))}
              />
            ))}
          </SettingsCard>
        )}
      </SettingsSection>
      {/* Stays when the host goes away: the person may be writing in it. */}
      <TerminalProfileEditModal
        key={key}
        profile={shown?.profile ?? null}
        visible={visible}
        onClose={() => setEdited(null)}
        onSave={save}
      />
    </>
  );
}
