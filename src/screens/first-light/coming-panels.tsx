/*
 * Defines placeholder panels for terminal and browser tabs. Each entry of one table becomes a
 * panel definition, and they all share one component. That component asks for the descriptor of
 * its own target, so the same body shows the label of whichever kind it stands in for.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { usePaneContext } from "@/panels/panes/pane-context";
import type { TextKey } from "@/i18n/i18n";
import { definePanel, usePanelDescriptor, type PanelIcon } from "@/panels/registry/panel-registry";
import type { WorkspaceTabKind } from "@/session/workspace-tabs/workspace-tab-target";
import { Button } from "@/ui/controls/button";
import { Globe, SquareTerminal } from "@/ui/icons";
import { EmptyNotice } from "./empty-notice";

/** Holds the place of a panel that is not built yet. */
function ComingPanel() {
  const { t } = useTranslation();
  // What remains of the context after the target and the close function is the place that the
  // descriptor hook takes.
  const { target, closeCurrentTab, ...place } = usePaneContext();
  const { label } = usePanelDescriptor(target, place);
  return (
    <View style={styles.panel}>
      <View>
        <EmptyNotice title={label} description="This part of Ruvak is not built yet" />
        <Button size="sm" variant="ghost" onPress={closeCurrentTab}>
          {t("workspace.tabs.menu.close")}
        </Button>
      </View>
    </View>
  );
}

/** The kinds whose panels come later, as their tabs are called. */
const looks = {
  terminal: { title: "workspace.tabs.fallback.terminal", icon: SquareTerminal },
  browser: { title: "workspace.tabs.fallback.browser", icon: Globe },
} as const satisfies Partial<Record<WorkspaceTabKind, { title: TextKey; icon: PanelIcon }>>;

/**
 * Object.entries widens the keys to string, so the cast restores the kinds. The labels are
 * functions of t, which lets them be translated when asked for and not once at load.
 */
export const comingPanels = Object.entries(looks).map(([kind, { title, icon }]) =>
  definePanel(kind as keyof typeof looks, {
    component: ComingPanel,
    isComing: true,
    presentation: { label: (t) => t(title), subtitle: (t) => t(title), tooltip: (t) => t(title), icon },
  }),
);

const styles = StyleSheet.create(({ spacing }) => ({
  panel: { flex: 1, alignItems: "center", justifyContent: "center", padding: spacing[4] },
}));
