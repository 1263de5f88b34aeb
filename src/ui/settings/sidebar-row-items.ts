import { isRecord } from "@/base/is-record";

/** The facts that a workspace row of the sidebar can show. */
export const SIDEBAR_ROW_ITEMS = ["branch", "project", "host", "changeRequest", "services", "labels"] as const;

export type SidebarRowItem = (typeof SIDEBAR_ROW_ITEMS)[number];
export type SidebarRowItems = Record<SidebarRowItem, boolean>;

export const DEFAULT_SIDEBAR_ROW_ITEMS: SidebarRowItems = {
  branch: false,
  project: false,
  host: true,
  changeRequest: true,
  services: true,
  labels: true,
};

export function parseSidebarRowItems(value: unknown): SidebarRowItems {
  const items = { ...DEFAULT_SIDEBAR_ROW_ITEMS };
  if (!isRecord(value)) return items;
  // Services were once called scripts.
  if (value.scripts === false) items.services = false;
  for (const item of SIDEBAR_ROW_ITEMS) {
    const shown = value[item];
    if (typeof shown === "boolean") items[item] = shown;
  }
  return items;
}

export const SIDEBAR_CHECKS_DISPLAYS = ["iconAndText", "icon", "none"] as const;

export type SidebarChecksDisplay = (typeof SIDEBAR_CHECKS_DISPLAYS)[number];

export const DEFAULT_SIDEBAR_CHECKS_DISPLAY: SidebarChecksDisplay = "iconAndText";

export function parseSidebarChecksDisplay(value: unknown): SidebarChecksDisplay | null {
  return SIDEBAR_CHECKS_DISPLAYS.find((display) => display === value) ?? null;
}

/** The checks were once one of the row items, shown or not. */
export function isChecksHiddenByLegacyRowItem(value: unknown): boolean {
  return isRecord(value) && value.checks === false;
}
