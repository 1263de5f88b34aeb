/*
 * Draws what stands in place of the table when there is no schedule to show. Both exported views
 * use one private layout of icon and title. The runnable one adds an explanation, a link to the
 * docs and a button that calls back to the parent, while the ended one has its title alone.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SCHEDULES_DOCS_URL } from "@/navigation/product-pages";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { CalendarClock, Plus } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/**
 * Used both when there are no schedules at all and when the filters leave no runnable one, so the
 * texts have to fit both.
 */
export function SchedulesEmptyState({ onCreate }: { onCreate: () => void }) {
  const { t } = useTranslation();
  return (
    <EmptyState title={t("schedules.empty.runnable")}>
      <View style={styles.texts}>
        <Text style={styles.description}>{t("schedules.empty.description")}</Text>
        <ExternalLink href={SCHEDULES_DOCS_URL} label={t("schedules.empty.docs")} />
      </View>
      <Button variant="outline" leftIcon={Plus} onPress={onCreate}>
        {t("schedules.create")}
      </Button>
    </EmptyState>
  );
}

export function SchedulesEndedEmptyState() {
  const { t } = useTranslation();
  return <EmptyState title={t("schedules.empty.ended")} />;
}

/**
 * `children` follow the title at the container's gap. Left out, they add neither content nor
 * space.
 */
function EmptyState({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <View style={styles.state}>
      <ThemedIcon icon={CalendarClock} size={32} color={foregroundMuted} />
      <Text style={styles.title}>{title}</Text>
      {children}
    </View>
  );
}

/**
 * The text styles are spread last, so a property they share with those before them would win.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  state: { alignItems: "center", gap: spacing[4] },
  title: { color: colors.foreground, textAlign: "center", ...text.bodyStrong },
  texts: { alignItems: "center", gap: spacing[2] },
  description: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));
