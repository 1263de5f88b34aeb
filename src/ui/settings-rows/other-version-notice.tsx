import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Alert } from "../controls/alert";
import { Button } from "../controls/button";

interface Props {
  /** The text that was written elsewhere. Absent where it is no text. */
  text?: string;
  disabled?: boolean;
  onTake: () => void;
}

/** Stands below what somebody is writing when the same was changed elsewhere meanwhile. What was typed stays. */
export function OtherVersionNotice({ text, disabled = false, onTake }: Props) {
  const { t } = useTranslation();
  return (
    <Alert
      size="sm"
      variant="warning"
      title={t("settings.otherVersion.title")}
      description={
        <>
          <Text style={styles.hint}>{t(`settings.otherVersion.${text === undefined ? "hint" : "hintAbove"}`)}</Text>
          {text !== undefined && (
            <Text selectable numberOfLines={12} style={styles.text}>
              {text.trim() || t("settings.otherVersion.empty")}
            </Text>
          )}
        </>
      }
    >
      <Button size="sm" variant="outline" disabled={disabled} onPress={onTake}>
        {t("settings.otherVersion.take")}
      </Button>
    </Alert>
  );
}

const styles = StyleSheet.create(({ colors, text }) => ({
  hint: { color: colors.foregroundMuted, ...text.caption },
  text: { color: colors.foreground, ...text.body },
}));
