import { router } from "expo-router";
import { buildNewWorkspaceRoute } from "@/navigation/app-routes";
import type { WorkspaceStructureHost } from "@/replica/workspace/workspace-structure";

interface NewWorkspace {
  projectName: string;
  /** Where it will be made. */
  target: WorkspaceStructureHost;
  onBeforeOpen: (() => void) | undefined;
}

/** Leads to the screen on which a project gets another workspace. */
export function openNewWorkspace({ projectName, target, onBeforeOpen }: NewWorkspace): void {
  const { serverId, projectId, iconWorkingDir } = target;
  onBeforeOpen?.();
  // Pressed twice, it leads there once.
  router.navigate(
    buildNewWorkspaceRoute({ serverId, sourceDirectory: iconWorkingDir.trim(), displayName: projectName, projectId }),
  );
}
