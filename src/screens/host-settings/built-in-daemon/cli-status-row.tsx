/*
 * Fetches the daemon status that the command-line tool reports and shows it as text in a sheet.
 * `view` fills `output` and then opens the sheet, and `copy` works on that same text. A failed
 * fetch is written into `output` too, so the person gets an answer in the sheet either way.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { copyText } from "@/device/clipboard";
import { showAlert } from "@/device/show-alert";
import { getCliDaemonStatus } from "@/host-runtime/desktop-daemon/desktop-daemon-commands";
import { Button } from "@/ui/controls/button";
import { Activity } from "@/ui/icons";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { TextSheet } from "./text-sheet";

/** What the command-line tool says of its daemon. */
export function CliStatusRow() {
  const { t } = useTranslation();
  // Disables the button during a fetch, so that a second press can't start another one beside it.
  const [isLoading, setLoading] = useState(false);
  const [isOpen, setOpen] = useState(false);
  // Stays in place when the sheet closes, and is replaced by the next fetch.
  const [output, setOutput] = useState("");
  async function view() {
    setLoading(true);
    try {
      setOutput(await getCliDaemonStatus());
    } catch (error) {
      setOutput(t("desktop.daemon.fullStatus.fetchFailed", { message: toErrorMessage(error) }));
    }
    // Comes after the fetch has settled, so the sheet doesn't open on the text of an earlier one.
    // Because the `catch` handles a failed fetch, this line and the next run in both cases.
    setOpen(true);
    setLoading(false);
  }
  async function copy() {
    // A tool that printed nothing leaves an empty text, and then the button neither copies nor
    // claims to have copied.
    if (!output) return;
    try {
      await copyText(output);
      showAlert({ title: t("common.states.copied"), message: t("desktop.daemon.fullStatus.copied") });
    } catch (error) {
      // The details go to the console, while the person sees a general message.
      console.error("[Settings] Failed to copy daemon status", error);
      showAlert({ title: t("common.errors.error"), message: t("workspace.tabs.toasts.copyFailed") });
    }
  }
  return (
    <SettingsRow label={t("desktop.daemon.fullStatus.title")} hint={t("desktop.daemon.fullStatus.hint")}>
      <Button size="sm" variant="outline" leftIcon={Activity} disabled={isLoading} onPress={() => void view()}>
        {isLoading ? t("common.states.loading") : t("desktop.daemon.fullStatus.view")}
      </Button>
      <TextSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        title={t("desktop.daemon.fullStatus.modalTitle")}
        snapPoints={["60%", "85%"]}
        text={output}
        footer={
          <View style={styles.buttons}>
            <Button size="sm" variant="outline" onPress={() => setOpen(false)}>
              {t("common.actions.close")}
            </Button>
            <Button size="sm" variant="default" onPress={() => void copy()}>
              {t("common.actions.copy")}
            </Button>
          </View>
        }
      />
    </SettingsRow>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  buttons: { flex: 1, flexDirection: "row", justifyContent: "flex-end", gap: spacing[2] },
}));
