import { createContext, use, useLayoutEffect, useState, type ReactNode } from "react";
import type { ClientSettings } from "@/ui/settings/client-settings";
import { useAppSettings } from "@/ui/settings/use-app-settings";
import { applyAppearance, applyTheme } from "@/ui/theme/apply-appearance";
import type { ContributedTheme } from "@/ui/theme/plugin-themes";
import { PLUGIN_THEME_PREFERENCE } from "@/ui/theme/theme-options";
import type { Theme } from "@/ui/theme/themes";

interface ContributedThemes {
  options: readonly ContributedTheme[];
  selected: ContributedTheme | null;
  select: (theme: ContributedTheme) => void;
}

const ContributedThemesContext = createContext<ContributedThemes | null>(null);

/** The themes that plugins bring, and the one in use. */
export function useContributedThemes(): ContributedThemes {
  const themes = use(ContributedThemesContext);
  if (!themes) throw new Error("useContributedThemes requires AppearanceProvider");
  return themes;
}

interface AppearanceProviderProps {
  /** The themes that plugins bring. */
  pluginThemes?: readonly ContributedTheme[];
  /** Told of the theme that someone chose, before it is shown: from now on that host's is preferred. */
  onSelectPluginTheme?: (theme: ContributedTheme) => void;
  children: ReactNode;
}

const noThemes: readonly ContributedTheme[] = [];

/** Tells whether it has been applied for the first time. */
function useAppliedAppearance(settings: ClientSettings, pluginTheme: Theme | null, isLoading: boolean): boolean {
  const { theme, uiFontFamily, monoFontFamily, uiBaseFontSize, contentFontSize, codeFontSize, syntaxTheme } = settings;
  const [isApplied, setIsApplied] = useState(false);
  // Before the paint, so that nothing is ever seen in the look before.
  useLayoutEffect(() => {
    if (isLoading) return;
    // First the theme: a plugin's comes with fonts and sizes that are not the person's.
    applyTheme(theme, pluginTheme);
    applyAppearance({ uiFontFamily, monoFontFamily, uiBaseFontSize, contentFontSize, codeFontSize, syntaxTheme });
    // oxlint-disable-next-line react/set-state-in-effect -- nothing below may be drawn until now
    setIsApplied(true);
  }, [
    isLoading,
    theme,
    pluginTheme,
    uiFontFamily,
    monoFontFamily,
    uiBaseFontSize,
    contentFontSize,
    codeFontSize,
    syntaxTheme,
  ]);
  return isApplied;
}

/** Applies the appearance settings. Its children are first drawn when that has been done, and stay. */
export function AppearanceProvider({
  pluginThemes = noThemes,
  onSelectPluginTheme,
  children,
}: AppearanceProviderProps) {
  const { settings, isLoading, updateSettings } = useAppSettings();
  const { theme, pluginThemeId } = settings;
  const selected =
    theme === PLUGIN_THEME_PREFERENCE ? (pluginThemes.find(({ id }) => id === pluginThemeId) ?? null) : null;
  const isApplied = useAppliedAppearance(settings, selected?.theme ?? null, isLoading);

  function select(chosen: ContributedTheme) {
    onSelectPluginTheme?.(chosen);
    void updateSettings({ theme: PLUGIN_THEME_PREFERENCE, pluginThemeId: chosen.id });
  }

  if (!isApplied) return null;
  return (
    <ContributedThemesContext value={{ options: pluginThemes, selected, select }}>{children}</ContributedThemesContext>
  );
}
