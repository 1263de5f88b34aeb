/*
 * Shows a small form, a name field with a row of colours, and sends both to the host as a label
 * assigned to the workspace. The field's enter key and the confirm item both end in submit, which
 * sends the normalized name and not the text as typed. When that succeeds the menu goes back a
 * page; when it fails the page stays, with the message below.
 */
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { normalizeWorkspaceLabelName, WORKSPACE_LABEL_COLORS } from "@/protocol/workspace-labels";
import { useWorkspaceLabelProjection } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { workspaceLabelErrorMessage } from "@/replica/directory/workspace-labels/workspace-label-error-message";
import { workspaceLabels } from "@/replica/directory/workspace-labels/workspace-labels-controller";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { useMenuContext } from "@/ui/menu/menu-context";
import { MenuItem } from "@/ui/menu/menu-item";
import { menuRowContentInset } from "@/ui/menu/menu-row";
import { MenuHint, MenuSeparator, MenuTextField } from "@/ui/menu/menu-rows";
import { WorkspaceLabelSwatchRow } from "@/ui/workspace-labels/workspace-label-swatch-row";

/** Makes a label and gives it to the workspace, in one go. */
export function WorkspaceLabelCreatePage({ serverId, workspaceId }: WorkspacePlace) {
  const { t } = useTranslation();
  const { goBack } = useMenuContext("WorkspaceLabelCreatePage");
  // An unknown host counts as offline too: the field, the colours and the confirm item stay locked
  // until its status is "online".
  const isOnline = useWorkspaceLabelProjection(serverId).targetHost?.status === "online";
  const [text, setText] = useState("");
  const [color, setColor] = useState<(typeof WORKSPACE_LABEL_COLORS)[number]>(WORKSPACE_LABEL_COLORS[0]);
  const [isSubmitting, setIsSubmitting] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // A ref and not state, because submit reads it after waiting: its closure would still see the
  // state of the draw in which it began.
  const isOpen = useRef(false);
  useEffect(() => {
    // Set here and not just as the initial value, since strict mode runs the cleanup and then the
    // effect once more on mount; the ref would otherwise stay false and the page would never go
    // back.
    isOpen.current = true;
    return () => void (isOpen.current = false);
  }, []);

  const name = normalizeWorkspaceLabelName(text);
  async function submit(): Promise<void> {
    // The enter key comes here without passing the confirm item, so that item's disabled state
    // does not cover this path.
    if (!name || isSubmitting || !isOnline) return;
    setIsSubmitting(true);
    setError(null);
    try {
      // The colour goes along with the name, as the label may not exist yet.
      await workspaceLabels.setAssignment({ serverId, workspaceId, label: { name, color }, assigned: true });
      // Only if this page is still open.
      if (isOpen.current) goBack();
    } catch (failure) {
      setError(workspaceLabelErrorMessage(failure));
    }
    // Reached after success and failure alike. After a failure the field opens again with text and
    // colour kept, so the same label can be sent once more.
    setIsSubmitting(false);
  }
  return (
    <>
      <MenuTextField
        placeholder={t("workspaceLabels.name")}
        autoFocus
        editable={isOnline && !isSubmitting}
        testID="workspace-label-picker-create-name"
        onChangeText={setText}
        onSubmitEditing={() => void submit()}
      />
      <View style={styles.colors}>
        <WorkspaceLabelSwatchRow
          value={color}
          onChange={setColor}
          disabled={!isOnline || isSubmitting}
          testID="workspace-label-picker-create-colors"
        />
      </View>
      <MenuSeparator />
      <MenuItem
        closeOnSelect={false}
        disabled={!isOnline || !name}
        status={isSubmitting ? "pending" : "idle"}
        pendingLabel={t("workspaceLabels.creating")}
        testID="workspace-label-picker-create-submit"
        onSelect={() => void submit()}
      >
        {t("workspaceLabels.createConfirm")}
      </MenuItem>
      {error && <MenuHint testID="workspace-label-picker-error">{error}</MenuHint>}
    </>
  );
}

/**
 * The inset is that of the menu's rows, which keeps the swatches in line with them; 260 is also
 * the width WorkspaceMenuContent gives its surface.
 */
const styles = StyleSheet.create((theme) => ({
  colors: { paddingHorizontal: menuRowContentInset(theme), paddingVertical: theme.spacing[2], maxWidth: 260 },
}));
