import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { useOpening } from "@/ui/sheets/use-opening";
import { WorkspaceRenameModal } from "./workspace-rename-modal";
import { useWorkspaceRenameStore } from "./workspace-rename-store";

/** Mounted once, outside of the sidebar: a phone that is turned takes its drawer away, and what was typed must stay. */
export function SidebarRenameHost() {
  const { request, close } = useWorkspaceRenameStore();
  const { shown, visible } = useOpening(request);
  const names = useWorkspaceFields(shown?.serverId, shown?.workspaceId, ({ name, title }) => ({ name, title }));
  return (
    shown && (
      <WorkspaceRenameModal
        visible={visible}
        workspace={{ ...shown, ...names }}
        testID={`sidebar-workspace-rename-modal-${shown.workspaceKey}`}
        onClose={close}
      />
    )
  );
}
