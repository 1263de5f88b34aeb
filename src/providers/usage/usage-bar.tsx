/*
 * Draws a usage figure as a line of text with an optional bar below it. The two exported
 * components differ only in which describe function turns their protocol object into a
 * UsageFigure; UsageBar then draws both kinds alike, so wording, rounding and tones are settled
 * before anything gets here.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ProviderUsageBalance, ProviderUsageWindow } from "@/protocol/provider-usage";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { describeBalance, describeWindow, type UsageFigure } from "./usage-figures";

export function ProviderUsageWindowBar({ window }: { window: ProviderUsageWindow }) {
  return <UsageBar figure={describeWindow(window)} />;
}

export function ProviderUsageBalanceBar({ balance }: { balance: ProviderUsageBalance }) {
  return <UsageBar figure={describeBalance(balance)} />;
}

function UsageBar({ figure: { label, value, suffix, bar } }: { figure: UsageFigure }) {
  // The width needs a percentage from 0 to 100, which both describe functions ensure by clamping.
  // A bar of 0 still draws its empty track, while an undefined bar draws nothing.
  return (
    <View style={styles.figure}>
      <View style={styles.line}>
        <Text numberOfLines={1} style={styles.label}>
          {label}
        </Text>
        <Text style={styles.value}>
          {value}
          {suffix && <Text style={suffix.isRisk ? styles.risk : styles.suffix}> · {suffix.text}</Text>}
        </Text>
      </View>
      {bar && (
        <View style={styles.track}>
          <View style={[styles.fill, styles[bar.tone], inlineDynamicStyle({ width: `${bar.pct}%` })]} />
        </View>
      )}
    </View>
  );
}

/**
 * Shared by track and fill, so that the fill covers the track's full height.
 */
const barHeight = 4;

/**
 * The entries default, ok, warning and danger are looked up by the figure's tone, so their names
 * must stay equal to the tone names.
 */
const styles = StyleSheet.create(({ colors, spacing, text, fontWeight, borderRadius }) => ({
  figure: { gap: spacing[1] },
  line: { flexDirection: "row", alignItems: "baseline", justifyContent: "space-between", gap: spacing[3] },
  label: { ...text.caption, color: colors.foregroundMuted, flexShrink: 1 },
  value: { ...text.captionStrong, color: colors.foreground },
  suffix: { color: colors.foregroundMuted, fontWeight: fontWeight.normal },
  risk: { color: colors.statusDanger, fontWeight: fontWeight.normal },
  track: {
    height: barHeight,
    borderRadius: borderRadius.sm,
    backgroundColor: colors.surface3,
    overflow: "hidden",
  },
  fill: { height: barHeight, borderRadius: borderRadius.sm },
  default: { backgroundColor: colors.foregroundMuted },
  ok: { backgroundColor: colors.statusSuccess },
  warning: { backgroundColor: colors.statusWarning },
  danger: { backgroundColor: colors.statusDanger },
}));
