/*
 * Draws the button and menu through which the list of workspaces is grouped, filtered and styled.
 * State comes from the sidebar view, the sidebar model, the label projection and the app settings,
 * and is boiled down to a few flags that decide which filters are offered and whether the button
 * is marked. The root menu holds rows that lead to pages, and a row and its page are tied by a
 * shared id. The pages write their choices to the stores themselves, so this component only reads
 * and draws anew.
 */
import { useTranslation } from "react-i18next";
import { useHosts } from "@/host-runtime/use-hosts";
import { useWorkspaceLabelProjection } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { hasActiveSidebarLabelFilter } from "@/replica/sidebar-view/sidebar-view-state";
import { useSidebarView } from "@/replica/sidebar-view/use-sidebar-view";
import { SlidersHorizontal } from "@/ui/icons";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuSeparator,
  DropdownMenuSubTrigger,
} from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { useAppSettings } from "@/ui/settings/use-app-settings";
import { useLabelManagerStore } from "../labels/label-manager-store";
import { useSidebarModel } from "../model/sidebar-model-provider";
import { HostFilterPage, LabelFilterPage, ProjectFilterPage } from "./filter-pages";
import { ChecksPage, GroupingPage, ShowPage, TitleSourcePage } from "./look-pages";

/** How the list of workspaces is grouped and filtered, and what its rows show. */
export function SidebarDisplayPreferencesMenu() {
  // Filters are offered only where there is something to choose between, so the hooks run first
  // and the flags follow from them. The same flags steer the pages, the rows and the mark on the
  // button, and these have to agree.
  const { t } = useTranslation();
  const { settings } = useAppSettings();
  // Takes the whole view, since grouping, host filters and label filter are all needed here.
  const { groupMode, hostFilters, labelFilter } = useSidebarView((view) => view);
  const { allProjects, resolvedProjectFilters } = useSidebarModel();
  const { labels } = useWorkspaceLabelProjection();
  // One host leaves nothing to choose between. With one host and one stored host filter this is
  // false, so neither page nor row appears and that filter does not mark the button. With two
  // hosts all three do.
  const hasHosts = useHosts().length > 1;
  const hasProjects = allProjects.length > 1;
  // A filter whose labels are gone would else stay for ever.
  const hasLabelFilter = hasActiveSidebarLabelFilter(labelFilter);
  // A filter of which there is no row hides nothing, and nobody could clear it.
  const hasFilter =
    hasLabelFilter || (hasHosts && hostFilters.length > 0) || (hasProjects && resolvedProjectFilters.length > 0);
  // With no labels left but a filter still active this stays true, so the page where the filter
  // can be changed remains within reach.
  const hasLabels = labels.length > 0 || hasLabelFilter;

  // Shared by rows and pages, so that a row and the page it leads to bear the same words. The row
  // for checks is drawn by ShowPage, which uses the same translation key.
  const titles = {
    grouping: t("sidebar.display.grouping.label"),
    titleSource: t("sidebar.display.titleSource.label"),
    show: t("sidebar.display.show.label"),
    checks: t("sidebar.display.show.checks"),
    hostFilter: t("sidebar.display.hostFilter.label"),
    projectFilter: t("sidebar.display.projectFilter.label"),
    labelFilter: t("workspaceLabels.title"),
  };
  // The optional pages hang on the same flags as their rows below; changing a condition or an id
  // in one place only would leave a row without its page. "checks" has no row in the root menu:
  // its id is handed to ShowPage, which draws the row that leads there, so it lies one level
  // deeper.
  const pages = [
    { id: "grouping", title: titles.grouping, content: <GroupingPage /> },
    { id: "titleSource", title: titles.titleSource, content: <TitleSourcePage /> },
    { id: "show", title: titles.show, content: <ShowPage checksPageId="checks" /> },
    { id: "checks", title: titles.checks, content: <ChecksPage /> },
    ...(hasHosts ? [{ id: "hostFilter", title: titles.hostFilter, content: <HostFilterPage /> }] : []),
    ...(hasProjects ? [{ id: "projectFilter", title: titles.projectFilter, content: <ProjectFilterPage /> }] : []),
    ...(hasLabels
      ? [
          {
            id: "labelFilter",
            title: titles.labelFilter,
            content: <LabelFilterPage onManage={() => useLabelManagerStore.getState().open(true)} />,
          },
        ]
      : []),
  ];
  // Label and mark both follow hasFilter, so an active filter is told in words too and not by the
  // mark alone. Hosts and projects share one separator: two hosts and one project give the
  // separator and the host row only.
  return (
    <DropdownMenu compactMode="sheet">
      <IconMenuTrigger
        icon={SlidersHorizontal}
        label={t(hasFilter ? "sidebar.display.triggerWithFilter" : "sidebar.display.trigger")}
        isMarked={hasFilter}
        testID="sidebar-display-preferences-menu"
      />
      <DropdownMenuContent
        align="end"
        width={232}
        sheetTitle={t("sidebar.display.heading")}
        pages={pages}
        testID="sidebar-display-preferences-content"
      >
        <DropdownMenuSubTrigger
          id="grouping"
          value={t(`sidebar.display.grouping.${groupMode}`)}
          testID="sidebar-display-grouping"
        >
          {titles.grouping}
        </DropdownMenuSubTrigger>
        <DropdownMenuSubTrigger
          id="titleSource"
          value={t(`sidebar.display.titleSource.${settings.workspaceTitleSource}`)}
          testID="sidebar-display-title-source"
        >
          {titles.titleSource}
        </DropdownMenuSubTrigger>
        <DropdownMenuSubTrigger id="show" testID="sidebar-display-show">
          {titles.show}
        </DropdownMenuSubTrigger>
        {(hasHosts || hasProjects) && <DropdownMenuSeparator />}
        {hasHosts && (
          <DropdownMenuSubTrigger
            id="hostFilter"
            indicator={hostFilters.length > 0}
            testID="sidebar-display-host-filter"
          >
            {titles.hostFilter}
          </DropdownMenuSubTrigger>
        )}
        {hasProjects && (
          <DropdownMenuSubTrigger
            id="projectFilter"
            indicator={resolvedProjectFilters.length > 0}
            testID="sidebar-display-project-filter"
          >
            {titles.projectFilter}
          </DropdownMenuSubTrigger>
        )}
        {hasLabels && <DropdownMenuSeparator />}
        {hasLabels && (
          <DropdownMenuSubTrigger id="labelFilter" indicator={hasLabelFilter} testID="sidebar-display-label-filter">
            {titles.labelFilter}
          </DropdownMenuSubTrigger>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
