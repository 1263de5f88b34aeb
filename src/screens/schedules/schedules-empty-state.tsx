import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SCHEDULES_DOCS_URL } from "@/navigation/product-pages";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { CalendarClock, Plus } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

export function SchedulesEmptyState({ onCreate }: { onCreate: () => void }) {
  return (
    <EmptyState title="No active schedules">
      <View style={styles.texts}>
        <Text style={styles.description}>Schedules run agents on a cadence.</Text>
        <ExternalLink href={SCHEDULES_DOCS_URL} label="See docs" />
      </View>
      <Button variant="outline" leftIcon={Plus} onPress={onCreate}>
        New schedule
      </Button>
    </EmptyState>
  );
}

export function SchedulesEndedEmptyState() {
  return <EmptyState title="No ended schedules" />;
}

function EmptyState({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <View style={styles.state}>
      <ThemedIcon icon={CalendarClock} size={32} color={foregroundMuted} />
      <Text style={styles.title}>{title}</Text>
      {children}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  state: { alignItems: "center", gap: spacing[4] },
  title: { color: colors.foreground, textAlign: "center", ...text.bodyStrong },
  texts: { alignItems: "center", gap: spacing[2] },
  description: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));
