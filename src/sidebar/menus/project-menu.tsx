/*
 * Builds the menu of a project once and shows it in two places: at the pointer, and behind the
 * three dots of the row. Items appear only where they can work, depending on the project's hosts,
 * its path on this machine and the desktop shell. Removal is not done here: the owner passes in
 * the callback and the flag that turns the item to pending.
 */
import { router } from "expo-router";
import { useTranslation } from "react-i18next";
import { getDesktopHost } from "@/device/desktop-bridge";
import { useLocalDaemonServerId } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { buildProjectSettingsRoute } from "@/navigation/settings-routes";
import { ExternalLink, Settings, Trash2 } from "@/ui/icons";
import { DropdownMenu } from "@/ui/menu/dropdown-menu";
import { MenuItem } from "@/ui/menu/menu-item";
import { MenuSurface } from "@/ui/menu/menu-surface";
import { useToast } from "@/ui/overlays/toast";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { resolveSidebarProjectLocalPath } from "../model/project-places";
import type { SidebarProject } from "../model/sidebar-projects";
import { useRowLook } from "../rows/row-look";
import { KebabTrigger } from "./kebab-trigger";
import { OpenInFileManagerMenuItem } from "./open-in-file-manager-item";

interface Props {
  project: SidebarProject;
  isRemoving: boolean;
  onRemove: () => void;
}

function ProjectMenuItems({ project, isRemoving, onRemove }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  // The settings open for the first host in the project's list. A project without hosts gives
  // undefined here, and the item is left out.
  const [host] = project.hosts;
  // An empty string stands for no folder on this machine. Then neither a new window nor the file
  // manager is offered.
  const localPath = resolveSidebarProjectLocalPath(project, useLocalDaemonServerId());
  // Undefined wherever the desktop bridge or this function of it is absent, and that hides the
  // item.
  const openNew = getDesktopHost()?.window?.openNew;
  // Ends in the project's view key, so the same item has another id in each project's menu. Both
  // places share these ids: the item that removes is sidebar-project-menu-remove- and the key in
  // either.
  const idOf = (item: string) => `sidebar-project-menu-${item}-${project.viewKey}`;
  // Handles its own errors, because the item starts it without waiting and nobody else would catch
  // a rejection.
  async function openWindow(): Promise<void> {
    try {
      await openNew?.({ pendingOpenProjectPath: localPath });
    } catch (error) {
      console.warn("[sidebar] openNew failed", error);
      toast.error(t("sidebar.project.actions.openNewWindowFailed"));
    }
  }
  return (
    <>
      {host && (
        <MenuItem
          leading={<ThemedIcon icon={Settings} size={14} color={foregroundMuted} />}
          testID={idOf("open-settings")}
          onSelect={() => router.push(buildProjectSettingsRoute(host.serverId, host.projectId))}
        >
          {t("sidebar.project.actions.openSettings")}
        </MenuItem>
      )}
      {openNew && localPath !== "" && (
        <MenuItem
          leading={<ThemedIcon icon={ExternalLink} size={14} color={foregroundMuted} />}
          testID={idOf("open-new-window")}
          onSelect={() => void openWindow()}
        >
          {t("sidebar.project.actions.openNewWindow")}
        </MenuItem>
      )}
      <OpenInFileManagerMenuItem path={localPath} testID={idOf("open-folder")} />
      <MenuItem
        leading={<ThemedIcon icon={Trash2} size={14} color={foregroundMuted} />}
        status={isRemoving ? "pending" : "idle"}
        pendingLabel={t("sidebar.project.actions.removing")}
        testID={idOf("remove")}
        onSelect={onRemove}
      >
        {t("sidebar.project.actions.remove")}
      </MenuItem>
    </>
  );
}

/** Opens where the pointer is, within the context menu of the project's row. */
export function ProjectContextMenuContent(menu: Props) {
  // Only the surface, without a root of its own: the context menu around the row has to supply
  // that and decides when it opens.
  return (
    <MenuSurface align="start" width={220} testID={`sidebar-project-context-menu-${menu.project.viewKey}`}>
      <ProjectMenuItems {...menu} />
    </MenuSurface>
  );
}

/**
 * Whether it is open is held by the owner, which must answer each call with the new value, or the
 * menu stays as it was.
 */
interface KebabProps extends Props {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Takes out the two props that steer the menu and passes the rest on to the items. The label
 * serves twice: as the name of the button and as the title when the menu comes up as a sheet.
 */
export function ProjectKebabMenu({ open, onOpenChange, ...menu }: KebabProps) {
  const { t } = useTranslation();
  const { isTouchPlatform } = useRowLook();
  const label = t("sidebar.project.actions.menu");
  return (
    <DropdownMenu compactMode="sheet" open={open} onOpenChange={onOpenChange}>
      <KebabTrigger
        label={label}
        isForFingers={isTouchPlatform}
        testID={`sidebar-project-kebab-${menu.project.viewKey}`}
      />
      <MenuSurface align="end" width={220} sheetTitle={label}>
        <ProjectMenuItems {...menu} />
      </MenuSurface>
    </DropdownMenu>
  );
}
