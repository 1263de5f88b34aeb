/*
 * Fills the middle of the sidebar with the list of workspaces or a skeleton, and puts the notices
 * about absent hosts beneath either. It passes the sidebar model on to the list piece by piece and
 * adds the actions of the frame it stands in. Touches on the area are passed to noteAim as they
 * start and move.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useSidebarView } from "@/replica/sidebar-view/use-sidebar-view";
import { SidebarAgentListSkeleton } from "../list/sidebar-agent-list-skeleton";
import { SidebarWorkspaceList } from "../list/sidebar-workspace-list";
import { noteAim } from "../model/aim";
import { useSidebarModel } from "../model/sidebar-model-provider";
import { HostAbsences } from "./host-absences";
import { useSessionImport } from "./session-import";
import type { SidebarActions } from "./sidebar-actions";
import { WorkspacesSectionHeader } from "./workspaces-section-header";

/**
 * Created once outside the component, so the list gets the very same element at each drawing and
 * React need not draw the header again because of its parent.
 */
const header = <WorkspacesSectionHeader />;

/** The list of workspaces, or what stands in its place while it is on its way. */
export function SidebarListArea({ actions }: { actions: SidebarActions }) {
  const model = useSidebarModel();
  // An active host filter rules out the skeleton: the list is then shown even during the initial
  // load.
  const hasHostFilter = useSidebarView(({ hostFilters }) => hostFilters.length > 0);
  // Without an importer the list gets undefined in place of the action, and so can tell that there
  // is nothing to offer.
  const canImport = useSessionImport() !== null;
  return (
    <View style={styles.area} onTouchStart={noteAim} onTouchMove={noteAim}>
      {model.isInitialLoad && !hasHostFilter ? (
        <SidebarAgentListSkeleton />
      ) : (
        <SidebarWorkspaceList
          groupMode={model.groupMode}
          projects={model.projects}
          isIncomplete={model.isIncomplete}
          hasProjectsBeforeFilter={model.allProjects.length > 0}
          hasActiveProjectFilter={model.resolvedProjectFilters.length > 0}
          pinnedGroups={model.pinnedGroups}
          workspaceGroups={model.workspaceGroups}
          projectIconTargets={model.projectIconTargets}
          collapsedProjectKeys={model.collapsedProjectKeys}
          shortcutIndexByWorkspaceKey={model.shortcutModel.shortcutIndexByWorkspaceKey}
          onWorkspacePress={actions.onBeforeNavigate}
          onAddProject={actions.addProject}
          onImportSession={canImport ? actions.importSession : undefined}
          listHeaderComponent={header}
        />
      )}
      <HostAbsences />
    </View>
  );
}

/**
 * flex gives the area the height that its neighbours leave, and minHeight 0 lets it shrink below
 * its content.
 */
const styles = StyleSheet.create({ area: { flex: 1, minHeight: 0 } });
