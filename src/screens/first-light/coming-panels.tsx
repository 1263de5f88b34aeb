import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { usePaneContext } from "@/panels/panes/pane-context";
import { definePanel, usePanelDescriptor } from "@/panels/registry/panel-registry";
import type { WorkspaceTabKind } from "@/session/workspace-tabs/workspace-tab-target";
import { Button } from "@/ui/controls/button";
import { Layers } from "@/ui/icons";
import { EmptyNotice } from "./empty-notice";

/** Holds the place of a panel that is not built yet. */
function ComingPanel() {
  const { t } = useTranslation();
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

/** The titles of the kinds whose panels come later. */
const titles = {
  new_tab: "workspace.tabs.actions.newTab",
  provider_subagent: "workspace.tabs.fallback.agent",
  setup: "workspace.tabs.fallback.setup",
  terminal: "workspace.tabs.fallback.terminal",
  browser: "workspace.tabs.fallback.browser",
  file: "panels.files.label",
  files: "panels.files.label",
  pull_request: "panels.pullRequest.label",
  commit_diff: "panels.diff.diffLabel",
  working_diff: "panels.diff.diffLabel",
  changes_tree: "panels.diff.changesLabel",
  plugin: "workspace.tabs.fallback.workspace",
} as const satisfies Record<Exclude<WorkspaceTabKind, "agent" | "draft">, string>;

export const comingPanels = (Object.keys(titles) as (keyof typeof titles)[]).map((kind) =>
  definePanel(kind, {
    component: ComingPanel,
    isComing: true,
    presentation: {
      label: (t) => t(titles[kind]),
      subtitle: (t) => t(titles[kind]),
      tooltip: (t) => t(titles[kind]),
      icon: Layers,
    },
  }),
);

const styles = StyleSheet.create(({ spacing }) => ({
  panel: { flex: 1, alignItems: "center", justifyContent: "center", padding: spacing[4] },
}));
