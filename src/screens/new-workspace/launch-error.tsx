/*
 * Shows why a launch failed and, where a workspace was made all the same, a button that opens it.
 * The caller supplies the finished message and the ids; nothing is retried here.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { Button } from "@/ui/controls/button";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

interface Props {
  message: string;
  serverId: string;
  /** The workspace that was made in spite of the error. */
  workspaceId: string | undefined;
}

export function LaunchError({ message, serverId, workspaceId }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // The button depends on undefined alone, so any string given as the id brings it up. The alert
  // role lets screen readers announce the message.
  return (
    <View style={styles.error}>
      <Text role="alert" style={styles.message}>
        {message}
      </Text>
      {workspaceId !== undefined && (
        <Button
          size={isCompact ? "md" : "sm"}
          variant="outline"
          onPress={() => navigateToWorkspace({ serverId, workspaceId })}
        >
          {t("newWorkspace.openWorkspace")}
        </Button>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  error: { alignItems: "flex-start", gap: spacing[2] },
  message: { color: colors.statusDanger, ...text.body },
}));
