/*
 * Draws one provider's plan usage from top to bottom: a header with icon, name, plan badge and
 * state, then the error text, the bars, the detail rows and the source line. It holds no state.
 * The bar components and describeSource turn raw numbers and times into text, so this component
 * decides just which parts appear. A part without data is left out, and a report can shrink to its
 * header.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ProviderUsage } from "@/protocol/provider-usage";
import { StatusBadge } from "@/ui/controls/status-badge";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { getProviderIcon } from "../icons/get-provider-icon";
import { ProviderUsageBalanceBar, ProviderUsageWindowBar } from "./usage-bar";
import { describeSource } from "./usage-figures";

interface Props {
  usage: ProviderUsage;
  /** For a place that has a margin of its own. */
  compact?: boolean;
}

/** What is left of a person's plan with one provider. */
export function ProviderUsageCard({ usage, compact = false }: Props) {
  // Balances and details may be missing and then count as empty lists. Windows gets no default, so
  // a report has to bring that list, even an empty one.
  const { providerId, displayName, planLabel, status, error, windows, balances = [], details = [] } = usage;
  // Empty when the report has neither a source label nor a readable fetch time; the ternary at the
  // end then draws no line.
  const source = describeSource(usage);
  // Any status but "available" gets a dot and a word: "error" is red and reads "Error", all others
  // read "Unavailable". The error text depends on its own field, not on the status.
  return (
    <View style={[styles.card, !compact && styles.full]}>
      <View style={styles.header}>
        <ThemedIcon icon={getProviderIcon(providerId)} size={14} color={foregroundMuted} />
        <Text numberOfLines={1} style={styles.name}>
          {displayName}
        </Text>
        {planLabel ? <StatusBadge label={planLabel} /> : null}
        <View style={styles.spacer} />
        {status !== "available" && (
          <>
            <View style={[styles.dot, status === "error" && styles.dotOfError]} />
            <Text style={styles.muted}>{status === "error" ? "Error" : "Unavailable"}</Text>
          </>
        )}
      </View>
      {error ? (
        <Text numberOfLines={3} style={styles.error}>
          {error}
        </Text>
      ) : null}
      {windows.length + balances.length > 0 && (
        <View style={styles.bars}>
          {windows.map((window) => (
            <ProviderUsageWindowBar key={`window ${window.id}`} window={window} />
          ))}
          {balances.map((balance) => (
            <ProviderUsageBalanceBar key={`balance ${balance.id}`} balance={balance} />
          ))}
        </View>
      )}
      {details.map(({ id, label, value }) => (
        <View key={id} style={styles.detail}>
          <Text numberOfLines={1} style={[styles.muted, styles.shrinking]}>
            {label}
          </Text>
          <Text numberOfLines={1} style={styles.value}>
            {value}
          </Text>
        </View>
      ))}
      {source ? (
        <Text numberOfLines={1} style={styles.muted}>
          {source}
        </Text>
      ) : null}
    </View>
  );
}

/**
 * Order matters where styles are combined: full comes after card and replaces its gap, and
 * dotOfError replaces just the dot's colour.
 */
const styles = StyleSheet.create(({ colors, spacing, text, borderRadius }) => ({
  card: { gap: spacing[2] },
  full: { gap: spacing[3], padding: spacing[4] },
  header: { flexDirection: "row", alignItems: "center", gap: spacing[1.5] },
  name: { ...text.body, color: colors.foreground, flexShrink: 1 },
  spacer: { flex: 1 },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full, backgroundColor: colors.foregroundMuted },
  dotOfError: { backgroundColor: colors.statusDanger },
  bars: { gap: spacing[2] },
  detail: { flexDirection: "row", justifyContent: "space-between", gap: spacing[3] },
  muted: { ...text.caption, color: colors.foregroundMuted },
  shrinking: { flexShrink: 1 },
  value: { ...text.caption, color: colors.foreground },
  error: { ...text.caption, color: colors.statusDanger },
}));
