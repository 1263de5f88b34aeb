/*
 * Draws one line with the label of the selected address and a button that copies its URL. With
 * more than one target the label becomes the trigger of a menu, and choosing there writes the kind
 * of the target to the shared route preferences. The row keeps no selection of its own: another
 * choice shows once the parent passes another selected target.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { copyText } from "@/device/clipboard";
import { ChevronDown, Copy } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "@/ui/menu/dropdown-menu";
import { useToast } from "@/ui/overlays/toast";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { ScriptRowActionButton } from "./script-row-action-button";
import type { ServiceLinkTarget } from "./script-links";
import { getWorkspaceServiceRoutePreferencesStore } from "./service-route-preferences-store";

interface Props {
  /**
   * The choice is stored under this id alone, without the script name, so choosing for one script
   * sets the preference for the whole host.
   */
  serverId: string;
  scriptName: string;
  selected: ServiceLinkTarget;
  /**
   * Told apart by kind, which is also the React key of the menu items, so no two may have the same
   * one.
   */
  targets: readonly ServiceLinkTarget[];
  closeMenu: () => void;
}

/** The address of a running service, and the choice of another where there are several. */
export function ServiceLinkRow({ serverId, scriptName, selected, targets, closeMenu }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const testID = `workspace-scripts-route-${scriptName}`;
  // Used by both branches below, inside the trigger or alone.
  const label = (
    <Text numberOfLines={1} style={styles.label}>
      {selected.label}
    </Text>
  );
  return (
    <View style={styles.row}>
      {targets.length > 1 ? (
        <DropdownMenu compactMode="sheet">
          <DropdownMenuTrigger
            testID={testID}
            accessibilityLabel={t("workspace.scripts.accessibility.chooseUrl", { scriptName })}
            hitSlop={6}
            style={styles.choice}
          >
            <ThemedIcon icon={ChevronDown} size={14} color={foregroundMuted} />
            {label}
          </DropdownMenuTrigger>
          <DropdownMenuContent
            align="end"
            minWidth={220}
            maxWidth={280}
            sheetTitle={t("workspace.scripts.actions.chooseUrl")}
          >
            {targets.map((target) => (
              <DropdownMenuItem
                key={target.kind}
                testID={`${testID}-${target.kind}`}
                description={target.label}
                selected={target.kind === selected.kind}
                onSelect={() =>
                  getWorkspaceServiceRoutePreferencesStore().getState().setPreferredRoute(serverId, target.kind)
                }
              >
                {t(`workspace.scripts.routes.${target.kind}`)}
              </DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </DropdownMenu>
      ) : (
        <View style={[styles.choice, styles.single]}>{label}</View>
      )}
      <ScriptRowActionButton
        testID={`workspace-scripts-copy-${scriptName}`}
        icon={Copy}
        tooltip={t("workspace.scripts.actions.copyUrl")}
        label={t("workspace.scripts.accessibility.copyUrl", { scriptName })}
        onPress={() => {
          // Does not wait for the copy: the toast tells afterwards how it went.
          closeMenu();
          // The second handler takes a rejected copy, which would otherwise end as an unhandled
          // rejection.
          void copyText(selected.url).then(
            () => toast.copied(selected.label),
            () => toast.error(t("workspace.tabs.toasts.copyFailed")),
          );
        }}
      />
    </View>
  );
}

/**
 * The left padding of a single label is the chevron's 14 plus the gap after it, so labels with and
 * without a menu begin at the same place.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { flexDirection: "row", alignItems: "center", gap: spacing[1] },
  choice: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: spacing[2] },
  single: { paddingLeft: 14 + spacing[2] },
  label: { flexShrink: 1, minWidth: 0, color: colors.foregroundMuted, ...text.caption },
}));
