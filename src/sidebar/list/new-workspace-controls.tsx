/*
 * Offers two ways to start a workspace in a project: a small plus with a tooltip, and a labelled
 * row for a project that has none yet. Neither knows where a press leads. The project header and
 * the project block pass an onPress that calls openNewWorkspace, and they render these controls
 * only when there is a target host.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Plus } from "@/ui/icons";
import { ShortcutHint } from "@/ui/keyboard/shortcut-hint";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useRowLook } from "../rows/row-look";
import { rowStyles } from "../rows/row-styles";

interface Props {
  /**
   * Heard but not seen: it goes into the aria-label, because the visible text is the same for each
   * project and would not tell two buttons apart.
   */
  projectName: string;
  projectViewKey: string;
  onPress: () => void;
}

/** The plus at the end of a project's row. */
export function NewWorkspaceButton({ projectName, projectViewKey, onPress, isActive }: Props & { isActive: boolean }) {
  const { t } = useTranslation();
  // Touch platforms get the larger box and no lit background; elsewhere the background lights up
  // under the pointer or a press. The plus itself brightens in both cases.
  const { isTouchPlatform } = useRowLook();
  // The key makes one for the project on screen.
  const keys = useShortcutKeys(isActive ? "new-workspace" : null);
  // Text of the tooltip. The chord stands beside it when the hook above returned keys; otherwise
  // the text stands alone.
  const hint = t("sidebar.workspace.actions.newWorkspace");
  return (
    <Tooltip delayDuration={0}>
      <TooltipTrigger asChild>
        <Pressable
          role="button"
          aria-label={t("sidebar.workspace.actions.createWorkspaceFor", { projectName })}
          hitSlop={8}
          testID={`sidebar-project-new-worktree-${projectViewKey}`}
          onPress={onPress}
          style={({ pressed, hovered = false }: { pressed: boolean; hovered?: boolean }) => [
            styles.button,
            isTouchPlatform && styles.forFingers,
            !isTouchPlatform && (pressed || hovered) && styles.lit,
          ]}
        >
          {({ pressed, hovered = false }: { pressed: boolean; hovered?: boolean }) => (
            <ThemedIcon icon={Plus} size={15} color={pressed || hovered ? foreground : foregroundMuted} />
          )}
        </Pressable>
      </TooltipTrigger>
      <TooltipContent side="bottom" align="center" offset={8}>
        {keys ? <ShortcutHint label={hint} chord={keys} /> : hint}
      </TooltipContent>
    </Tooltip>
  );
}

/** Stands where a project's first workspace will. */
export function NewWorkspaceGhostRow({ projectName, projectViewKey, onPress }: Props) {
  // The whole row is one button, so the plus and the text brighten together from the same pressed
  // and hovered state.
  const { t } = useTranslation();
  return (
    <Pressable
      role="button"
      aria-label={t("sidebar.workspace.actions.createWorkspaceFor", { projectName })}
      testID={`sidebar-project-new-workspace-row-${projectViewKey}`}
      onPress={onPress}
      style={({ pressed }) => [rowStyles.row, styles.ghost, pressed && rowStyles.surfaceSidebarSelected]}
    >
      {({ pressed, hovered = false }: { pressed: boolean; hovered?: boolean }) => (
        <>
          <View style={styles.slot}>
            <ThemedIcon icon={Plus} size={14} color={hovered || pressed ? foreground : foregroundMuted} />
          </View>
          <Text numberOfLines={1} style={[styles.text, (hovered || pressed) && styles.litText]}>
            {t("sidebar.workspace.actions.newWorkspace")}
          </Text>
        </>
      )}
    </Pressable>
  );
}

/**
 * Within the style array forFingers comes after button and so overrides its size. A box of 44 with
 * a margin of -12 on each side takes up 44 - 24 = 20, the room of the plain button, so the row
 * does not grow for fingers. Size and margin therefore have to change together. The hitSlop of 8
 * comes on top of the box.
 */
const styles = StyleSheet.create(({ borderRadius, colors, iconSize, spacing, text }) => ({
  button: { width: 20, height: 20, alignItems: "center", justifyContent: "center", borderRadius: borderRadius.base },
  forFingers: { width: 44, height: 44, margin: -12 },
  lit: { backgroundColor: colors.surface2 },
  ghost: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    _web: { _hover: { backgroundColor: colors.surfaceSidebarHover } },
  },
  slot: { width: iconSize.md, alignItems: "center" },
  text: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
  litText: { color: colors.foreground },
}));
