/*
 * A settings row that is one single button: title, hint and chevron all sit inside the Pressable,
 * so there is no smaller target to hit. It builds on the shared row styles directly instead of on
 * SettingsRow, whose outer element is a plain View.
 */
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ChevronRight } from "../icons";
import { ICON_SIZE } from "../theme/scales";
import { foregroundMuted, ThemedIcon } from "../themed-icon";
import { settingsStyles } from "./settings-styles";

interface Props {
  label: string;
  hint: string;
  onPress: () => void;
}

/** A row that opens something, wherever it is pressed. */
export function SettingsLinkRow({ label, hint, onPress }: Props) {
  return (
    <Pressable role="button" onPress={onPress} style={[settingsStyles.row, styles.row]}>
      <View style={settingsStyles.rowContent}>
        <Text style={settingsStyles.rowTitle}>{label}</Text>
        <Text style={settingsStyles.rowHint}>{hint}</Text>
      </View>
      <ThemedIcon icon={ChevronRight} size={ICON_SIZE.sm} color={foregroundMuted} />
    </Pressable>
  );
}

/**
 * The outline is drawn 2 pixels inside the row's edge, because a card hides what reaches beyond
 * it.
 */
const styles = StyleSheet.create(({ colors }) => ({
  row: { _web: { outlineOffset: -2, _hover: { backgroundColor: colors.surface2 } } },
}));
