import type { ReactNode, Ref } from "react";
import { Pressable, Text, View, type HostInstance, type Role } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { LoadingSpinner } from "../controls/activity-indicator";
import { Check, CircleCheck } from "../icons";
import { Tooltip, TooltipContent, TooltipTrigger } from "../overlays/tooltip";
import { foreground, foregroundMuted, ThemedIcon } from "../themed-icon";
import { useSteadyPress } from "../use-steady-press";
import { useMenuContext } from "./menu-context";
import { menuRowGeometry } from "./menu-row";

export interface MenuItemProps {
  children: string;
  /** A second, smaller text below the label. */
  description?: string;
  onSelect?: () => void;
  closeOnSelect?: boolean;
  disabled?: boolean;
  /** A secondary action. */
  muted?: boolean;
  /** A dangerous action. */
  destructive?: boolean;
  /** For a choice: whether it is the current one. */
  selected?: boolean;
  /** Keeps room for the check before the label, rather than showing it at the end. */
  showSelectedCheck?: boolean;
  /** Keeps the row highlighted. */
  active?: boolean;
  leading?: ReactNode;
  trailing?: ReactNode;
  loading?: boolean;
  /** How the action goes: "pending" and "success" lock the row and may change its label. */
  status?: string;
  pendingLabel?: string;
  successLabel?: string;
  tooltip?: string;
  testID?: string;
  /** For the row of a sub-page: whether that is open. */
  isPageOpen?: boolean;
}

export function MenuItem({ tooltip, ...item }: MenuItemProps) {
  if (!tooltip) return <Row {...item} />;
  return (
    <Tooltip delayDuration={250}>
      <TooltipTrigger asChild>
        <Row {...item} />
      </TooltipTrigger>
      <TooltipContent side="right" offset={10}>
        {tooltip}
      </TooltipContent>
    </Tooltip>
  );
}

function Row({
  ref,
  children,
  description,
  onSelect,
  closeOnSelect = true,
  disabled = false,
  muted = false,
  destructive = false,
  selected,
  showSelectedCheck = false,
  active = false,
  leading,
  trailing,
  loading = false,
  status,
  pendingLabel,
  successLabel,
  testID,
  isPageOpen,
}: Omit<MenuItemProps, "tooltip"> & { ref?: Ref<HostInstance> }) {
  const { selectItem } = useMenuContext("MenuItem");
  const press = useSteadyPress(children, () => selectItem(onSelect, closeOnSelect));
  const progress = loading ? "pending" : status;
  const isSuccess = progress === "success";
  const isBusy = progress === "pending" || isSuccess;
  const isDisabled = disabled || isBusy;
  const isMuted = muted && !isDisabled;
  const lead = resolveLeadingContent(progress, leading);
  const tail =
    trailing ?? (selected && !showSelectedCheck && <ThemedIcon icon={Check} size={16} color={foregroundMuted} />);
  return (
    <Pressable
      {...(isPageOpen !== undefined && opensPage)}
      ref={ref}
      role={isWeb && selected !== undefined ? CHECKABLE : "menuitem"}
      aria-checked={selected}
      aria-expanded={isPageOpen}
      aria-disabled={isDisabled}
      tabIndex={-1}
      dataSet={{ menuItem: "true", menuDisabled: String(isDisabled) }}
      disabled={isDisabled}
      {...press}
      testID={testID}
      style={({ pressed }) => [
        styles.row,
        !isDisabled && styles.responsive,
        isDisabled && styles.disabled,
        isMuted && styles.muted,
        (active || (pressed && !isDisabled)) && styles.highlight,
      ]}
    >
      {showSelectedCheck && (
        <View style={styles.slot}>{selected && <ThemedIcon icon={Check} size={16} color={foreground} />}</View>
      )}
      {lead && <View style={styles.slot}>{lead}</View>}
      <View style={styles.content}>
        <Text
          // Most labels take one line. Longer ones get a second rather than being cut off.
          numberOfLines={2}
          style={[
            styles.label,
            destructive && !isSuccess && styles.destructiveLabel,
            isSuccess && styles.successLabel,
            isMuted && styles.mutedLabel,
          ]}
        >
          {resolveItemLabel(progress, { children, pendingLabel, successLabel })}
        </Text>
        {description && !isBusy && (
          <Text numberOfLines={2} style={styles.description}>
            {description}
          </Text>
        )}
      </View>
      {tail && <View style={styles.trailing}>{tail}</View>}
    </Pressable>
  );
}

/** Browsers tell the checked state of this kind of menu item alone. React Native's types do not know it. */
const CHECKABLE = "menuitemcheckbox" as string as Role;

const opensPage = { "aria-haspopup": "menu" };

function resolveLeadingContent(progress: string | undefined, leading: ReactNode): ReactNode {
  if (progress === "pending") return <PendingSpinner />;
  if (progress === "success")
    return <ThemedIcon icon={CircleCheck} size={16} color={(colors) => colors.palette.green[500]} />;
  return leading;
}

function resolveItemLabel(
  progress: string | undefined,
  { children, pendingLabel, successLabel }: Pick<MenuItemProps, "children" | "pendingLabel" | "successLabel">,
): string {
  if (progress === "pending" && pendingLabel) return pendingLabel;
  if (progress === "success" && successLabel) return successLabel;
  return children;
}

function PendingSpinner() {
  return <LoadingSpinner size={16} color={useUnistyles().theme.colors.foregroundMuted} />;
}

/**
 * The focus follows the pointer, so the row under it is highlighted by that. Hovering counts only where no row has the
 * focus, as while typing: else the keyboard would leave a second highlight behind.
 */
const HOVER = '_hover:not([role="menu"]:has([data-menu-item]:focus) *)' as string as "_hover";

const styles = StyleSheet.create((theme) => {
  const { colors, opacity, text } = theme;
  const highlight = { backgroundColor: colors.highlight.active };
  return {
    row: { ...menuRowGeometry(theme), _web: { outlineWidth: 0 } },
    // Without a drawing for each row that the pointer passes.
    responsive: { _web: { [HOVER]: highlight, _focus: highlight } },
    highlight,
    disabled: { opacity: opacity[50] },
    muted: { opacity: 0.72 },
    slot: { width: 16, alignItems: "center", justifyContent: "center" },
    content: { flexShrink: 1, minWidth: 0, gap: 2 },
    label: { color: colors.foreground, ...text.body },
    destructiveLabel: { color: colors.statusDanger },
    successLabel: { color: colors.palette.green[500] },
    mutedLabel: { color: colors.foregroundMuted },
    description: { color: colors.foregroundMuted, ...text.caption },
    trailing: { marginLeft: "auto" },
  };
});
