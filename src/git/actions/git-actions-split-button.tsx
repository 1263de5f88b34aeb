import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { firstOfEach } from "@/base/first-of-each";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { buttonControlHeight, HEADER_CONTROL_HEIGHT } from "@/ui/controls/control-geometry";
import { ChevronDown, GitBranch } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "@/ui/menu/dropdown-menu";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { GitActionMenuItem } from "./git-action-menu-item";
import type { GitAction, GitActions } from "./git-action-model";
import { useGitActionRunner } from "./use-git-action-runner";

interface Props {
  gitActions: GitActions;
  /** The first action as its icon alone. */
  hideLabels?: boolean;
  /** One small button that opens a menu with everything. */
  menuOnly?: boolean;
}

/** What makes sense next with a checkout, and behind it all the rest. */
export function GitActionsSplitButton({ gitActions, hideLabels = false, menuOnly = false }: Props) {
  const { primary, secondary } = gitActions;
  if (menuOnly) return <GitActionsMenu actions={primary ? [primary, ...secondary] : secondary} />;
  if (!primary) return null;
  return (
    <View style={styles.frame}>
      <PrimaryAction action={primary} hideLabels={hideLabels} />
      {secondary.length > 0 && <MoreActions actions={secondary} />}
    </View>
  );
}

function PrimaryAction({ action, hideLabels }: { action: GitAction; hideLabels: boolean }) {
  const run = useGitActionRunner();
  const { colors } = useUnistyles().theme;
  const { label, successLabel, status, disabled, icon } = action;
  return (
    <Pressable
      testID="changes-primary-cta"
      role="button"
      aria-label={label}
      aria-busy={status === "pending"}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={touchSlop}
      onPress={() => run(action)}
      style={({ pressed }) => [styles.primary, pressed && styles.lit, disabled && styles.disabled]}
    >
      {status === "pending" ? (
        <LoadingSpinner color={colors.foreground} style={styles.spinner} />
      ) : (
        <>
          {icon}
          {!hideLabels && (
            <Text style={styles.label} numberOfLines={1}>
              {status === "success" ? successLabel : label}
            </Text>
          )}
        </>
      )}
    </Pressable>
  );
}

function MoreActions({ actions }: { actions: readonly GitAction[] }) {
  const { t } = useTranslation();
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        testID="changes-primary-cta-caret"
        accessibilityLabel={t("workspace.git.actions.moreOptions")}
        hitSlop={touchSlop}
        style={({ pressed, open }) => [styles.caret, (pressed || open) && styles.lit]}
      >
        {({ hovered, open }) => (
          <ThemedIcon icon={ChevronDown} size={16} color={hovered || open ? foreground : foregroundMuted} />
        )}
      </DropdownMenuTrigger>
      <GitActionsMenuContent actions={actions} />
    </DropdownMenu>
  );
}

function GitActionsMenu({ actions }: { actions: readonly GitAction[] }) {
  const { t } = useTranslation();
  if (actions.length === 0) return null;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        testID="changes-actions-menu-trigger"
        accessibilityLabel={t("workspace.header.actions.workspaceActions")}
        hitSlop={touchSlop}
        style={({ pressed, open }) => [styles.frame, styles.menuOnly, (pressed || open) && styles.lit]}
      >
        <ThemedIcon icon={GitBranch} size={16} color={foregroundMuted} />
        <ThemedIcon icon={ChevronDown} size={12} color={foregroundMuted} />
      </DropdownMenuTrigger>
      <GitActionsMenuContent actions={firstOfEach(actions, ({ id }) => id)} />
    </DropdownMenu>
  );
}

function GitActionsMenuContent({ actions }: { actions: readonly GitAction[] }) {
  const run = useGitActionRunner();
  return (
    <DropdownMenuContent align="end" testID="changes-primary-cta-menu">
      {actions.map((action, index) => (
        <GitActionMenuItem key={action.id} action={action} isFirst={index === 0} onSelect={run} />
      ))}
    </DropdownMenuContent>
  );
}

/** Small buttons that fingers can hit. */
const touchSlop = { top: 9, bottom: 9 };

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, opacity, spacing, text }) => {
  const height = { xs: buttonControlHeight.xs, md: HEADER_CONTROL_HEIGHT };
  const part = { flexDirection: "row", alignItems: "center", justifyContent: "center" } as const;
  // The frame cuts off what lies outside: the focus is shown within.
  const hover = { _web: { outlineOffset: -2, _hover: { backgroundColor: colors.interactionHighlight } } };
  return {
    frame: {
      flexDirection: "row",
      flexShrink: 0,
      height,
      overflow: "hidden",
      borderWidth: borderWidth[1],
      borderColor: colors.borderAccent,
      borderRadius: borderRadius.md,
    },
    primary: { ...part, ...hover, gap: spacing[1.5], paddingHorizontal: spacing[2] },
    caret: {
      ...part,
      ...hover,
      width: height,
      borderLeftWidth: borderWidth[1],
      borderLeftColor: colors.borderAccent,
    },
    menuOnly: { ...part, ...hover, width: { xs: 48, md: 42 }, gap: spacing[1] },
    lit: { backgroundColor: colors.interactionHighlight },
    disabled: { opacity: opacity[50] },
    label: { color: colors.foreground, ...text.caption },
    spinner: { transform: [{ scale: 0.8 }] },
  };
});
