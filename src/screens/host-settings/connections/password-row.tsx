/*
 * Saves a new password for a host that is already known. The text stays in the input and is read
 * through a ref at the moment of saving, so it is not held in React state. The button and the
 * keyboard's submit run the same function, which ends in a toast whether it succeeds or fails.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { useHostMutations } from "@/host-runtime/use-hosts";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { useToast } from "@/ui/overlays/toast";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

/** For a host whose password has changed: without it, it could only be added anew. */
export function PasswordRow({ serverId, host }: { serverId: string; host: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const { setHostPassword } = useHostMutations();
  const field = useRef<EditingTextInputHandle>(null);
  async function save() {
    const password = field.current?.getText();
    // Catches an empty field and a missing handle alike. Nothing is trimmed here, so a space
    // counts as part of the password.
    if (!password) {
      // Nobody who presses "Save" wants the password forgotten that has worked until now.
      field.current?.focus();
      return;
    }
    try {
      await setHostPassword(serverId, password);
      // Comes after the await, so a failed save leaves the text in the field for another try, and
      // a saved password does not stay there.
      field.current?.reset();
      toast.show(t("settings.host.password.saved"));
    } catch (error) {
      toast.error(toErrorMessage(error));
    }
  }
  return (
    <SettingsRow label={t("pairing.hostPassword.label")} hint={t("settings.host.password.hint")}>
      <View style={styles.password}>
        <FormTextInput
          ref={field}
          size="sm"
          style={styles.field}
          secureTextEntry
          accessibilityLabel={t("pairing.hostPassword.title", { host })}
          onSubmitEditing={() => void save()}
        />
        <Button size="sm" variant="outline" onPress={() => void save()}>
          {t("settings.host.password.save")}
        </Button>
      </View>
    </SettingsRow>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  password: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  field: { flexShrink: 1, width: 180 },
}));
