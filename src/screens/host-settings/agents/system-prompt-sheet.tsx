/*
 * Edits the text that a host adds to the system prompt of its agents. Three values work together:
 * `stored` is what the host has now, `seen` is the stored text that was last taken note of, and
 * `draft` is what is typed. Comparing them during render shows whether a new stored text may
 * replace the draft or has to be offered as another version.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { Button } from "@/ui/controls/button";
import { OtherVersionNotice } from "@/ui/settings-rows/other-version-notice";
import { SettingsTextAreaCard } from "@/ui/settings-rows/settings-text-area";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useSingleAttempt } from "@/ui/use-single-attempt";

interface Props {
  serverId: string;
  visible: boolean;
  onClose: () => void;
}

/** What every new agent of a host is told, besides what it is asked. */
export function SystemPromptSheet({ serverId, visible, onClose }: Props) {
  const { t } = useTranslation();
  const { config, changeConfig } = useDaemonConfig(serverId);
  // A config that hasn't loaded and one without a prompt both count as empty text.
  const stored = config?.appendSystemPrompt ?? "";
  const [seen, setSeen] = useState(stored);
  const [draft, setDraft] = useState(stored);
  const [isContested, setContested] = useState(false);
  const { isBusy: isSaving, error: problem, setError: setProblem, run } = useSingleAttempt();
  // Another device may have written something new. What was typed here stays.
  if (stored !== seen) {
    // Setting state during render makes React render again at once, and updating `seen` first ends
    // the loop. If the stored text goes from "A" to "B", an untouched draft "A" becomes "B", a
    // draft "C" stays and is marked as contested, and a draft that already reads "B" is not.
    setSeen(stored);
    if (draft === seen) setDraft(stored);
    else setContested(draft !== stored);
  }
  const reset = () => {
    setDraft(stored);
    setContested(false);
  };

  // Closing by hand discards the draft and the error, so the next opening starts from the stored
  // text.
  const close = () => {
    reset();
    setProblem("");
    onClose();
  };
  const save = () =>
    run(async () => {
      try {
        await changeConfig(() => ({ appendSystemPrompt: draft }));
        // Calls `onClose` and not `close`: the `stored` held by this closure is still the text
        // from before the save, and `reset` would put it back into the draft.
        onClose();
      } catch (error) {
        console.error("[HostPage] Failed to save append system prompt", error);
        // Thrown again so that `run` learns of the failure. The sheet stays open with the draft.
        throw error;
      }
    });

  // Also true during a save, which blocks both buttons then.
  const isUnchanged = draft === stored || isSaving;
  return (
    <AdaptiveModalSheet
      header={{ title: t("settings.host.orchestration.systemPrompt.sheetTitle") }}
      visible={visible}
      onClose={close}
      isClosable={!isSaving}
      desktopMaxWidth={560}
    >
      <SettingsTextAreaCard
        accessibilityLabel={t("settings.host.orchestration.systemPrompt.accessibilityLabel")}
        placeholder={t("settings.host.orchestration.systemPrompt.placeholder")}
        value={draft}
        // What was typed now would go with the sheet.
        editable={!isSaving}
        onChangeText={setDraft}
      />
      {isContested && draft !== stored && !isSaving && <OtherVersionNotice text={stored} onTake={reset} />}
      {problem !== "" && (
        <Text role="alert" style={styles.problem}>
          {problem}
        </Text>
      )}
      <View style={styles.buttons}>
        <Button size="sm" variant="ghost" disabled={isUnchanged} onPress={reset}>
          {t("settings.host.orchestration.systemPrompt.reset")}
        </Button>
        <Button size="sm" variant="default" disabled={isUnchanged} onPress={() => void save()}>
          {t(`settings.host.orchestration.systemPrompt.${isSaving ? "saving" : "save"}`)}
        </Button>
      </View>
    </AdaptiveModalSheet>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  problem: { color: colors.statusDanger, ...text.body },
  buttons: { flexDirection: "row", justifyContent: "flex-end", gap: spacing[2] },
}));
