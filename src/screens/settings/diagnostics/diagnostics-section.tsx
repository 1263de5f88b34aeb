/*
 * Gathers the diagnostic tools in one card: a button that opens the app's diagnostic, a sound test
 * and, on native only, a switch for the terminal renderer. The sound test keeps its state in
 * usePlaybackTest, from which the row takes its hint and the button its label and disabled state.
 */
import { useTranslation } from "react-i18next";
import { useAppDiagnosticStore } from "@/chrome/diagnostics/app-diagnostic-store";
import { isNative } from "@/device/platform";
import { Button } from "@/ui/controls/button";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";
import { usePlaybackTest } from "./use-playback-test";

export function DiagnosticsSection() {
  const { t } = useTranslation();
  // Selects just the function, so other changes in that store don't draw this section again.
  const open = useAppDiagnosticStore((state) => state.open);
  // A failure is compared with null rather than tested for truth, so an error with an empty
  // message still brings up the hint. It stays there until the next test starts.
  const playback = usePlaybackTest();
  return (
    <SettingsSection title={t("settings.diagnostics.title")}>
      <SettingsCard>
        {isNative && <OlderTerminalSwitch />}
        <SettingsRow label={t("settings.diagnostics.app.rowTitle")} hint={t("settings.diagnostics.app.rowHint")}>
          <Button size="sm" variant="secondary" onPress={open}>
            {t("settings.diagnostics.app.run")}
          </Button>
        </SettingsRow>
        <SettingsRow
          label={t("settings.diagnostics.testAudio")}
          hint={playback.failure !== null && t("settings.diagnostics.playbackFailed", { message: playback.failure })}
        >
          <Button
            size="sm"
            variant="secondary"
            disabled={!playback.canPlay || playback.isPlaying}
            onPress={() => void playback.play()}
          >
            {t(playback.isPlaying ? "settings.diagnostics.playing" : "settings.diagnostics.playTest")}
          </Button>
        </SettingsRow>
      </SettingsCard>
    </SettingsSection>
  );
}

/**
 * A component of its own, so its settings hook runs only where the switch is drawn.
 */
function OlderTerminalSwitch() {
  const { t } = useTranslation();
  return (
    <SettingsSwitch
      label={t("settings.diagnostics.legacyTerminalRenderer.label")}
      hint={t("settings.diagnostics.legacyTerminalRenderer.description")}
      value={useSettings((settings) => settings.useLegacyTerminalRenderer)}
      onValueChange={(useLegacyTerminalRenderer) => void updateSettings({ useLegacyTerminalRenderer })}
    />
  );
}
