import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "../controls/button";
import { ScrollView } from "../scroll-view";

function beginningOf(message: string): string {
  return message.trim().split("\n").slice(0, 4).join("\n").slice(0, 300);
}

/** What a program says at length would cover the window, and can't be read in three seconds. */
export function isLongMessage(message: string): boolean {
  return beginningOf(message) !== message.trim();
}

/** Its first lines, all of it when asked for, and a way to close it. */
export function LongToastMessage({ message, onClose }: { message: string; onClose: () => void }) {
  const { t } = useTranslation();
  const [isWhole, setWhole] = useState(false);
  return (
    <View style={styles.message}>
      <ScrollView style={styles.lines}>
        <Text selectable style={styles.text}>
          {isWhole ? message.trim() : beginningOf(message)}
        </Text>
      </ScrollView>
      <View style={styles.buttons}>
        {!isWhole && (
          <Button size="sm" variant="ghost" onPress={() => setWhole(true)}>
            {t("message.activity.details")}
          </Button>
        )}
        <Button size="sm" variant="ghost" onPress={onClose}>
          {t("common.actions.close")}
        </Button>
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  message: { gap: spacing[1], flexShrink: 1 },
  lines: { flexGrow: 0, maxHeight: 320 },
  text: { color: colors.foreground, ...text.body, _web: { overflowWrap: "anywhere" } },
  buttons: { flexDirection: "row", justifyContent: "flex-end", gap: spacing[1] },
}));
