/*
 * Draws a titled message in the middle of the panel, with an optional description and whatever is
 * handed in as children below it. The view for a failed load builds on the same layout: it passes
 * the error text as the description and a retry button as the child. No state is held here, so the
 * caller decides when either is shown and what a retry does.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";

interface Props {
  testID: string;
  title: string;
  description?: string | undefined;
  children?: ReactNode;
}

/** Stands where a conversation would. */
export function PanelMessage({ testID, title, description, children }: Props) {
  return (
    <View testID={testID} role="status" style={styles.message}>
      <Text style={styles.title}>{title}</Text>
      {description && <Text style={styles.description}>{description}</Text>}
      {children}
    </View>
  );
}

/**
 * The message is shown just as it is given; only the title and the button are translated.
 */
export function AgentLoadErrorView({ message, onRetry }: { message: string; onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <PanelMessage testID="agent-load-error" title={t("agentPanel.states.failedToLoad")} description={message}>
      <Button size="sm" variant="secondary" testID="agent-load-error-retry" onPress={onRetry}>
        {t("common.actions.retry")}
      </Button>
    </PanelMessage>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  message: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[3],
    padding: spacing[6],
    backgroundColor: colors.surface0,
  },
  title: { maxWidth: 520, textAlign: "center", color: colors.foreground, ...text.body },
  description: { maxWidth: 520, textAlign: "center", color: colors.foregroundMuted, ...text.body },
}));
