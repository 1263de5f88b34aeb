/*
 * Draws the actions for one workspace as menu items. Which of them appear depends on the entry,
 * its read state, the features of its host and whether that host is this machine. The work itself
 * is done by other modules; the owner of the row takes part through onRename and onSetHiding, and
 * gives the archiving state back as isArchiving. The labels item merely names a page, which the
 * surface around these items has to provide.
 */
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { useWorkspaceClipboardActions } from "@/git/actions/use-workspace-clipboard-actions";
import { useIsLocalDaemon } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { toggleWorkspacePin } from "@/host-runtime/workspaces/toggle-workspace-pin";
import {
  markWorkspaceRead,
  markWorkspaceUnread,
  useWorkspaceReadState,
} from "@/host-runtime/workspaces/workspace-read-state";
import { useHostFeature } from "@/session/host-features";
import { Archive, Circle, CircleCheck, Copy, Pencil, Pin, PinOff, Tag } from "@/ui/icons";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { MenuItem, type MenuItemProps } from "@/ui/menu/menu-item";
import { MenuSubTrigger } from "@/ui/menu/menu-sub-trigger";
import { useToast } from "@/ui/overlays/toast";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { OpenInFileManagerMenuItem } from "./open-in-file-manager-item";
import { useRowArchive, type ArchivedRow } from "./use-row-archive";
import { WORKSPACE_LABEL_PAGE_ID } from "./workspace-label-pages";

export interface WorkspaceMenuProps extends ArchivedRow {
  /**
   * Decides whether archiving leads away from the workspace's screen, and whether the archive
   * shortcut is shown.
   */
  isSelected: boolean;
  /**
   * Not enough alone: the folder item also needs the workspace's host to be the local one.
   */
  offersFolder: boolean;
  /**
   * The owner shows the dialog, since these items are gone once the menu is.
   */
  onRename: () => void;
}

/** What one does with a workspace. It is there only while its menu is open, and asks the stores only then. */
export function WorkspaceMenuItems({ offersFolder, onRename, ...row }: WorkspaceMenuProps) {
  const { entry, isSelected, isArchiving } = row;
  const { workspaceKey, serverId } = entry;
  const { t } = useTranslation();
  const toast = useToast();
  const clipboard = useWorkspaceClipboardActions();
  const { hasClearableAttention, canMarkUnread } = useWorkspaceReadState(entry);
  const canPin = useHostFeature(serverId, "workspacePinning");
  // The folder of another machine is not here, or is another one.
  const hasFolderHere = useIsLocalDaemon(serverId);
  // The row still holds all that ArchivedRow asks for, plus isSelected. The function that comes
  // back does nothing while isArchiving is true, so a second press starts no second archiving.
  const archive = useRowArchive(row);
  // Just the selected workspace names the shortcut; in the menu of another row, keys shown here
  // would suggest that they archive that row.
  const archiveKeys = useShortcutKeys(isSelected ? "archive-workspace" : null);
  // Whether there is a time is what counts here, not which one. It picks icon and text, while
  // toggleWorkspacePin gets the entry itself.
  const isPinned = Boolean(entry.pinnedAt);
  // For the item "rename" and the key "local:1:a" this gives
  // "sidebar-workspace-menu-rename-local:1:a".
  const idOf = (item: string) => `sidebar-workspace-menu-${item}-${workspaceKey}`;
  // Makes a handler for catch, so that a failed mark ends in a toast and not in an unhandled
  // rejection. An Error shows its own message; one whose message comes out empty, or a thrown
  // value that is no Error, shows the fallback.
  const tellFailure = (fallback: string) => (error: unknown) =>
    toast.error((error instanceof Error && toErrorMessage(error)) || fallback);
  return (
    <>
      <Item icon={Copy} testID={idOf("copy-path")} onSelect={() => clipboard.copyPath(entry)}>
        {t("sidebar.workspace.actions.copyPath")}
      </Item>
      {entry.projectKind === "git" && (
        <Item icon={Copy} testID={idOf("copy-branch-name")} onSelect={() => clipboard.copyBranchName(entry)}>
          {t("sidebar.workspace.actions.copyBranchName")}
        </Item>
      )}
      <Item icon={Pencil} testID={idOf("rename")} onSelect={onRename}>
        {t("sidebar.workspace.actions.rename")}
      </Item>
      {hasClearableAttention && (
        <Item
          icon={CircleCheck}
          testID={idOf("mark-as-read")}
          onSelect={() => void markWorkspaceRead(entry).catch(tellFailure("Failed to mark workspace as read"))}
        >
          Mark as read
        </Item>
      )}
      {canMarkUnread && (
        <Item
          icon={Circle}
          testID={idOf("mark-as-unread")}
          onSelect={() => void markWorkspaceUnread(entry).catch(tellFailure("Failed to mark workspace as unread"))}
        >
          Mark as unread
        </Item>
      )}
      {canPin && (
        <Item icon={isPinned ? PinOff : Pin} testID={idOf("pin")} onSelect={() => void toggleWorkspacePin(entry)}>
          {t(isPinned ? "sidebar.workspace.actions.unpin" : "sidebar.workspace.actions.pin")}
        </Item>
      )}
      <MenuSubTrigger
        id={WORKSPACE_LABEL_PAGE_ID}
        leading={<ThemedIcon icon={Tag} size={14} color={foregroundMuted} />}
        testID={idOf("labels")}
      >
        {t("workspaceLabels.title")}
      </MenuSubTrigger>
      {offersFolder && hasFolderHere && (
        <OpenInFileManagerMenuItem path={entry.workspaceDirectory} testID={idOf("open-folder")} />
      )}
      <Item
        icon={Archive}
        testID={idOf("archive")}
        status={isArchiving ? "pending" : "idle"}
        pendingLabel={t("sidebar.workspace.actions.archiving")}
        trailing={archiveKeys && <Shortcut chord={archiveKeys} />}
        onSelect={archive}
      >
        {t("sidebar.workspace.actions.archive")}
      </Item>
    </>
  );
}

/**
 * Gives the items one look, with a muted icon of size 14 in front. As leading comes after the
 * spread, it replaces one that a caller passes.
 */
function Item({ icon, ...item }: MenuItemProps & { icon: ComponentType<{ size: number; color: string }> }) {
  return <MenuItem {...item} leading={<ThemedIcon icon={icon} size={14} color={foregroundMuted} />} />;
}
