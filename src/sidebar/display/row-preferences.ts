import { useQuery } from "@tanstack/react-query";
import { appSettingsStore } from "@/ui/settings/app-settings";
import { DEFAULT_CLIENT_SETTINGS, type ClientSettings } from "@/ui/settings/client-settings";
import type { SidebarChecksDisplay, SidebarRowItems } from "@/ui/settings/sidebar-row-items";

export interface SidebarMetaPreferences {
  rowItems: SidebarRowItems;
  checksDisplay: SidebarChecksDisplay;
}

const selectRowItems = ({ sidebarRowItems }: ClientSettings): SidebarRowItems => sidebarRowItems;
const selectMeta = ({ sidebarRowItems, sidebarChecksDisplay }: ClientSettings): SidebarMetaPreferences => ({
  rowItems: sidebarRowItems,
  checksDisplay: sidebarChecksDisplay,
});

/** Draws anew only when that part of the settings changes: a row does not follow the others. */
function useSettingsPart<Part>(select: (settings: ClientSettings) => Part): Part {
  const { data } = useQuery({ ...appSettingsStore.query, select });
  return data ?? select(DEFAULT_CLIENT_SETTINGS);
}

/** Which facts a workspace's row shows. */
export function useSidebarRowItems(): SidebarRowItems {
  return useSettingsPart(selectRowItems);
}

/** What stands in the second line of a workspace's row. */
export function useSidebarMetaPreferences(): SidebarMetaPreferences {
  return useSettingsPart(selectMeta);
}
