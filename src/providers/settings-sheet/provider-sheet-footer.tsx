/*
 * Shows how long ago the models were fetched, beside buttons to add a model, to open the diagnosis
 * and to refresh. The time label keeps its own clock, so that its ticks redraw the label alone and
 * not the whole footer. In a compact window everything is stacked.
 */
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatTimeAgo } from "@/i18n/time-ago";
import { Button } from "@/ui/controls/button";
import { FileText, Plus, RotateCw } from "@/ui/icons";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { ProviderSettings } from "./use-provider-settings";

interface Props {
  settings: ProviderSettings;
  /** The time is told from when the sheet was opened last. */
  opening: number;
  onAddModel: () => void;
  onDiagnose: () => void;
}

export function ProviderSheetFooter({ settings, opening, onAddModel, onDiagnose }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // The refreshing flag is also set while the host reports the provider as loading, so the button
  // is then disabled without having been pressed here.
  const { fetchedAt, isRefreshing, refreshModels } = settings;
  // The key holds the opening and the fetch time, so a change of either mounts a new label that
  // reads the clock at once. Otherwise a label could go on with a time up to one tick old, earlier
  // than the fetch it tells of. Without a fetch time there is no label.
  return (
    <View style={[styles.footer, isCompact && styles.stacked]}>
      {fetchedAt !== undefined && <UpdatedLabel key={`${opening} ${fetchedAt}`} fetchedAt={fetchedAt} />}
      <View style={[styles.buttons, isCompact && styles.stacked]}>
        <Button size="sm" leftIcon={Plus} onPress={onAddModel}>
          {t("settings.providers.models.addModel")}
        </Button>
        <Button size="sm" leftIcon={FileText} onPress={onDiagnose}>
          {t("settings.providers.diagnostic.button")}
        </Button>
        <Button
          variant="default"
          size="sm"
          disabled={isRefreshing}
          {...(!isRefreshing && { leftIcon: RotateCw })}
          onPress={() => void refreshModels()}
        >
          {t(`settings.providers.diagnostic.${isRefreshing ? "refreshing" : "refresh"}`)}
        </Button>
      </View>
    </View>
  );
}

/**
 * Also about the longest that the shown time lags behind.
 */
const TICK_MS = 10_000;

function UpdatedLabel({ fetchedAt }: { fetchedAt: string }) {
  const { t } = useTranslation();
  const [now, setNow] = useState(() => new Date());
  // Without dependencies one timer serves the label for its whole life; the cleanup stops it when
  // the key changes or the footer goes.
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), TICK_MS);
    return () => clearInterval(timer);
  }, []);
  return (
    <Text numberOfLines={2} style={styles.time}>
      {t("settings.providers.models.updated", { time: formatTimeAgo(new Date(fetchedAt), t, now) })}
    </Text>
  );
}

/**
 * The stacked style comes last in the style arrays and so overrides the row direction, and for the
 * buttons also the automatic margin that pushes them to the right.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  footer: { flex: 1, flexDirection: "row", alignItems: "center", gap: spacing[3] },
  buttons: { flexDirection: "row", alignItems: "center", gap: spacing[2], marginLeft: "auto" },
  stacked: { flexDirection: "column", alignItems: "stretch", marginLeft: 0, gap: spacing[2] },
  time: { ...text.caption, color: colors.foregroundMuted, flexShrink: 1 },
}));
