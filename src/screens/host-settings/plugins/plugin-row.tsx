/*
 * Draws one plugin as a settings row with a status badge, an on/off switch and a menu of further
 * actions. It merges two views of the plugin: what the host reports, and whether its code failed
 * in the app. The row holds no state of its own; the switch and the menu report the wanted action
 * through onAction, and new values come back as props.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { PluginListItem } from "@/protocol/plugin-records";
import { formatPluginInstallation } from "@/protocol/plugin-source-reference";
import { StatusBadge } from "@/ui/controls/status-badge";
import { Switch } from "@/ui/controls/switch";
import { Ellipsis, Trash2 } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { ThemedIcon } from "@/ui/themed-icon";
import { PluginSettingsMenuItems } from "./plugin-settings-menu-items";
import type { PluginRowAction } from "./use-plugin-management";

interface Props {
  plugin: PluginListItem;
  serverId: string;
  /** Why its code does not run in the app. */
  clientError: string | undefined;
  /** Something is being done with one of the plugins. */
  isPending: boolean;
  /** What is being done with this one. */
  pendingAction: PluginRowAction | undefined;
  onAction: (action: PluginRowAction, plugin: PluginListItem) => void;
  /** Absent where the host keeps no logs. */
  onOpenLogs: ((pluginId: string) => void) | undefined;
}

/**
 * Maps each status that the row can show to a badge look. The row indexes it directly, so a new
 * status needs an entry here.
 */
const variants = { running: "success", failed: "error", disabled: "muted" } as const;

export function PluginRow(props: Props) {
  const { plugin, clientError, isPending, onAction } = props;
  const { t } = useTranslation();
  const { id, description, installation, enabled, error } = plugin;
  // A failure in the app outranks the host's status. If the host says "running" but clientError is
  // set, the status becomes "failed" and the badge takes the "error" look. The test is against
  // undefined, so even an empty message counts as a failure.
  const status = clientError === undefined ? plugin.status : "failed";
  const statusText = t(`settings.plugins.status.${status}`);
  // The hint is built only if there is a description or an installation to show. For the error
  // text, clientError again goes before the host's own error, in line with the badge. The switch
  // follows the enabled value from the host, so it changes with the refreshed list and not at the
  // press.
  return (
    <SettingsRow
      testID={`plugin-row-${id}`}
      label={id}
      labelAccessory={<StatusBadge label={statusText} variant={variants[status]} />}
      hint={
        (description || installation) && (
          <View>
            {description && <Text style={settingsStyles.rowHint}>{description}</Text>}
            {installation && <Text style={styles.origin}>{formatPluginInstallation(installation)}</Text>}
          </View>
        )
      }
      error={clientError ?? error}
    >
      <View role="group" aria-label={`${id} ${statusText}`} style={styles.controls}>
        <Switch
          value={enabled}
          disabled={isPending}
          accessibilityLabel={`${id}: ${t(`settings.plugins.actions.${enabled ? "disable" : "enable"}`)}`}
          onValueChange={(next) => onAction(next ? "enable" : "disable", plugin)}
        />
        <PluginActionsMenu {...props} />
      </View>
    </SettingsRow>
  );
}

/**
 * Holds what does not fit on the row. Opening logs goes to its own callback because it changes
 * nothing on the host, whereas reload and remove go through onAction.
 */
function PluginActionsMenu({ plugin, serverId, isPending, pendingAction, onAction, onOpenLogs }: Props) {
  const { t } = useTranslation();
  const { id, enabled } = plugin;
  // Serves both as the label of the icon trigger and as the title when the menu opens as a sheet.
  const title = t("settings.plugins.actions.menu", { id });
  // Reload also needs the plugin to be enabled, while removal works on a disabled one too. Entries
  // are disabled by isPending, which covers work on any plugin, but their loading look depends on
  // pendingAction, which is set for this plugin alone.
  return (
    <DropdownMenu compactMode="sheet">
      <IconMenuTrigger icon={Ellipsis} label={title} size="small" />
      <DropdownMenuContent align="end" width={220} sheetTitle={title}>
        <PluginSettingsMenuItems serverId={serverId} pluginId={id} disabled={isPending} />
        {onOpenLogs && (
          <DropdownMenuItem disabled={isPending} onSelect={() => onOpenLogs(id)}>
            {t("settings.plugins.logs.action")}
          </DropdownMenuItem>
        )}
        <DropdownMenuItem
          disabled={isPending || !enabled}
          loading={pendingAction === "reload"}
          pendingLabel={t("settings.plugins.actions.reloading")}
          onSelect={() => onAction("reload", plugin)}
        >
          {t("settings.plugins.actions.reload")}
        </DropdownMenuItem>
        <DropdownMenuItem
          destructive
          leading={<ThemedIcon icon={Trash2} size={16} color={({ statusDanger }) => statusDanger} />}
          disabled={isPending}
          loading={pendingAction === "remove"}
          pendingLabel={t("settings.plugins.actions.removing")}
          onSelect={() => onAction("remove", plugin)}
        >
          {t("settings.plugins.actions.remove")}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  controls: { flexDirection: "row", alignItems: "center", gap: spacing[3] },
  origin: { color: colors.foregroundExtraMuted, ...text.caption },
}));
