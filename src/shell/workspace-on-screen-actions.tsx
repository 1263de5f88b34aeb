import { useEffect, useRef, useState } from "react";
import { toggleWorkspacePin } from "@/host-runtime/workspaces/toggle-workspace-pin";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { useHostFeature } from "@/session/host-features";
import { buildWorkspaceTabPersistenceKey } from "@/session/workspace-identity";
import { WorkspaceRenameModal } from "@/sidebar/menus/workspace-rename-modal";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";

/** Null as long as the host has not told of the workspace. */
function useWorkspaceOnScreen() {
  const { serverId = "", workspaceId } = useActiveWorkspaceSelection() ?? {};
  const fields = useWorkspaceFields(serverId, workspaceId, ({ id, name, title, pinnedAt }) => ({
    workspaceId: id,
    name,
    title,
    pinnedAt,
  }));
  return fields && { serverId, ...fields };
}

function WorkspacePinShortcutHandler(): null {
  const workspace = useWorkspaceOnScreen();
  const canPin = useHostFeature(workspace?.serverId, "workspacePinning");
  useKeyboardActionHandler({
    handlerId: "workspace-pin-global",
    actions: ["workspace.pin"],
    priority: 0,
    enabled: workspace !== null && canPin,
    handle() {
      if (!workspace) return false;
      void toggleWorkspacePin(workspace);
      return true;
    },
  });
  return null;
}

function WorkspaceRenameHost() {
  const workspace = useWorkspaceOnScreen();
  const key = workspace && buildWorkspaceTabPersistenceKey(workspace);
  const [renamedKey, setRenamedKey] = useState<string | null>(null);
  const frame = useRef(0);
  useEffect(() => () => cancelAnimationFrame(frame.current), []);
  // The name was meant for the workspace before, so the dialog closes when another one comes on screen.
  if (renamedKey !== null && renamedKey !== key) setRenamedKey(null);
  useKeyboardActionHandler({
    handlerId: "workspace-rename-global",
    actions: ["workspace.rename"],
    priority: 0,
    enabled: workspace !== null,
    handle() {
      // The command center gives the focus back first.
      cancelAnimationFrame(frame.current);
      frame.current = requestAnimationFrame(() => setRenamedKey(key));
      return true;
    },
  });
  return (
    workspace && (
      <WorkspaceRenameModal
        visible={renamedKey !== null && renamedKey === key}
        workspace={workspace}
        testID="workspace-rename-modal-global"
        onClose={() => setRenamedKey(null)}
      />
    )
  );
}

/** Pins and renames the workspace on screen, from wherever the person asks for it. */
export function WorkspaceOnScreenActions() {
  return (
    <>
      <WorkspacePinShortcutHandler />
      <WorkspaceRenameHost />
    </>
  );
}
