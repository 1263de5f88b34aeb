/*
 * Holds the messages that the import sheet shows around its list: what stands in the way, which
 * providers failed, and that there is nothing to list. The components keep no state; flags, rows
 * and titles come in as props, and a retry goes back out through a callback. Failures have the
 * role of an alert, which screen readers announce at once, while the other messages are a status,
 * which waits its turn.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Button } from "@/ui/controls/button";
import { Inbox } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { ProviderErrorRow } from "./session-lists";

interface StatusProps {
  isClientReady: boolean;
  needsUpgrade: boolean;
  hasNoProviders: boolean;
  isLoading: boolean;
  hasFailedImport: boolean;
}

/** What keeps sessions from being listed or imported. */
export function SheetStatusMessages(status: StatusProps) {
  const { t } = useTranslation();
  // The first two cases return early and hide the rest, a failed import included. The connection
  // comes before the upgrade, so a host that is not ready is not also said to be outdated.
  if (!status.isClientReady) return <StatusLine>{t("importSession.status.connectHost")}</StatusLine>;
  if (status.needsUpgrade) return <StatusLine>{t("importSession.status.updateHost")}</StatusLine>;
  // These do not exclude each other: a reload after a failed import can show the spinner and the
  // alert together.
  return (
    <>
      {status.hasNoProviders && <StatusLine>{t("importSession.status.noProviders")}</StatusLine>}
      {status.isLoading && (
        <View style={styles.loading}>
          <LoadingSpinner />
          <StatusLine>{t("importSession.status.loading")}</StatusLine>
        </View>
      )}
      {status.hasFailedImport && (
        <Text role="alert" style={[styles.status, styles.failure]}>
          {t("importSession.status.failedImport")}
        </Text>
      )}
    </>
  );
}

function StatusLine({ children }: { children: string }) {
  return (
    <Text role="status" style={styles.status}>
      {children}
    </Text>
  );
}

interface ErrorProps {
  rows: readonly ProviderErrorRow[];
  onRetry: (provider: string) => void;
}

/**
 * The provider is the key and goes back to onRetry, so it may occur once in rows; the label is
 * only shown. Without rows the border and padding would still be drawn, so this belongs on screen
 * only when there is a failure to tell.
 */
export function ProviderErrorBanner({ rows, onRetry }: ErrorProps) {
  return (
    <View style={styles.banner}>
      {rows.map(({ provider, label }) => (
        <ProviderErrorBannerRow key={provider} label={label} onRetry={() => onRetry(provider)} />
      ))}
    </View>
  );
}

/**
 * Several rows may each have a retry button with the same text, so the provider's label is added
 * to what a screen reader says.
 */
function ProviderErrorBannerRow({ label, onRetry }: { label: string; onRetry: () => void }) {
  const { t } = useTranslation();
  const message = t("importSession.status.failedProvider", { provider: label });
  return (
    <View style={styles.bannerRow}>
      <Text role="alert" style={[styles.status, styles.failure, styles.bannerText]}>
        {message}
      </Text>
      <Button
        size="sm"
        variant="ghost"
        accessibilityLabel={`${t("common.actions.retry")}: ${label}`}
        style={styles.retry}
        onPress={onRetry}
      >
        {t("common.actions.retry")}
      </Button>
    </View>
  );
}

/**
 * The block grows and centers its content, which shows only inside a parent that has height to
 * spare.
 */
export function SheetEmptyState({ title }: { title: string }) {
  return (
    <View role="status" style={styles.empty}>
      <ThemedIcon icon={Inbox} size={40} color={foregroundMuted} />
      <Text style={[styles.status, styles.emptyTitle]}>{title}</Text>
    </View>
  );
}

/**
 * The failure style sets nothing but a color and must come after status in a style array, or the
 * muted color would win.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  status: { color: colors.foregroundMuted, ...text.body },
  failure: { color: colors.statusDanger },
  loading: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  banner: {
    paddingVertical: spacing[1],
    paddingLeft: spacing[3],
    paddingRight: spacing[1],
    borderRadius: borderRadius.lg,
    borderWidth: borderWidth[1],
    borderColor: colors.border,
  },
  bannerRow: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  retry: { minHeight: { xs: 44, md: 32 } },
  bannerText: { flex: 1, minWidth: 0 },
  empty: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[3],
    paddingVertical: spacing[12],
  },
  emptyTitle: { textAlign: "center" },
}));
