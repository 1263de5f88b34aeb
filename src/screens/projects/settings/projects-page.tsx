/*
 * Lists the projects that one host has, with its load errors above them. The list across all hosts
 * is flattened to this host's entries, and those rows feed both the icon lookup and the cards. A
 * press leads to the settings route made from the host's and the project's ids. With neither rows
 * nor errors there is a spinner or an empty note.
 */
import { router } from "expo-router";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostErrorsBanner } from "@/chrome/host-errors-banner";
import { useProjects } from "@/host-runtime/across-hosts/use-projects";
import { buildProjectSettingsRoute } from "@/navigation/settings-routes";
import { ProjectIconView } from "@/sidebar/project-icons/project-icon-view";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { ChevronRight } from "@/ui/icons";
import { rowHighlightStyle } from "@/ui/row/row-highlight";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useHostProjectIcons, type HostProject } from "./use-host-project-icons";

/** The projects of one host; each leads to its settings. */
export function ProjectsPage({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const { projects, hostErrors, isLoading } = useProjects();
  // Turns projects with several hosts into rows for this one. With projects on hosts [a, b] and
  // [b], the server "a" gives one row and "b" gives two. The `viewKey` comes along because it
  // belongs to the project and not to the host entry, and the icons are looked up by it.
  const rows = projects.flatMap(({ viewKey, hosts }) =>
    hosts.filter((host) => host.serverId === serverId).map((host) => ({ viewKey, host })),
  );
  // Has to stand before the early return below, as React needs the same hooks in the same order on
  // each render. An empty list is passed as it is.
  const icons = useHostProjectIcons(rows);
  // Failures of other hosts say nothing about this list and are left out.
  const errors = hostErrors.filter((error) => error.serverId === serverId);
  // Nobody knows whether there are any when the host could not tell.
  if (rows.length === 0 && errors.length === 0) {
    // Loading matters only here: once there is a row or an error, it is shown without waiting for
    // the rest.
    return (
      <View style={styles.center}>
        {isLoading ? (
          <LoadingSpinner size="large" />
        ) : (
          <Text style={styles.empty}>{t("sidebar.project.empty.title")}</Text>
        )}
      </View>
    );
  }
  // At least one of the two is filled at this point. With errors alone the card is left out, so
  // that no empty frame stands below the banner.
  return (
    <View style={styles.list}>
      <HostErrorsBanner
        errors={errors}
        describe={({ serverName: hostName, message }) =>
          t("settings.projectList.hostLoadFailed", { hostName, message })
        }
      />
      {rows.length > 0 && (
        <SettingsCard>
          {rows.map((row) => (
            <ProjectRow key={row.host.projectId} {...row} iconDataUri={icons.get(row.viewKey)} />
          ))}
        </SettingsCard>
      )}
    </View>
  );
}

/**
 * The icon may be undefined, as `get` gives that for a project without an entry in the map; it is
 * handed on unchanged. The route is pushed, not replaced, so going back returns to this list.
 */
function ProjectRow({ viewKey, host, iconDataUri }: HostProject & { iconDataUri: string | null | undefined }) {
  const { t } = useTranslation();
  const { serverId, projectId, projectName } = host;
  return (
    <Pressable
      role="button"
      accessibilityLabel={t("settings.projectList.editProject", { projectName })}
      onPress={() => router.push(buildProjectSettingsRoute(serverId, projectId))}
      style={({ pressed }) => [settingsStyles.row, styles.row, rowHighlightStyle({ pressed }, { hovers: true })]}
    >
      <ProjectIconView iconDataUri={iconDataUri} projectName={projectName} projectViewKey={viewKey} size={16} />
      <Text numberOfLines={1} style={[settingsStyles.rowTitle, styles.name]}>
        {projectName}
      </Text>
      <ThemedIcon icon={ChevronRight} size={ICON_SIZE.sm} color={foregroundMuted} />
    </Pressable>
  );
}

/**
 * On the web, the negative `outlineOffset` draws the row's outline 2 pixels inside its edge
 * instead of around it.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  center: { alignItems: "center", padding: spacing[8] },
  empty: { color: colors.foregroundMuted, ...text.body },
  list: { gap: spacing[4] },
  row: { gap: spacing[3], _web: { outlineOffset: -2 } },
  name: { flex: 1 },
}));
