/*
 * Draws a button that reads the permissions anew, disabled while a read or a permission request is
 * under way.
 */
import { useTranslation } from "react-i18next";
import { Button } from "@/ui/controls/button";
import { RotateCw } from "@/ui/icons";
import type { useDesktopPermissions } from "./use-desktop-permissions";

interface Props {
  /**
   * Handed in by the parent, because requestingPermission is local to each hook call: a second
   * call here would not see the row's request.
   */
  permissions: ReturnType<typeof useDesktopPermissions>;
  accessibilityLabel: string;
}

export function RefreshPermissionsButton({ permissions, accessibilityLabel }: Props) {
  const { t } = useTranslation();
  const { isRefreshing, requestingPermission, refreshPermissions } = permissions;
  return (
    <Button
      size="sm"
      variant="ghost"
      leftIcon={RotateCw}
      accessibilityLabel={accessibilityLabel}
      disabled={isRefreshing || requestingPermission !== null}
      onPress={refreshPermissions}
    >
      {t(isRefreshing ? "settings.permissions.refreshing" : "settings.permissions.refresh")}
    </Button>
  );
}
