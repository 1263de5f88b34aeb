/*
 * Draws one setting, the number of scrollback lines of the terminal. The number goes from the
 * settings into a draft input as text, and a committed text is turned back into a number and
 * written to the settings.
 */
import { useTranslation } from "react-i18next";
import { parseTerminalScrollbackLines } from "@/ui/settings/client-settings";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsDraftInput } from "@/ui/settings-rows/settings-draft-input";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";

/**
 * The input works with text, hence the conversions in both directions. When the parser gives no
 * number, parse returns null, never undefined.
 */
export function TerminalSection() {
  const { t } = useTranslation();
  return (
    <SettingsSection title={t("settings.sections.terminal")}>
      <SettingsCard>
        <SettingsDraftInput
          isNumber
          label={t("settings.general.terminalScrollback.label")}
          hint={t("settings.general.terminalScrollback.description")}
          accessibilityLabel={t("settings.general.terminalScrollback.accessibilityLabel")}
          value={String(useSettings((settings) => settings.terminalScrollbackLines))}
          parse={(text) => parseTerminalScrollbackLines(text)?.toString() ?? null}
          onCommit={(lines) => void updateSettings({ terminalScrollbackLines: Number(lines) })}
        />
      </SettingsCard>
    </SettingsSection>
  );
}
