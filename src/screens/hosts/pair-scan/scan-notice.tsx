/*
 * Draws a centred card with a heading, a text and one button. It holds no state: the caller gives
 * the words and what the button does, which is asking for the camera on a phone and leaving the
 * screen on the web.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { SurfaceCard } from "@/ui/controls/surface-card";

interface Props {
  title: string;
  body: string;
  actionLabel: string;
  onAction: () => void;
}

export function ScanNotice({ title, body, actionLabel, onAction }: Props) {
  return (
    <View style={styles.around}>
      <SurfaceCard style={styles.card}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        <Text style={styles.body}>{body}</Text>
        <Button variant="default" onPress={onAction}>
          {actionLabel}
        </Button>
      </SurfaceCard>
    </View>
  );
}

/**
 * The card fills a narrow screen and stops growing at 420, where alignSelf keeps it in the middle.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  around: { flex: 1, justifyContent: "center", padding: spacing[6] },
  card: { width: "100%", maxWidth: 420, alignSelf: "center", gap: spacing[3], padding: spacing[6] },
  title: { color: colors.foreground, ...text.heading },
  body: { color: colors.foregroundMuted, ...text.body, marginBottom: spacing[2] },
}));
