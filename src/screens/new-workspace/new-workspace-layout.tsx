import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ComposerDock } from "@/chrome/composer-dock/composer-dock";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

interface Props {
  title: string;
  /** What the workspace is made from: a column in compact windows, a row in wide ones. */
  pickers: readonly ReactNode[];
  /** Stands at the row's end. */
  launch: ReactNode;
  /** How many pickers there can be at most: a column keeps its height while they come and go. */
  mostPickers: number;
  children: ReactNode;
}

export function NewWorkspaceLayout({ title, pickers, launch, mostPickers, children }: Props) {
  const isCompact = useIsCompactFormFactor();
  const shown = pickers.filter(Boolean);
  return (
    <ComposerDock centered={!isCompact}>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        <View style={styles.pickers}>
          {shown}
          {!isCompact && <View style={styles.gap} />}
          {launch}
          {isCompact &&
            Array.from({ length: mostPickers - shown.length }, (_, index) => (
              <View key={index} style={styles.spacer} />
            ))}
        </View>
      </View>
      <View style={styles.composer}>{children}</View>
    </ComposerDock>
  );
}

const styles = StyleSheet.create(({ spacing, text, colors }) => ({
  head: { gap: spacing[4], paddingHorizontal: spacing[4], paddingBottom: spacing[2] },
  title: { color: colors.foreground, ...text.display, textAlign: { xs: "left", md: "center" }, pointerEvents: "none" },
  pickers: {
    flexDirection: { xs: "column", md: "row" },
    alignItems: { xs: "flex-start", md: "center" },
    gap: { xs: 0, md: spacing[1] },
  },
  gap: { flex: 1 },
  spacer: { height: 44 },
  composer: {
    width: "100%",
    gap: spacing[2],
    paddingHorizontal: { xs: spacing[2], md: spacing[4] },
    paddingBottom: spacing[4],
  },
}));
