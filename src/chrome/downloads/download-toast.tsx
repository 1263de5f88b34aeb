import type { TFunction } from "i18next";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { IconButton } from "@/ui/controls/icon-button";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { CircleCheck, CircleX, X } from "@/ui/icons";
import { FloatingSurface } from "@/ui/overlays/floating-surface";
import { ThemedIcon } from "@/ui/themed-icon";
import { formatEta, formatSpeed } from "./download-progress";
import { useDownloadStore, type DownloadRecord } from "./download-store";

const SHOWN_AFTERWARDS_MS = 3000;

/** The download that was started last, at the bottom of the window, until a moment after its end. */
export function DownloadToast() {
  const record = useDownloadStore(({ downloads, activeDownloadId }) => downloads.get(activeDownloadId ?? ""));
  const dismiss = useDownloadStore((state) => state.dismissDownload);
  useEffect(() => {
    if (!record || record.status === "downloading") return;
    const timer = setTimeout(() => dismiss(record.id), SHOWN_AFTERWARDS_MS);
    return () => clearTimeout(timer);
  }, [record, dismiss]);
  return (
    record && (
      <View pointerEvents="box-none" style={styles.place}>
        <FloatingSurface key={record.id} testID="download-toast" fadeMs={140} style={styles.toast}>
          <ToastRow record={record} onDismiss={() => dismiss(record.id)} />
        </FloatingSurface>
      </View>
    )
  );
}

function getDownloadStatusText({ status, progress, message }: DownloadRecord, t: TFunction): string {
  if (status === "complete") return t("common.states.downloadComplete");
  if (status === "error") return message || t("common.states.downloadFailed");
  if (!progress) return t("common.states.starting");
  return [toWholePercent(progress.percent), formatSpeed(progress.speed), formatEta(progress.eta)].join(" · ");
}

const toWholePercent = (fraction: number) => `${Math.round(fraction * 100)}%` as const;

function ToastRow({ record, onDismiss }: { record: DownloadRecord; onDismiss: () => void }) {
  const { t } = useTranslation();
  const { status, progress, fileName } = record;
  const isRunning = status === "downloading";
  return (
    <>
      <StatusIcon status={status} />
      <View style={styles.column}>
        <Text numberOfLines={1} style={styles.name}>
          {fileName}
        </Text>
        {/* Only the end is said aloud: a report comes ten times a second. */}
        <Text numberOfLines={2} aria-live={isRunning ? "off" : "polite"} style={styles.status}>
          {getDownloadStatusText(record, t)}
        </Text>
        {isRunning && progress && (
          <View
            role="progressbar"
            aria-label={fileName}
            aria-valuemin={0}
            aria-valuemax={100}
            aria-valuenow={Math.round(progress.percent * 100)}
            style={styles.track}
          >
            <View style={[styles.bar, inlineDynamicStyle({ width: toWholePercent(progress.percent) })]} />
          </View>
        )}
      </View>
      {!isRunning && (
        <IconButton icon={X} size="small" label={t("common.actions.dismiss")} hidesTooltip onPress={onDismiss} />
      )}
    </>
  );
}

function StatusIcon({ status }: Pick<DownloadRecord, "status">) {
  if (status === "downloading")
    return <ActivityIndicator aria-hidden size="small" uniProps={({ colors }) => ({ color: colors.foreground })} />;
  if (status === "complete") return <ThemedIcon icon={CircleCheck} size={18} color={(colors) => colors.primary} />;
  return <ThemedIcon icon={CircleX} size={18} color={(colors) => colors.destructive} />;
}

const styles = StyleSheet.create((theme, { insets }) => ({
  place: {
    position: "absolute",
    left: theme.spacing[4],
    right: theme.spacing[4],
    bottom: insets.bottom + theme.spacing[4],
    alignItems: "center",
    zIndex: 1000,
  },
  toast: {
    flexDirection: "row",
    alignItems: "center",
    gap: theme.spacing[3],
    width: "100%",
    maxWidth: 480,
    paddingVertical: theme.spacing[3],
    paddingHorizontal: theme.spacing[4],
  },
  column: { flex: 1, minWidth: 0 },
  name: { color: theme.colors.foreground, ...theme.text.bodyStrong, fontWeight: theme.fontWeight.semibold },
  status: { color: theme.colors.foregroundMuted, ...theme.text.caption },
  track: {
    height: 3,
    marginTop: theme.spacing[2],
    overflow: "hidden",
    borderRadius: theme.borderRadius.full,
    backgroundColor: theme.colors.surface3,
  },
  bar: { height: "100%", backgroundColor: theme.colors.primary },
}));
