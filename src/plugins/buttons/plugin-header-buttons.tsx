/*
 * Lays out the plugin buttons of a workspace's header: the first ones stand as buttons, the rest
 * behind an ellipsis. PluginHeaderButtons finds how many have room, and reserves the least width
 * that these need. MoreButtons gets what is left over and makes each a menu item, with a page for
 * those that open something. Both take the entries in the order of the list, so when a button in
 * front is removed, the next one moves out of the menu.
 */
import { useTranslation } from "react-i18next";
import { useWindowDimensions, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HEADER_CONTROL_HEIGHT } from "@/ui/controls/control-geometry";
import { Ellipsis } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { useToast } from "@/ui/overlays/toast";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { SurfaceErrorBoundary } from "../boundaries/surface-error-boundary";
import type { PluginButtonEntry } from "../records/buttons";
import { ButtonMenuItem, buttonPages, ButtonSurfaceBody, renderFailureInMenu } from "./button-body";
import { ButtonEnvironment } from "./button-environment";
import { leastHeaderButtonWidth, PluginButtonHost, surfaceSize } from "./plugin-button";
import { usePluginButtons } from "./use-plugin-buttons";

/**
 * Used in the sum of the widths and in the toolbar's style. Were the two to differ, the reserved
 * width would no longer fit the row.
 */
const GAP = 8;
/** A narrower window has room for one button. */
const WIDE_WINDOW = 1100;

interface Props {
  serverId: string;
  workspaceId: string;
  /** The header is wide enough for more than one of them. */
  hasRoom: boolean;
}

/** What plugins do with a workspace. Those that have no room stand in a menu. */
export function PluginHeaderButtons({ serverId, workspaceId, hasRoom }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const { width } = useWindowDimensions();
  const entries = usePluginButtons(serverId, workspaceId, null);
  // Stands below all the hooks, whose number must be the same whether or not there are buttons.
  if (entries.length === 0) return null;
  // All three conditions must be good for three buttons: not compact, a window of at least 1100,
  // and `hasRoom`. At 1099 there is one.
  const room = isCompact || width < WIDE_WINDOW || !hasRoom ? 1 : 3;
  // Else the buttons would reach into what stands beside them.
  const widths = entries.slice(0, room).map(({ button }) => leastHeaderButtonWidth(button));
  if (entries.length > room) widths.push(HEADER_CONTROL_HEIGHT); // Of the menu's square button.
  // Starts at minus one gap, since a row has one gap fewer than buttons. An action and a menu make
  // -8 + 34 + 8 + 50 + 8 = 92, which is both widths and the 8 between them. A compact header
  // reserves nothing and may shrink freely.
  const minWidth = isCompact ? 0 : widths.reduce((sum, least) => sum + least + GAP, -GAP);
  return (
    <View
      role="toolbar"
      aria-label={t("workspace.header.actions.workspaceActions")}
      style={[styles.toolbar, { minWidth }]}
    >
      {entries.slice(0, room).map((entry) => (
        <PluginButtonHost key={entry.key} entry={entry} />
      ))}
      {entries.length > room && <MoreButtons entries={entries.slice(room)} />}
    </View>
  );
}

function MoreButtons({ entries }: { entries: readonly PluginButtonEntry[] }) {
  const { t } = useTranslation();
  const toast = useToast();
  const title = t("workspace.git.actions.moreActions");
  // The menu takes one flat list of pages. An entry that opens something adds its own page, then
  // those that its behavior brings along. An action runs at once and needs none.
  const pages = entries.flatMap((entry) => {
    const view = { entry, toast };
    const { behavior, title: name } = entry.button;
    if (behavior.kind === "action") return [];
    const content = <ButtonSurfaceBody view={view} behavior={behavior} path={[]} />;
    // The id must equal the `pageId` that the entry's ButtonMenuItem gets below, or the item would
    // point to no page.
    return [{ id: entry.key, title: name, hoverIntent: false, content }, ...buttonPages(view, behavior)];
  });
  // Without an `open` prop, unlike the dropdown of a single button: whether this menu is open is
  // not kept in pluginButtonStore.
  return (
    <DropdownMenu compactMode="sheet">
      <IconMenuTrigger icon={Ellipsis} label={title} />
      <DropdownMenuContent sheetTitle={title} align="end" {...surfaceSize} pages={pages}>
        {entries.map((entry) => {
          // Each item has a boundary of its own, so one that fails is replaced by a message in its
          // row and the others can still be used.
          const view = { entry, toast };
          const { button, installation, pending, key } = entry;
          return (
            <SurfaceErrorBoundary
              key={key}
              installation={installation}
              Surface={button.icon}
              renderError={renderFailureInMenu}
            >
              <ButtonEnvironment view={view}>
                <ButtonMenuItem
                  view={view}
                  button={button}
                  path={[]}
                  pageId={key}
                  disabled={Boolean(button.disabled) || pending}
                />
              </ButtonEnvironment>
            </SurfaceErrorBoundary>
          );
        })}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  toolbar: { flexShrink: 1, flexDirection: "row", alignItems: "center", gap: { xs: spacing[1], md: GAP } },
}));
