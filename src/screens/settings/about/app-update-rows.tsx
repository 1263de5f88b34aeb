/*
 * Lets the user choose the release channel, look for an update and install it. The channel is read
 * from and written to the desktop settings. All that the update row knows comes from the updater
 * hook; the row itself only works out the version text and which buttons can be pressed.
 * Installing needs an update that is ready and a yes in a dialog.
 */
import { useFocusEffect } from "expo-router";
import { useCallback } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatVersionWithPrefix } from "@/base/version-text";
import { useDesktopAppUpdater } from "@/chrome/app-updates/use-desktop-app-updater";
import { confirmDialog } from "@/device/confirm-dialog";
import { showAlert } from "@/device/show-alert";
import { Button } from "@/ui/controls/button";
import { SegmentedControl } from "@/ui/controls/segmented-control";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { useDesktopSettings } from "@/ui/settings/use-desktop-settings";
import { useSingleAttempt } from "@/ui/use-single-attempt";

/** Which releases the desktop app takes, and the newest of them. */
export function AppUpdateRows() {
  const { t } = useTranslation();
  const { settings, updateSettings } = useDesktopSettings();
  return (
    <View>
      <SettingsRow
        label={t("settings.about.releaseChannel.label")}
        hint={t("settings.about.releaseChannel.description")}
      >
        <SegmentedControl
          size="sm"
          options={[
            { value: "stable", label: t("settings.about.releaseChannel.stable") },
            { value: "beta", label: t("settings.about.releaseChannel.beta") },
          ]}
          value={settings.releaseChannel}
          // A failure has been shown by then.
          onValueChange={(releaseChannel) => void updateSettings({ releaseChannel }).catch(() => {})}
        />
      </SettingsRow>
      <View style={settingsStyles.rowBorder}>
        <UpdateRow />
      </View>
    </View>
  );
}

function UpdateRow() {
  const { t } = useTranslation();
  const updater = useDesktopAppUpdater();
  const { run } = useSingleAttempt();
  const { availableUpdate, checkForUpdates, errorMessage, installUpdate, isChecking, isInstalling } = updater;
  // Also false while no update is known, as `undefined` is not `true`.
  const isReady = availableUpdate?.readyToInstall === true;
  // The version is named only once it can be installed. An update that is known but not ready
  // gives null here, so the hint has no second line and the button keeps its plain label.
  const readyVersion = isReady ? availableUpdate.latestVersion : null;
  const version = readyVersion ? formatVersionWithPrefix(readyVersion) : null;

  // Runs each time the screen gets the focus, and again if the callback changes meanwhile. Without
  // `useCallback` it would be a new function at each render, and each render would start another
  // check.
  useFocusEffect(
    useCallback(() => {
      void checkForUpdates({ intent: "automatic", silent: true });
    }, [checkForUpdates]),
  );

  // The `try` is there for the dialog. The installation is started and not awaited, so how it goes
  // does not come back here; the row follows it through `isInstalling` and `errorMessage` of the
  // updater.
  async function install() {
    try {
      const isSure = await confirmDialog({
        title: t("settings.about.updates.installTitle"),
        message: t("settings.about.updates.installMessage"),
        confirmLabel: t("settings.about.updates.installConfirm"),
        cancelLabel: t("common.actions.cancel"),
      });
      // After a cancel nothing happens, and the update stays ready for another press.
      if (isSure) void installUpdate();
    } catch (error) {
      console.error("[Settings] Failed to open app update confirmation", error);
      showAlert({ title: t("settings.about.updates.alertTitle"), message: t("settings.about.updates.alertMessage") });
    }
  }

  // A running installation goes before the version, which may still be set then. Otherwise the
  // label names the version if there is one.
  function installLabel(): string {
    if (isInstalling) return t("settings.about.updates.installing");
    return version ? t("settings.about.updates.updateTo", { version }) : t("settings.about.updates.update");
  }

  // The `error` prop is spread so that it is absent, not empty, when there is no message. Both
  // buttons rest during a check or an installation, and the second one also until an update is
  // ready.
  return (
    <SettingsRow
      label={t("settings.about.updates.label")}
      hint={
        <>
          <Text style={settingsStyles.rowHint}>{updater.statusText}</Text>
          {version && (
            <Text style={settingsStyles.rowHint}>{t("settings.about.updates.readyToInstall", { version })}</Text>
          )}
        </>
      }
      {...(errorMessage && { error: errorMessage })}
    >
      <View style={styles.buttons}>
        <Button
          size="sm"
          variant="outline"
          disabled={isChecking || isInstalling}
          onPress={() => void checkForUpdates()}
        >
          {t(isChecking ? "settings.about.updates.checking" : "settings.about.updates.check")}
        </Button>
        <Button
          size="sm"
          variant="default"
          disabled={isChecking || isInstalling || !isReady}
          onPress={() => void run(install)}
        >
          {installLabel()}
        </Button>
      </View>
    </SettingsRow>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: spacing[2] },
}));
