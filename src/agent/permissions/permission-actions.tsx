import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { AgentPermissionAction } from "@/protocol/agent-permissions";
import { Button } from "@/ui/controls/button";
import { unlessSecondPress } from "@/ui/controls/unless-second-press";
import { Check, X } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { revealHidden } from "./reveal-hidden";
import { useIfMeant } from "./meant-presses";

interface Props {
  actions: readonly AgentPermissionAction[];
  /** The one whose answer is on its way. */
  respondingId: string | null;
  onPress: (action: AgentPermissionAction) => void;
}

/** The answers that a person can give to a request. */
export function PermissionActions({ actions, respondingId, onPress }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  return (
    <View style={styles.footer}>
      <Text style={styles.question}>{t("agentStream.permission.question")}</Text>
      <View style={[styles.buttons, isCompact && styles.stacked]}>
        {actions.map((action) => (
          <PermissionActionButton
            key={action.id}
            action={action}
            isRespondingAction={respondingId === action.id}
            isResponding={respondingId !== null}
            onPress={onPress}
          />
        ))}
      </View>
    </View>
  );
}

interface ButtonProps {
  action: AgentPermissionAction;
  isRespondingAction: boolean;
  isResponding: boolean;
  onPress: (action: AgentPermissionAction) => void;
}

function PermissionActionButton({ action, isRespondingAction, isResponding, onPress }: ButtonProps) {
  const ifMeant = useIfMeant();
  const isPrimary = action.variant === "primary";
  return (
    <Button
      size={useIsCompactFormFactor() ? "md" : "sm"}
      variant="outline"
      leftIcon={
        <ThemedIcon
          icon={action.behavior === "allow" ? Check : X}
          size={ICON_SIZE.sm}
          color={isPrimary ? foreground : foregroundMuted}
        />
      }
      style={styles.button}
      textStyle={[styles.label, !isPrimary && styles.muted]}
      loading={isRespondingAction}
      disabled={isResponding}
      onPress={unlessSecondPress(ifMeant(() => onPress(action)))}
    >
      {revealHidden(action.label)}
    </Button>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  footer: { gap: spacing[2] },
  question: { color: colors.foregroundMuted, ...text.body },
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: spacing[2] },
  stacked: { flexDirection: "column", flexWrap: "nowrap" },
  // A label can hold a whole command: it wraps.
  button: { maxWidth: "100%", paddingVertical: spacing[1] },
  label: { flexShrink: 1, textAlign: "left", _web: { overflowWrap: "anywhere" } },
  muted: { color: colors.foregroundMuted },
}));
