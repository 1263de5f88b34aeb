/*
 * Lays out the settings for theme, fonts, sizes and code colours, with a preview at the end. The
 * font rows save their values themselves. What is typed before that goes another way: through
 * `onDraft` into the state of `FontsAndCode`, and from there to the preview, which stands beside
 * the rows and not below them in the tree.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { isNative } from "@/device/platform";
import {
  MAX_CODE_FONT_SIZE,
  MAX_CONTENT_FONT_SIZE,
  MAX_UI_BASE_FONT_SIZE,
  MIN_CODE_FONT_SIZE,
  MIN_CONTENT_FONT_SIZE,
  MIN_UI_BASE_FONT_SIZE,
} from "@/ui/settings/client-settings";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSelect } from "@/ui/settings-rows/settings-select";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";
import { SYNTAX_THEME_OPTIONS } from "@/ui/theme/syntax-colors";
import { AppearancePreview } from "./appearance-preview";
import { FontFamilyRow, FontSizeRow } from "./font-rows";
import { ThemeRow } from "./theme-row";

/**
 * These bounds are for the values to be saved. The preview has wider ones of its own, so on the
 * way to "16" it shows the "1" as 1 pixel, whatever the minimum here.
 */
const uiSizes = { min: MIN_UI_BASE_FONT_SIZE, max: MAX_UI_BASE_FONT_SIZE };
const contentSizes = { min: MIN_CONTENT_FONT_SIZE, max: MAX_CONTENT_FONT_SIZE };
const codeSizes = { min: MIN_CODE_FONT_SIZE, max: MAX_CODE_FONT_SIZE };

/** How everything looks, on this device. */
export function AppearanceSection() {
  const { t } = useTranslation();
  return (
    <>
      <SettingsSection title={t("settings.appearance.theme.title")}>
        <SettingsCard>
          <ThemeRow />
        </SettingsCard>
      </SettingsSection>
      <FontsAndCode />
    </>
  );
}

/** The preview follows what is being typed above it. */
function FontsAndCode() {
  // The drafts are kept here and not one level up, so that a key press does not render the theme
  // row again.
  const { t } = useTranslation();
  // Undefined until a row reports a draft; the preview then shows the saved values.
  const [contentSize, setContentSize] = useState<string>();
  const [codeFont, setCodeFont] = useState<string>();
  const [codeSize, setCodeSize] = useState<string>();
  // The rows for the interface font and size report no draft, as the preview takes neither.
  // `useSettings` is called within the props below: it is a hook, so that select must not move
  // into a condition.
  return (
    <>
      <SettingsSection title={t("settings.appearance.fonts.title")}>
        <SettingsCard>
          {!isNative && <FontFamilyRow setting="uiFontFamily" name="interfaceFont" />}
          <FontSizeRow setting="uiBaseFontSize" name="interfaceSize" bounds={uiSizes} />
          <FontSizeRow setting="contentFontSize" name="contentSize" bounds={contentSizes} onDraft={setContentSize} />
          <FontFamilyRow setting="monoFontFamily" name="codeFont" onDraft={setCodeFont} />
          <FontSizeRow setting="codeFontSize" name="codeSize" bounds={codeSizes} onDraft={setCodeSize} />
        </SettingsCard>
      </SettingsSection>
      <SettingsSection title={t("settings.appearance.syntax.title")}>
        <SettingsCard>
          <SettingsSelect
            label={t("settings.appearance.syntax.highlightTheme")}
            hint={t("settings.appearance.syntax.highlightThemeHint")}
            value={useSettings((settings) => settings.syntaxTheme)}
            options={SYNTAX_THEME_OPTIONS.map(({ id, label }) => ({ value: id, label }))}
            onValueChange={(syntaxTheme) => void updateSettings({ syntaxTheme })}
            menuWidth={200}
          />
        </SettingsCard>
        <AppearancePreview contentSize={contentSize} codeFont={codeFont} codeSize={codeSize} />
      </SettingsSection>
    </>
  );
}
