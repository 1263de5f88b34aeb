/*
 * Keeps a strip of fixed height above the oldest row and puts a spinner in it during loading, so
 * that the rows below do not move when loading starts or ends.
 */
import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";

export const OLDER_HISTORY_SLOT_HEIGHT = 32;

/** Above the oldest row, as high when nothing is loading. */
export function OlderHistorySlot({ isLoading }: { isLoading: boolean }) {
  const { colors } = useUnistyles().theme;
  return <View style={styles.slot}>{isLoading && <LoadingSpinner color={colors.foregroundMuted} />}</View>;
}

const styles = StyleSheet.create({
  slot: { height: OLDER_HISTORY_SLOT_HEIGHT, alignItems: "center", justifyContent: "center" },
});
