/*
 * Draws one settings page from its view: header, title, and the content for the view's kind. While
 * focused, the page reports its view to the frame, which lets the sidebar mark the right row.
 * Pages that need a host go through a lookup first or receive its id, and leave through the frame
 * or returnFromSettings.
 */
import { useIsFocused } from "expo-router";
import { createElement, useLayoutEffect } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { BackHeader } from "@/chrome/header/back-header";
import { ScreenHeader } from "@/chrome/header/screen-header";
import { useHostProfile } from "@/host-runtime/use-hosts";
import type { HostSectionSlug, SettingsView } from "@/navigation/settings-routes";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import { returnFromSettings } from "@/replica/opening-workspaces/return-from-settings";
import { HostNotFound } from "@/screens/host-settings/host-not-found";
import { hostPages } from "@/screens/host-settings/host-pages";
import { latePage } from "@/ui/late-page";
import { ScrollView } from "@/ui/scroll-view";
import { SettingsPageTitleContext } from "@/ui/settings-rows/settings-page-title";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { appSections, isSectionAvailable } from "../app-sections";
import { hostSections } from "../host-sections";
import { useSettingsFrame } from "./settings-frame-context";
import { SettingsGroups } from "./settings-groups";

/** One page of the settings, below its title and the way back. */
export function SettingsPage({ view }: { view: SettingsView }) {
  // Page is a separate component so that none of its hooks run while the settings are behind. It
  // is unmounted then, and reports its view afresh when it comes back.
  return useSettingsFrame().isInFront && <Page view={view} />;
}

function Page({ view }: { view: SettingsView }) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // Undefined at the root and for an unknown host section; a wide window then draws no heading.
  const title = useTitle(view);
  const { show } = useSettingsFrame();
  const isFocused = useIsFocused();
  // Before the paint, so that the sidebar never points to the page from before.
  useLayoutEffect(() => {
    // In a narrow window earlier pages may remain mounted beneath this one, so only the focused
    // page reports. Going back to one changes its focus and reports it again.
    if (isFocused) show(view);
  }, [isFocused, show, view]);
  return (
    <View style={styles.screen}>
      {isCompact ? (
        <BackHeader
          title={view.kind === "root" ? t("settings.title") : title}
          onBack={() => returnFromSettings(view)}
        />
      ) : (
        <ScreenHeader borderless />
      )}
      <ScrollView contentContainerStyle={styles.column}>
        {!isCompact && title && (
          <Text role="heading" aria-level={1} style={styles.title}>
            {title}
          </Text>
        )}
        <SettingsPageTitleContext value={title}>
          <Content view={view} />
        </SettingsPageTitleContext>
      </ScrollView>
    </View>
  );
}

/**
 * Made once at module level: a component type created during a render would be new each time and
 * remount the page. The dynamic import keeps the screen out of this module's static imports.
 */
const PluginSettings = latePage(
  async () => (await import("@/screens/host-settings/plugins/plugin-settings-content")).PluginSettingsContent,
);
const ProjectSettings = latePage(
  async () => (await import("@/screens/projects/settings/project-settings-screen")).ProjectSettingsScreen,
);

function useTitle(view: SettingsView): string | undefined {
  const { t } = useTranslation();
  const plugins = useInstalledPlugins();
  switch (view.kind) {
    case "root":
      return undefined;
    case "section":
      return t(`settings.sections.${view.section}`);
    case "host": {
      const section = hostSections.find(({ id }) => id === view.section);
      return section && t(section.labelKey);
    }
    case "project":
      return t("settings.projects");
    case "plugin": {
      const { serverId, pluginId, screenId } = view;
      const plugin = plugins.find((each) => each.serverId === serverId && each.id === pluginId);
      const screen = plugin?.settingsScreens.find(({ id }) => id === screenId);
      // The plugin's id always leads. For an id "notes" with a screen titled "Sync" this gives
      // "notes · Sync"; if the plugin or screen isn't found, the general settings title takes the
      // second place.
      return `${pluginId} · ${screen?.title ?? t("settings.title")}`;
    }
  }
}

function Content({ view }: { view: SettingsView }) {
  const isCompact = useIsCompactFormFactor();
  switch (view.kind) {
    case "root":
      return <SettingsGroups />;
    case "section": {
      const section = appSections.find(({ id }) => id === view.section);
      // A route can name a section that isn't available here, which the sidebar wouldn't list; its
      // content stays empty.
      return section && isSectionAvailable(section) ? createElement(section.Page) : null;
    }
    case "host":
      return <HostContent {...view} />;
    case "plugin":
      return <PluginSettings {...view} />;
    case "project":
      // The key joins host and project, so another project, or the same project id on another
      // host, starts with fresh state.
      return (
        <ProjectSettings
          key={`${view.serverId}:${view.projectId}`}
          serverId={view.serverId}
          projectId={view.projectId}
          showBackToProjects={!isCompact}
          onBackToProjects={() => returnFromSettings(view)}
        />
      );
  }
}

/**
 * Picks the page by section and binds the host's id into the removal callback, so the frame can
 * tell whether that host is still in front.
 */
function HostContent({ serverId, section }: { serverId: string; section: HostSectionSlug }) {
  const { leaveHost } = useSettingsFrame();
  const host = useHostProfile(serverId);
  // Covers links to an unknown host, and a host removed while its page is open.
  if (!host) return <HostNotFound />;
  // What a page holds of one host is nothing to another.
  return createElement(hostPages[section], { key: serverId, serverId, onHostRemoved: () => leaveHost(serverId) });
}

const styles = StyleSheet.create(({ colors, spacing, text }, { insets }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  column: {
    width: "100%",
    maxWidth: 720,
    alignSelf: "center",
    padding: spacing[4],
    paddingBottom: insets.bottom + spacing[6],
  },
  title: { marginBottom: spacing[6], color: colors.foreground, ...text.title },
}));
