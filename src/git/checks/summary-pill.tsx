/*
 * Draws a small icon with a count beside it in the colour of its tone. SummaryPill takes any icon
 * and tone, while CheckPresentationSummaryPill derives both from one presentation.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import {
  getCheckPresentationTone,
  type CheckPresentation,
  type CheckTone,
} from "@/replica/checkout/check-presentation";
import { CheckPresentationIcon } from "./check-presentation-icon";

interface Props {
  count: number;
  icon: ReactNode;
  variant: CheckTone;
  testID?: string;
}

/** How many there are of a kind. Nothing is drawn for none. */
export function SummaryPill({ count, icon, variant, testID }: Props) {
  // The icon goes too, so callers can pass every count without checking for zero first.
  if (count === 0) return null;
  return (
    <View style={styles.pill} testID={testID}>
      {icon}
      <Text style={[styles.count, styles[variant]]}>{count}</Text>
    </View>
  );
}

interface CheckPillProps {
  count: number;
  presentation: CheckPresentation;
  testID?: string;
}

/**
 * The icon takes its colour from the same tone function, so number and icon cannot disagree.
 */
export function CheckPresentationSummaryPill({ count, presentation, testID }: CheckPillProps) {
  return (
    <SummaryPill
      count={count}
      icon={<CheckPresentationIcon presentation={presentation} size={12} />}
      variant={getCheckPresentationTone(presentation)}
      testID={testID}
    />
  );
}

/**
 * The last four names have to match the tones, because the pill looks its colour up as
 * styles[variant]. Tabular digits are equally wide, so a changing count does not shift its
 * neighbours as long as it has as many digits.
 */
const styles = StyleSheet.create(({ colors, text }) => ({
  pill: { flexDirection: "row", alignItems: "center", gap: 3 },
  count: { ...text.caption, fontVariant: ["tabular-nums"] },
  success: { color: colors.statusSuccess },
  danger: { color: colors.statusDanger },
  warning: { color: colors.statusWarning },
  muted: { color: colors.foregroundMuted },
}));
