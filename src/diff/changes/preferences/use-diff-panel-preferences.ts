import { isWeb } from "@/device/platform";
import { useAppSettings } from "@/ui/settings/use-app-settings";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { DiffLayout } from "../../model/diff-look";
import type { DiffDisplayPreferences } from "../../surface/diff-document-mode";
import { useChangesPreferences } from "./use-changes-preferences";

/** Where there is no room for two sides, the changes stand below each other, whatever was chosen elsewhere. */
export const resolveDiffLayout = (layout: DiffLayout, canUseSplitLayout: boolean): DiffLayout =>
  canUseSplitLayout ? layout : "unified";

/** How a panel with a diff in it shows that. */
export function useDiffPanelPreferences() {
  const { preferences, updatePreferences } = useChangesPreferences();
  const { codeFontSize, monoFontFamily } = useAppSettings().settings;
  const isCompact = useIsCompactFormFactor();
  const canUseSplitLayout = isWeb && !isCompact;
  const { layout, wrapLines } = preferences;
  const displayPreferences: DiffDisplayPreferences = {
    layout: resolveDiffLayout(layout, canUseSplitLayout),
    wrapLines,
    codeFontSize,
    monoFontFamily,
  };
  const toggleLayout = () => void updatePreferences({ layout: layout === "unified" ? "split" : "unified" });
  return { preferences, updatePreferences, isCompact, canUseSplitLayout, displayPreferences, toggleLayout };
}
