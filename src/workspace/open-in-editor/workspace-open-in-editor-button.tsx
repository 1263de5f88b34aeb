import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { Pressable, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isAbsolutePath } from "@/base/absolute-path";
import { isWeb } from "@/device/platform";
import { resolvePreferredEditorId } from "@/panels/open-targets/preferred-editor-store";
import { usePreferredEditor } from "@/panels/open-targets/use-preferred-editor";
import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { buttonControlHeight, HEADER_CONTROL_HEIGHT } from "@/ui/controls/control-geometry";
import { ChevronDown } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "@/ui/menu/dropdown-menu";
import { useToast } from "@/ui/overlays/toast";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useOpenTargets } from "./use-open-targets";

interface Props {
  serverId: string;
  cwd: string;
  /** What the tab in use shows, if that is a file. */
  activeFile: WorkspaceFileLocation | null;
}

/** Opens the workspace, or the file in use, in the person's own editor or on its forge. */
export function WorkspaceOpenInEditorButton(props: Props) {
  return isWeb && isAbsolutePath(props.cwd.trim()) && <OpenInEditor {...props} />;
}

function OpenInEditor(props: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const { entries, fileName } = useOpenTargets(props);
  const { preferredEditorId, updatePreferredEditor } = usePreferredEditor();
  const opening = useMutation({
    mutationFn: (open: () => Promise<void>) => open(),
    onError: (error) => toast.error(error.message || t("workspace.git.openInEditor.failedOpen")),
  });
  const currentId = resolvePreferredEditorId(
    entries.map(({ id }) => id),
    preferredEditorId,
  );
  const current = entries.find(({ id }) => id === currentId);
  if (!current) return null;
  const target = current.label;
  const label = fileName
    ? t("workspace.git.openInEditor.openFileIn", { fileName, target })
    : t("workspace.git.openInEditor.openIn", { target });
  return (
    <View style={styles.frame}>
      <Tooltip>
        <TooltipTrigger asChild>
          <Pressable
            testID="workspace-open-in-editor-primary"
            role="button"
            aria-label={label}
            aria-busy={opening.isPending}
            disabled={opening.isPending}
            hitSlop={touchSlop}
            onPress={() => opening.mutate(current.open)}
            style={({ pressed }) => [styles.part, pressed && styles.lit, opening.isPending && styles.pending]}
          >
            {opening.isPending ? <LoadingSpinner style={styles.spinner} /> : current.icon}
          </Pressable>
        </TooltipTrigger>
        <TooltipContent side="bottom">{label}</TooltipContent>
      </Tooltip>
      {entries.length > 1 && (
        <DropdownMenu>
          <DropdownMenuTrigger
            testID="workspace-open-in-editor-caret"
            accessibilityLabel={t("workspace.git.openInEditor.chooseEditor")}
            hitSlop={touchSlop}
            style={({ pressed, open }) => [styles.part, styles.caret, (pressed || open) && styles.lit]}
          >
            <ThemedIcon icon={ChevronDown} size={16} color={foregroundMuted} />
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end" minWidth={148} maxWidth={176} testID="workspace-open-in-editor-menu">
            {entries.map((entry) => (
              <DropdownMenuItem
                key={entry.id}
                testID={`workspace-open-in-editor-item-${entry.id}`}
                leading={entry.icon}
                selected={entry.id === currentId}
                // The choice holds for now, even where it cannot be kept.
                onSelect={() => void updatePreferredEditor(entry.id).catch(() => {})}
              >
                {entry.label}
              </DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </View>
  );
}

/** Small buttons that fingers can hit. */
const touchSlop = { top: 9, bottom: 9 };

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors }) => {
  const height = { xs: buttonControlHeight.xs, md: HEADER_CONTROL_HEIGHT };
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
    part: {
      width: height,
      alignItems: "center",
      justifyContent: "center",
      // The frame cuts off what lies outside: the focus is shown within.
      _web: { outlineOffset: -2, _hover: { backgroundColor: colors.interactionHighlight } },
    },
    caret: { borderLeftWidth: borderWidth[1], borderLeftColor: colors.borderAccent },
    lit: { backgroundColor: colors.interactionHighlight },
    pending: { opacity: 0.6 },
    spinner: { transform: [{ scale: 0.8 }] },
  };
});
