/*
 * Draws a provider as a row with three separate targets: the area that opens its details, the
 * switch and, where it can be removed, a menu. The row keeps no state of its own, so the switch
 * shows what the parent passes as enabled. Status, switch and model count go through
 * getProviderStatus, whose result StatusIndicator draws. Presses go back to the parent with the
 * provider's id.
 */
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { useProviderIcon } from "@/providers/icons/use-provider-icon";
import { Switch } from "@/ui/controls/switch";
import { ChevronRight, Ellipsis, Trash2 } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { getProviderStatus } from "./provider-status";
import { StatusIndicator } from "./status-indicator";

/**
 * The memo compares these one by one by identity. The callbacks take the id as an argument so that
 * the same function can serve every row; a function made anew at each render of the parent would
 * draw all rows again.
 */
interface Props {
  serverId: string;
  id: string;
  label: string;
  status: ProviderSnapshotEntry["status"];
  enabled: boolean;
  /** Of those that can be chosen. */
  modelCount: number;
  /**
   * Read only while the provider is enabled and its status is "error"; at other times its content
   * makes no difference to what is shown.
   */
  error: string;
  canRemove: boolean;
  /**
   * This and isRemoving both lock the switch, but only isRemoving reaches the menu.
   */
  isToggling: boolean;
  isRemoving: boolean;
  onPress: (id: string) => void;
  /**
   * Gets the value that is wanted, not the one that is shown now.
   */
  onToggleEnabled: (id: string, enabled: boolean) => void;
  onRemove: (id: string, label: string) => void;
}

/**
 * One provider of a host. Its properties are plain values, since a host sends all of its providers anew when one has
 * changed: only that one is drawn again.
 */
export const ProviderRow = memo(function ProviderRow(props: Props) {
  const { serverId, id, label, status, enabled, modelCount, error, canRemove, isToggling, isRemoving } = props;
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const icon = useProviderIcon(id, serverId);
  // A provider that is switched off shows no reason, just as getProviderStatus then calls it
  // disabled whatever its status. An error of nothing but blanks is trimmed to "" and so takes up
  // no line. On a compact screen the reason is left out below.
  const reason = enabled && status === "error" ? error.trim() : "";
  return (
    <View testID={`provider-row-${id}`} style={[settingsStyles.row, styles.row]}>
      {/* It lies below the rest of the row, since a button can't hold a switch. */}
      <Pressable
        role="button"
        aria-label={t("settings.providers.providerDetails", { name: label })}
        onPress={() => props.onPress(id)}
        style={({ pressed }) => [styles.button, pressed && styles.pressed]}
      />
      <View style={styles.main}>
        <ThemedIcon icon={ChevronRight} size={ICON_SIZE.sm} color={foregroundMuted} />
        <ThemedIcon icon={icon} size={ICON_SIZE.md} color={foreground} />
        <View style={styles.texts}>
          <View style={styles.title}>
            <Text numberOfLines={1} style={[settingsStyles.rowTitle, styles.name]}>
              {label}
            </Text>
            {!isCompact && <Text style={styles.separator}>·</Text>}
            <StatusIndicator status={getProviderStatus(status, enabled, modelCount, t)} compact={isCompact} />
          </View>
          {!isCompact && reason !== "" && (
            <Text numberOfLines={3} style={settingsStyles.rowError}>
              {reason}
            </Text>
          )}
        </View>
      </View>
      <Switch
        value={enabled}
        disabled={isToggling || isRemoving}
        accessibilityLabel={t("settings.providers.enableProvider", { name: label })}
        onValueChange={(next) => props.onToggleEnabled(id, next)}
      />
      <View style={styles.menu}>
        {canRemove && (
          <ProviderActionsMenu label={label} isRemoving={isRemoving} onRemove={() => props.onRemove(id, label)} />
        )}
      </View>
    </View>
  );
});

/**
 * The row has already bound the id and label into onRemove, so the menu calls it without
 * arguments.
 */
interface MenuProps {
  label: string;
  isRemoving: boolean;
  onRemove: () => void;
}

/**
 * One title names both the trigger and the sheet that the menu becomes on a compact screen. During
 * a removal the trigger stays as it is, and the item inside shows the progress. Choosing the item
 * calls onRemove at once; a question beforehand would be up to whoever passes that function.
 */
function ProviderActionsMenu({ label, isRemoving, onRemove }: MenuProps) {
  const { t } = useTranslation();
  const title = t("settings.providers.actions.menu", { name: label });
  return (
    <DropdownMenu compactMode="sheet">
      <IconMenuTrigger icon={Ellipsis} label={title} size="small" />
      <DropdownMenuContent align="end" width={220} sheetTitle={title}>
        <DropdownMenuItem
          destructive
          leading={<ThemedIcon icon={Trash2} size={16} color={({ statusDanger }) => statusDanger} />}
          loading={isRemoving}
          pendingLabel={t("settings.providers.actions.removing")}
          onSelect={onRemove}
        >
          {t("settings.providers.actions.remove")}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * The main part is drawn after the absolutely placed button and thus above it. Its pointerEvents
 * "none" lets presses fall through to the button; without it, pressing the name or icon would do
 * nothing. The switch and the menu also lie above the button, but keep their own presses. The
 * minWidth of 0 lets a long name shrink instead of pushing the switch out of the row.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { gap: spacing[2], minHeight: 56 },
  button: {
    position: "absolute",
    inset: 0,
    // The card would cut off a ring around the row.
    _web: { outlineOffset: -2, _hover: { backgroundColor: colors.surface2 } },
  },
  pressed: { backgroundColor: colors.surface2 },
  main: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: spacing[3], pointerEvents: "none" },
  texts: { flex: 1, minWidth: 0 },
  title: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  name: { flexShrink: 1, minWidth: 0 },
  separator: { color: colors.foregroundMuted, ...text.caption },
  // Also without a menu, so that the switches of all rows stand in line.
  menu: { width: 32, height: 32, alignItems: "center", justifyContent: "center" },
}));
