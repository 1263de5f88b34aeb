/*
 * Holds what the settings pages and their sidebar share: the view in front, the chosen host and
 * whether the sheet for adding a host is open. Pages report their view through show; the sidebar
 * reads it and asks for another through open, which changes the route. The new page then reports
 * itself, so view follows the navigation and is not set by open.
 */
import { dequal } from "dequal";
import { router, useIsFocused } from "expo-router";
import { useRef, useState, type ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import {
  buildSettingsHostSectionRoute,
  buildSettingsRoute,
  buildSettingsSectionRoute,
  type SettingsView,
} from "@/navigation/settings-routes";
import { AddHostFlow } from "@/screens/hosts/add-host-flow";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableEvent } from "@/ui/use-stable-event";
import { WindowChromeRegion } from "@/ui/window-regions/window-chrome-region";
import { SettingsChoicesContext, SettingsFrameContext, type SettingsChoices } from "./settings-frame-context";
import { SettingsSidebar } from "./settings-sidebar";
import { useSelectedHost } from "./use-selected-host";

/**
 * Takes only section and host views; project and plugin pages can't be opened through the
 * sidebar's open.
 */
function routeOf(view: Parameters<SettingsChoices["open"]>[0]) {
  if (view.kind === "section") return buildSettingsSectionRoute(view.section);
  return buildSettingsHostSectionRoute(view.serverId, view.section);
}

/**
 * Stays around the pages of the settings while they change. In a wide window the sidebar stands beside them, and all of
 * them are one step in the history; in a narrow one each is a step of its own.
 */
export function SettingsFrame({ children }: { children: ReactNode }) {
  const isCompact = useIsCompactFormFactor();
  const isFocused = useIsFocused();
  // Stays at root until the first page in front has reported itself.
  const [view, show] = useState<SettingsView>({ kind: "root" });
  const { activeServerId, select } = useSelectedHost(view);
  const [isAddingHost, setAddingHost] = useState(false);
  // A ref, since remembering a request needs no new render.
  const lastRequest = useRef<string>(null);

  function open(next: Parameters<SettingsChoices["open"]>[0]) {
    // A page that is opened again would lose what was typed there.
    if (dequal(next, view)) return;
    if (isCompact) router.push(routeOf(next));
    else router.replace(routeOf(next));
  }

  // A host page keeps its section: from host A's connections, choosing B opens B's connections.
  // Project and plugin pages belong to one host, so they fall back to the list they came under. On
  // the app's own pages only the selection changes.
  function selectHost(serverId: string) {
    select(serverId);
    if (view.kind === "host") open({ ...view, serverId });
    else if (view.kind === "project") open({ kind: "host", serverId, section: "projects" });
    else if (view.kind === "plugin") open({ kind: "host", serverId, section: "plugins" });
  }

  const addHostFor = useStableEvent((request: string) => {
    // Compares with the latest request only: A, A, B opens the sheet twice, and a later A opens it
    // again.
    if (request === lastRequest.current) return;
    lastRequest.current = request;
    setAddingHost(true);
  });

  const leaveHost = useStableEvent((serverId: string) => {
    // By then the person may have gone elsewhere.
    if (!isFocused || !("serverId" in view) || view.serverId !== serverId) return;
    // Replaces the route, so that going back doesn't lead to the removed host's page.
    router.replace(isCompact ? buildSettingsRoute() : buildSettingsSectionRoute("general"));
  });

  return (
    <SettingsFrameContext value={{ isInFront: isFocused, show, addHostFor, leaveHost }}>
      <SettingsChoicesContext value={{ view, activeServerId, open, selectHost, addHost: () => setAddingHost(true) }}>
        <View style={styles.frame}>
          {isFocused && !isCompact && (
            <WindowChromeRegion corners="top-left">
              <SettingsSidebar />
            </WindowChromeRegion>
          )}
          <WindowChromeRegion corners={isCompact ? "both" : "top-right"}>
            <View style={styles.page}>{children}</View>
          </WindowChromeRegion>
        </View>
      </SettingsChoicesContext>
      <AddHostFlow
        visible={isAddingHost}
        onClose={() => setAddingHost(false)}
        onSaved={({ serverId }) => open({ kind: "host", serverId, section: "connections" })}
      />
    </SettingsFrameContext>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  frame: { flex: 1, flexDirection: "row", backgroundColor: colors.surface0 },
  page: { flex: 1, minWidth: 0 },
}));
