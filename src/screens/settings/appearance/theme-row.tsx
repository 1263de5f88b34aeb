/*
 * Draws the settings row that picks the app's theme and merges two sources into one menu. Built-in
 * options are stored through updateSettings, while contributed themes are chosen through the
 * select function that comes with them. A selected contributed theme wins over the stored name for
 * the trigger's text, its mark and the selected item; without one, the stored name decides.
 */
import { Fragment } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useContributedThemes } from "@/chrome/appearance-provider";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { Monitor, Moon, Sun } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuSeparator } from "@/ui/menu/dropdown-menu";
import { DropdownTrigger } from "@/ui/menu/dropdown-trigger";
import { DEFAULT_THEME_PREFERENCE } from "@/ui/settings/client-settings";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";
import { ICON_SIZE } from "@/ui/theme/scales";
import { PLUGIN_THEME_PREFERENCE, THEME_OPTIONS, type ThemeOption } from "@/ui/theme/theme-options";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/**
 * Looked up by option name before the swatch is tried. A new option therefore needs either an
 * entry here or a swatch of its own.
 */
const icons = new Map([
  ["light", Sun],
  ["dark", Moon],
  ["auto", Monitor],
]);

export function ThemeRow() {
  const { t } = useTranslation();
  const stored = useSettings((settings) => settings.theme);
  // Both lists in the menu read pluginTheme, so at most one side shows a selection: a built-in
  // item counts as selected only while pluginTheme is empty.
  const { options: pluginThemes, selected: pluginTheme, select } = useContributedThemes();
  // A plugin's theme that is gone for now stays stored; meanwhile the app follows the system.
  const name = stored === PLUGIN_THEME_PREFERENCE ? DEFAULT_THEME_PREFERENCE : stored;
  // The assertion relies on each stored name other than the plugin marker, and on the default,
  // having an entry in THEME_OPTIONS.
  const current = THEME_OPTIONS.find((option) => option.name === name)!;
  // A contributed theme brings its own name, which is shown untranslated; a built-in name is
  // looked up in the translations.
  const shown = pluginTheme?.name ?? t(`settings.appearance.theme.options.${name}`);
  return (
    <SettingsRow label={t("settings.appearance.theme.title")}>
      <DropdownMenu>
        <DropdownTrigger
          accessibilityLabel={t("settings.appearance.theme.accessibilityLabel", { value: shown })}
          leading={pluginTheme ? <Swatch color={pluginTheme.swatch} /> : <Mark option={current} />}
        >
          {shown}
        </DropdownTrigger>
        <DropdownMenuContent side="bottom" align="end" width={200} scrollable>
          {THEME_OPTIONS.map((option, index) => (
            <Fragment key={option.name}>
              {index > 0 && option.group !== THEME_OPTIONS[index - 1]!.group && <DropdownMenuSeparator />}
              <DropdownMenuItem
                leading={<Mark option={option} />}
                selected={!pluginTheme && option.name === name}
                onSelect={() => void updateSettings({ theme: option.name })}
              >
                {t(`settings.appearance.theme.options.${option.name}`)}
              </DropdownMenuItem>
            </Fragment>
          ))}
          {pluginThemes.length > 0 && <DropdownMenuSeparator />}
          {pluginThemes.map((theme) => (
            <DropdownMenuItem
              key={theme.id}
              leading={<Swatch color={theme.swatch} />}
              selected={theme.id === pluginTheme?.id}
              onSelect={() => select(theme)}
            >
              {theme.name}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    </SettingsRow>
  );
}

/**
 * Used by the trigger and by the built-in items, so both show the same sign for an option.
 */
function Mark({ option: { name, swatch } }: { option: ThemeOption }) {
  const icon = icons.get(name);
  if (icon) return <ThemedIcon icon={icon} size={ICON_SIZE.md} color={foregroundMuted} />;
  // Reached only by names without an icon, for which a swatch has to be set.
  return <Swatch color={swatch!} />;
}

/**
 * The colour is known only at run time, so it goes in beside the static style.
 */
function Swatch({ color }: { color: string }) {
  return <View style={[styles.swatch, inlineDynamicStyle({ backgroundColor: color })]} />;
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors }) => ({
  swatch: {
    width: 16,
    height: 16,
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.full,
  },
}));
