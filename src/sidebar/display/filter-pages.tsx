/*
 * Provides the menu pages that narrow the sidebar by host, by project and by label. Each page
 * reads its choices from the data of the app and writes a click to the shared sidebar view, from
 * which the marks are then drawn again. Nothing is kept in the pages themselves, so they can be
 * closed and opened without losing a choice.
 */
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { HostStatusDotSlot } from "@/chrome/host-status-dot";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { useHosts } from "@/host-runtime/use-hosts";
import { workspaceLabelKey } from "@/protocol/workspace-labels";
import { useWorkspaceLabelProjection } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { hasActiveSidebarLabelFilter, SIDEBAR_UNLABELLED_LABEL_KEY } from "@/replica/sidebar-view/sidebar-view-state";
import { useSidebarView } from "@/replica/sidebar-view/use-sidebar-view";
import { Circle } from "@/ui/icons";
import { DropdownMenuItem, DropdownMenuSeparator } from "@/ui/menu/dropdown-menu";
import { ICON_SIZE } from "@/ui/theme/scales";
import { WorkspaceLabelDot } from "@/ui/workspace-labels/workspace-label-dot";
import { resolveSidebarProjectIconTargets } from "../model/project-places";
import { useSidebarModel } from "../model/sidebar-model-provider";
import { ProjectIconView } from "../project-icons/project-icon-view";
import { useProjectIcons } from "../project-icons/use-project-icons";
import { menuGlyph } from "./menu-glyph";

// The menu stays open, since one may want to choose several.

export function HostFilterPage() {
  const { t } = useTranslation();
  const hosts = useHosts();
  // An empty list of filters means that every host is shown. The first entry is therefore marked
  // when the list is empty, and choosing it clears the list instead of adding all hosts to it.
  const { hostFilters, toggleHostFilter, clearHostFilters } = useSidebarView((view) => view);
  return (
    <>
      <DropdownMenuItem
        selected={hostFilters.length === 0}
        closeOnSelect={false}
        testID="sidebar-host-filter-all"
        onSelect={clearHostFilters}
      >
        {t("sidebar.display.hostFilter.all")}
      </DropdownMenuItem>
      {hosts.map(({ serverId }) => (
        <DropdownMenuItem
          key={serverId}
          leading={
            <View testID={`sidebar-host-filter-status-${serverId}`}>
              <HostStatusDotSlot serverId={serverId} />
            </View>
          }
          selected={hostFilters.includes(serverId)}
          closeOnSelect={false}
          testID={`sidebar-host-filter-${serverId}`}
          onSelect={() => toggleHostFilter(serverId)}
        >
          {nameHost(hosts, serverId)}
        </DropdownMenuItem>
      ))}
    </>
  );
}

/**
 * The marks come from the filters as the sidebar model has resolved them, while clicks go to the
 * sidebar view. Both sides use `viewKey` to identify a project, so two projects with the same name
 * are still filtered apart.
 */
export function ProjectFilterPage() {
  const { t } = useTranslation();
  const { allProjects, resolvedProjectFilters } = useSidebarModel();
  const { toggleProjectFilter, clearProjectFilters } = useSidebarView((view) => view);
  // The memo hands `useProjectIcons` the same targets until the projects change, instead of a new
  // result on each render. A project without an icon gets undefined here, and its name is passed
  // along with it.
  const icons = useProjectIcons(useMemo(() => resolveSidebarProjectIconTargets(allProjects), [allProjects]));
  return (
    <>
      <DropdownMenuItem
        selected={resolvedProjectFilters.length === 0}
        closeOnSelect={false}
        testID="sidebar-project-filter-all"
        onSelect={clearProjectFilters}
      >
        {t("sidebar.display.projectFilter.all")}
      </DropdownMenuItem>
      {allProjects.map(({ viewKey, projectName }) => (
        <DropdownMenuItem
          key={viewKey}
          leading={
            <ProjectIconView
              iconDataUri={icons.get(viewKey)}
              projectName={projectName}
              projectViewKey={viewKey}
              size={ICON_SIZE.sm}
            />
          }
          selected={resolvedProjectFilters.includes(viewKey)}
          closeOnSelect={false}
          testID={`sidebar-project-filter-${viewKey}`}
          onSelect={() => toggleProjectFilter(viewKey)}
        >
          {projectName}
        </DropdownMenuItem>
      ))}
    </>
  );
}

/**
 * Unlike the other pages, this one has no entry for "all": an entry that clears the filter appears
 * once one is active. Managing labels is the one item that does not ask the menu to stay open,
 * since it leads away from the filter.
 */
export function LabelFilterPage({ onManage }: { onManage: () => void }) {
  const { t } = useTranslation();
  // Labels are compared by the key that `workspaceLabelKey` makes of the name, not by the name
  // itself. Marking an entry by its bare name would miss a label whose key differs from it.
  const { labels } = useWorkspaceLabelProjection();
  // Workspaces without labels have a reserved key in the same list, so that entry can be marked
  // together with ordinary labels.
  const { labelFilter, toggleLabelFilter, clearLabelFilter } = useSidebarView((view) => view);
  return (
    <>
      {labels.map(({ name, color }) => (
        <DropdownMenuItem
          key={workspaceLabelKey(name)}
          leading={<WorkspaceLabelDot color={color} />}
          selected={labelFilter.labels.includes(workspaceLabelKey(name))}
          closeOnSelect={false}
          testID={`sidebar-label-filter-option-${name}`}
          onSelect={() => toggleLabelFilter(name)}
        >
          {name}
        </DropdownMenuItem>
      ))}
      <DropdownMenuItem
        leading={menuGlyph(Circle)}
        selected={labelFilter.labels.includes(SIDEBAR_UNLABELLED_LABEL_KEY)}
        closeOnSelect={false}
        testID="sidebar-label-filter-option-unlabelled"
        onSelect={() => toggleLabelFilter("")}
      >
        {t("workspaceLabels.unlabelled")}
      </DropdownMenuItem>
      {hasActiveSidebarLabelFilter(labelFilter) && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem closeOnSelect={false} testID="sidebar-label-filter-clear" onSelect={clearLabelFilter}>
            {t("workspaceLabels.filter.clear")}
          </DropdownMenuItem>
        </>
      )}
      <DropdownMenuSeparator />
      <DropdownMenuItem testID="sidebar-label-manage" onSelect={onManage}>
        {t("workspaceLabels.manage.open")}
      </DropdownMenuItem>
    </>
  );
}
