/*
 * Renders the settings list of one host's agent profiles and starts the changes made to it. Moves
 * and removals come from the rows as an id, become a change through moveProfile or removeProfile,
 * and go to changeProfiles, where a failure ends as a toast. Creating and editing belong to the
 * editor, which works on the same access object and whose element is drawn beside the section.
 * Without a connection or support a notice takes the place of the list.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { describeFailure } from "@/client/errors";
import { confirmDialog } from "@/device/confirm-dialog";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { Button } from "@/ui/controls/button";
import { IconButton } from "@/ui/controls/icon-button";
import { Plus } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { useProvidersSnapshot } from "../snapshot/use-providers-snapshot";
import { AgentProfileRow } from "./agent-profile-row";
import { useAgentProfileEditor } from "./editor/use-agent-profile-editor";
import { moveProfile, removeProfile } from "./profile-list";
import { useAgentProfiles, type AgentProfilesChange } from "./use-agent-profiles";

/** The profiles that a host keeps, in their order. */
export function AgentProfilesSection({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const isConnected = useHostRuntimeIsConnected(serverId);
  const access = useAgentProfiles(serverId);
  const { profiles, isSupported, changeProfiles } = access;
  const { entries } = useProvidersSnapshot(serverId, { cwd: null });
  // Gets the access object that the list is drawn from, so that list and editor share one
  // useAgentProfiles call.
  const editor = useAgentProfileEditor(serverId, access);
  // Both are needed, but the notice tells them apart: a connected host without support is
  // "unsupported", and a lost connection is "unavailable" whatever isSupported says.
  const isAvailable = isConnected && isSupported;

  // The promise ends here. Callers cannot wait for the save or learn how it went; a failure is
  // caught and shown, so it does not become an unhandled rejection.
  const change = (next: AgentProfilesChange) =>
    void changeProfiles(next).catch((error: unknown) =>
      toast.error(describeFailure(t("common.errors.unableToSave"), error)),
    );
  const remove = async (id: string) => {
    // Looked up for the name in the question. If the list is not there yet or the id has left it,
    // nothing is asked and nothing removed.
    const profile = profiles?.find((each) => each.id === id);
    if (!profile) return;
    const isSure = await confirmDialog({
      title: t("settings.host.agentProfiles.removeConfirmTitle"),
      message: t("settings.host.agentProfiles.removeConfirmMessage", { name: profile.name }),
      confirmLabel: t("settings.host.agentProfiles.remove"),
      cancelLabel: t("common.actions.cancel"),
      destructive: true,
    });
    // Passes on just the id, not the list that was read before the dialog, as that may have been
    // open for a while.
    if (isSure) change(removeProfile(id));
  };

  // True for a list that has not arrived as well as for one with no profiles; the add buttons tell
  // the two apart, being disabled until profiles is there. In the other branch TypeScript knows
  // from this constant that profiles is present.
  const isEmpty = !profiles?.length;
  return (
    <>
      <SettingsSection
        title={t("settings.host.agentProfiles.sectionTitle")}
        testID="agent-profiles-section"
        trailing={
          isAvailable && (
            <IconButton
              icon={Plus}
              label={t("settings.host.agentProfiles.addProfileTitle")}
              testID="agent-profiles-add-button"
              disabled={!profiles}
              onPress={() => editor.openCreate()}
            />
          )
        }
      >
        {!isAvailable ? (
          <SettingsCard testID="agent-profiles-unavailable">
            <Notice>{t(`settings.host.agentProfiles.${isConnected ? "unsupported" : "unavailable"}`)}</Notice>
          </SettingsCard>
        ) : (
          <SettingsCard testID="agent-profiles-card">
            {isEmpty ? (
              <View style={styles.empty}>
                <Notice testID="agent-profiles-empty">{t("settings.host.agentProfiles.emptyState")}</Notice>
                <Button size="sm" leftIcon={Plus} disabled={!profiles} onPress={() => editor.openCreate()}>
                  {t("settings.host.agentProfiles.newProfile")}
                </Button>
              </View>
            ) : (
              profiles.map((profile, index) => (
                <AgentProfileRow
                  key={profile.id}
                  profile={profile}
                  entries={entries}
                  isFirst={index === 0}
                  isLast={index === profiles.length - 1}
                  onEdit={editor.openEdit}
                  onRemove={(id) => void remove(id)}
                  onMove={(id, delta) => change(moveProfile(id, delta))}
                />
              ))
            )}
          </SettingsCard>
        )}
      </SettingsSection>
      {/* Stays when the host goes away: a profile may be open in it. */}
      {editor.element}
    </>
  );
}

function Notice({ children, testID }: { children: string; testID?: string }) {
  return (
    <Text testID={testID} style={styles.notice}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  empty: { alignItems: "center", paddingBottom: spacing[4] },
  notice: { padding: spacing[4], color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));
