/*
 * Asks for a model id and adds it to a provider's custom models. The typed text is trimmed and
 * checked against the models already added, then handed to addModel, and the sheet closes once
 * that has succeeded. Each opening starts with an empty text and no error.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useOpening } from "@/ui/sheets/use-opening";
import { useSingleAttempt } from "@/ui/use-single-attempt";
import type { ProviderSettings } from "./use-provider-settings";

interface Props {
  settings: Pick<ProviderSettings, "custom" | "addModel">;
  visible: boolean;
  onClose: () => void;
}

/** For a model that the provider takes, but does not list. */
export function AddCustomModelSheet({ settings, visible, onClose }: Props) {
  const { t } = useTranslation();
  const [text, setText] = useState("");
  const { isBusy: isSaving, error, setError, run } = useSingleAttempt();
  // The input is given this key as its resetKey and gets no value, so the text held here merely
  // follows what is typed.
  const { key } = useOpening(visible, () => {
    setText("");
    setError("");
  });
  const id = text.trim();
  // Compares the trimmed id: " m " can't be added where "m" is already. Only custom models are
  // compared, not those that the provider lists itself.
  const canAdd = id !== "" && !settings.custom.some((model) => model.id === id);

  function add() {
    // The keyboard's done key also leads here, past the button's disabled state, so the check is
    // repeated.
    if (!canAdd) return;
    void run(async () => {
      // If this fails, onClose is not reached, and the sheet stays open with the typed id.
      await settings.addModel(id);
      onClose();
    }, t("settings.providers.models.failedToSave"));
  }
  // While saving, the sheet is not closable and both buttons are disabled, so the attempt settles
  // with the sheet still there.
  return (
    <AdaptiveModalSheet
      testID="add-custom-model-sheet"
      visible={visible}
      isClosable={!isSaving}
      onClose={onClose}
      snapPoints={["40%"]}
      desktopMaxWidth={420}
      header={{ title: t("settings.providers.models.addCustomTitle") }}
    >
      <Field label={t("settings.providers.models.modelId")} error={error}>
        <FormTextInput
          autoFocus
          resetKey={key}
          placeholder={t("settings.providers.models.modelIdPlaceholder")}
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="done"
          onChangeText={setText}
          onSubmitEditing={add}
        />
      </Field>
      <View style={styles.actions}>
        <Button size="sm" disabled={isSaving} onPress={onClose}>
          {t("common.actions.cancel")}
        </Button>
        <Button variant="default" size="sm" disabled={isSaving || !canAdd} onPress={add}>
          {t(`settings.providers.models.${isSaving ? "adding" : "add"}`)}
        </Button>
      </View>
    </AdaptiveModalSheet>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  actions: { flexDirection: "row", justifyContent: "flex-end", gap: spacing[2] },
}));
