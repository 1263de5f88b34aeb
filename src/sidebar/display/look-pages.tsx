/*
 * Builds the menu pages that choose how the sidebar's list looks. Grouping is read from and
 * written to the sidebar view store, while the other pages read the app settings and write them
 * through one small helper. Each page maps a fixed list of choices to menu items and marks an item
 * by comparing it with the stored value, so no page holds state of its own. The literal of a
 * choice does several jobs at once: it picks the glyph, is stored or names the stored flag, and
 * ends both the test id and the translation key.
 */
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { getSidebarViewStore } from "@/replica/sidebar-view/sidebar-view-store";
import { useSidebarView } from "@/replica/sidebar-view/use-sidebar-view";
import {
  Captions,
  CircleCheck,
  CircleDashed,
  Clock,
  Diff,
  EyeOff,
  Folder,
  GitBranch,
  GitPullRequest,
  Globe,
  Server,
  Tag,
  Type,
} from "@/ui/icons";
import { DropdownMenuItem, DropdownMenuSeparator, DropdownMenuSubTrigger } from "@/ui/menu/dropdown-menu";
import type { SettingsUpdates } from "@/ui/settings/app-settings-store";
import { SIDEBAR_CHECKS_DISPLAYS, SIDEBAR_ROW_ITEMS, type SidebarRowItem } from "@/ui/settings/sidebar-row-items";
import { updateSettings, useAppSettings } from "@/ui/settings/use-app-settings";
import { menuGlyph } from "./menu-glyph";

type Icon = ComponentType<{ size: number; color: string }>;

/**
 * Discards what updateSettings gives back, so a handler neither waits for the write nor hears how
 * it went. It takes a plain object, or a function of the settings where the new value depends on
 * the one before, as in ShowPage.
 */
const change = (updates: SettingsUpdates) => void updateSettings(updates);

const groupings = { project: Folder, status: CircleDashed };
const titleSources = { title: Type, branch: GitBranch };
const checksDisplays = { iconAndText: Captions, icon: CircleCheck, none: EyeOff };
/**
 * The Record type makes the compiler demand a glyph for each SidebarRowItem, so a new member can't
 * be left out here.
 */
const rowItems: Record<SidebarRowItem, Icon> = {
  branch: GitBranch,
  project: Folder,
  host: Server,
  changeRequest: GitPullRequest,
  services: Globe,
  labels: Tag,
};
const trailings = { diff: Diff, timestamp: Clock };

export function GroupingPage() {
  const { t } = useTranslation();
  const current = useSidebarView(({ groupMode }) => groupMode);
  // Without "as const" the mode would widen to string, which is no key of groupings.
  return (["project", "status"] as const).map((mode) => (
    <DropdownMenuItem
      key={mode}
      leading={menuGlyph(groupings[mode])}
      selected={mode === current}
      testID={`sidebar-grouping-${mode}`}
      onSelect={() => getSidebarViewStore().getState().setGroupMode(mode)}
    >
      {t(`sidebar.display.grouping.${mode}`)}
    </DropdownMenuItem>
  ));
}

/**
 * The choice doesn't depend on the one before, so a plain object is enough for the update.
 */
export function TitleSourcePage() {
  const { t } = useTranslation();
  const { settings } = useAppSettings();
  return (["title", "branch"] as const).map((source) => (
    <DropdownMenuItem
      key={source}
      leading={menuGlyph(titleSources[source])}
      selected={source === settings.workspaceTitleSource}
      testID={`sidebar-workspace-title-source-${source}`}
      onSelect={() => change({ workspaceTitleSource: source })}
    >
      {t(`sidebar.display.titleSource.${source}`)}
    </DropdownMenuItem>
  ));
}

/** What a row shows besides the workspace's name. */
export function ShowPage({ checksPageId }: { checksPageId: string }) {
  // Two kinds of choice share this page. Row items are independent switches: choosing services
  // while it is off copies the whole record and flips that one key, so branch and the others stay
  // as they are. The details below share one field: with "diff" stored, choosing timestamp stores
  // "timestamp", and choosing it again stores "none". The updates are functions so that they start
  // from the settings at the time of the write, not from those last drawn. The menu stays open, so
  // several can be changed in one visit.
  const { t } = useTranslation();
  const { settings } = useAppSettings();
  return (
    <>
      {SIDEBAR_ROW_ITEMS.map((item) => (
        <DropdownMenuItem
          key={item}
          leading={menuGlyph(rowItems[item])}
          selected={settings.sidebarRowItems[item]}
          closeOnSelect={false}
          testID={`sidebar-row-item-${item}`}
          onSelect={() =>
            change(({ sidebarRowItems }) => ({
              sidebarRowItems: { ...sidebarRowItems, [item]: !sidebarRowItems[item] },
            }))
          }
        >
          {t(`sidebar.display.show.${item}`)}
        </DropdownMenuItem>
      ))}
      <DropdownMenuSubTrigger id={checksPageId} leading={menuGlyph(CircleCheck)} testID="sidebar-display-checks">
        {t("sidebar.display.show.checks")}
      </DropdownMenuSubTrigger>
      <DropdownMenuSeparator />
      {(["diff", "timestamp"] as const).map((detail) => (
        <DropdownMenuItem
          key={detail}
          leading={menuGlyph(trailings[detail])}
          selected={detail === settings.sidebarWorkspaceTrailing}
          closeOnSelect={false}
          testID={`sidebar-workspace-trailing-${detail}`}
          // A row has room for one of the two; choosing the same one again shows neither.
          onSelect={() =>
            change(({ sidebarWorkspaceTrailing: before }) => ({
              sidebarWorkspaceTrailing: before === detail ? "none" : detail,
            }))
          }
        >
          {t(`sidebar.display.show.${detail}`)}
        </DropdownMenuItem>
      ))}
    </>
  );
}

/**
 * The choices and their order come from SIDEBAR_CHECKS_DISPLAYS. A value added there also needs a
 * glyph in checksDisplays and a text under sidebar.display.checks.
 */
export function ChecksPage() {
  const { t } = useTranslation();
  const { settings } = useAppSettings();
  return SIDEBAR_CHECKS_DISPLAYS.map((display) => (
    <DropdownMenuItem
      key={display}
      leading={menuGlyph(checksDisplays[display])}
      selected={display === settings.sidebarChecksDisplay}
      testID={`sidebar-checks-display-${display}`}
      onSelect={() => change({ sidebarChecksDisplay: display })}
    >
      {t(`sidebar.display.checks.${display}`)}
    </DropdownMenuItem>
  ));
}
