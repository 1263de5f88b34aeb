/*
 * Joins a font setting with an input that keeps a draft. Both rows read the setting under its key,
 * check the typed text with `parse` and save the result under the same key. Families stay text all
 * the way, while sizes are numbers in the settings and text in the field, so they are turned round
 * on both ways.
 */
import { useTranslation } from "react-i18next";
import { parseClampedFontSize, sanitizeFontFamily, type Bounds } from "@/ui/settings/setting-values";
import { SettingsDraftInput } from "@/ui/settings-rows/settings-draft-input";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";

/**
 * The two types limit a row to its own kind of setting. They do not tie `setting` to `name`, so
 * the caller has to pair them rightly.
 */
interface RowProps<Setting, Name> {
  setting: Setting;
  /** Names its texts in the catalog. */
  name: Name;
  onDraft?: (text: string) => void;
}

type FamilyProps = RowProps<"uiFontFamily" | "monoFontFamily", "interfaceFont" | "codeFont">;

/**
 * A name needs three texts in the catalog: for "codeFont" also "codeFontHint" and
 * "codeFontAccessibility".
 */
export function FontFamilyRow({ setting, name, onDraft }: FamilyProps) {
  const { t } = useTranslation();
  return (
    <SettingsDraftInput
      label={t(`settings.appearance.fonts.${name}`)}
      hint={t(`settings.appearance.fonts.${name}Hint`)}
      accessibilityLabel={t(`settings.appearance.fonts.${name}Accessibility`)}
      placeholder={t("settings.appearance.fonts.systemDefault")}
      value={useSettings((settings) => settings[setting])}
      parse={sanitizeFontFamily}
      onCommit={(family) => void updateSettings({ [setting]: family })}
      onDraft={onDraft}
    />
  );
}

interface SizeProps extends RowProps<
  "uiBaseFontSize" | "contentFontSize" | "codeFontSize",
  "interfaceSize" | "contentSize" | "codeSize"
> {
  bounds: Bounds;
}

/**
 * With bounds of 10 to 20, "25" is clamped to 20, handed on as "20" and saved as the number 20.
 * Text that gives no size stays null.
 */
export function FontSizeRow({ setting, name, bounds, onDraft }: SizeProps) {
  const { t } = useTranslation();
  return (
    <SettingsDraftInput
      isNumber
      label={t(`settings.appearance.fonts.${name}`)}
      hint={t(`settings.appearance.fonts.${name}Hint`)}
      accessibilityLabel={t(`settings.appearance.fonts.${name}Accessibility`)}
      unit="px"
      value={String(useSettings((settings) => settings[setting]))}
      parse={(text) => parseClampedFontSize(text, bounds)?.toString() ?? null}
      onCommit={(size) => void updateSettings({ [setting]: Number(size) })}
      onDraft={onDraft}
    />
  );
}
