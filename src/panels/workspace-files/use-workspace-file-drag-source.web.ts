import { useEffect, useRef, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { serializeWorkspaceFileDragPayload, WORKSPACE_FILE_DRAG_MIME } from "@/session/workspace-file-drag";
import { createWorkspaceFileAttachment } from "@/session/workspace-file-attachment";
import { domElement } from "@/ui/dom-element";

export interface WorkspaceFileDragOptions {
  enabled: boolean;
  /** For the time being, such as for a file that is deleted. */
  disabled: boolean;
  serverId?: string | undefined;
  workspaceId: string | null;
  path: string;
}

/** The view that gets the reference can be dragged into a message of the same workspace, which then carries the file. */
export function useWorkspaceFileDragSource({
  enabled,
  disabled,
  serverId,
  workspaceId,
  path,
}: WorkspaceFileDragOptions): RefObject<HostInstance | null> | undefined {
  const view = useRef<HostInstance>(null);
  useEffect(() => {
    const element = domElement(view.current);
    if (!element || !enabled || disabled || !serverId || !workspaceId) return;
    const start = ({ dataTransfer }: DragEvent) => {
      if (!dataTransfer) return;
      const attachment = createWorkspaceFileAttachment({ path });
      const payload = serializeWorkspaceFileDragPayload({ version: 1, serverId, workspaceId, attachment });
      dataTransfer.setData(WORKSPACE_FILE_DRAG_MIME, payload);
      dataTransfer.effectAllowed = "copy";
    };
    element.draggable = true;
    element.addEventListener("dragstart", start);
    return () => {
      element.draggable = false;
      element.removeEventListener("dragstart", start);
    };
  }, [enabled, disabled, serverId, workspaceId, path]);
  return view;
}
