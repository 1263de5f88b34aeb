import type { ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "../controls/button";

type ButtonProps = ComponentProps<typeof Button>;

/** The props of the button that leads on. */
interface Props extends ButtonProps {
  /** The way out. It says "Cancel" unless it has words of its own. */
  cancel: ButtonProps;
  /** What has failed. */
  error?: string | null;
  errorTestID?: string;
  /** Less room between the buttons. */
  isTight?: boolean;
}

/** Below a dialog's form, and in sight whatever its length: what has failed, the way out and the way on. */
export function SheetButtons({ cancel, error, errorTestID, isTight = false, ...submit }: Props) {
  const { t } = useTranslation();
  return (
    <View style={styles.footer}>
      {!!error && (
        <Text role="alert" selectable testID={errorTestID} style={styles.error}>
          {error}
        </Text>
      )}
      <View style={[styles.buttons, isTight && styles.tight]}>
        <Button {...cancel} style={styles.button}>
          {cancel.children ?? t("common.actions.cancel")}
        </Button>
        <Button variant="default" {...submit} style={styles.button} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  footer: { flex: 1, gap: spacing[3] },
  error: { color: colors.statusDanger, ...text.body },
  buttons: { flexDirection: "row", gap: spacing[3] },
  tight: { gap: spacing[2] },
  button: { flex: 1 },
}));
