/*
 * Updates a host's daemon from the app and shows how far it has got. Pressing the button looks for
 * an online client, asks, looks again, subscribes to progress and then sends the update. One state
 * value runs from idle through updating to complete or failed, and it drives the button text, the
 * disabled flag and the alert below the card. The progress events and the final result both write
 * to it, tied together by a request id.
 */
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { isVersionMismatch } from "@/base/version-text";
import type { DaemonClient } from "@/client/daemon-client";
import { resolveAppVersion } from "@/device/app-version";
import { confirmDialog } from "@/device/confirm-dialog";
import { createWorkerReader } from "@/host-runtime/daemon-lifecycle/host-workers";
import { updateDaemonFromSettings } from "@/host-runtime/daemon-lifecycle/replace-worker";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostName } from "@/host-runtime/use-hosts";
import { hostSupportsFeature } from "@/protocol/server-info";
import { useSessionStore } from "@/session/use-session-store";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { ArrowUpToLine } from "@/ui/icons";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { useIsMounted } from "@/ui/use-is-mounted";
import { useSingleAttempt } from "@/ui/use-single-attempt";
import { findOnlineClient } from "./find-online-client";

/**
 * These words are also the tails of translation keys: the button text is looked up under phase
 * plus the word, such as phaseDownloading.
 */
type Phase = "Starting" | "Downloading" | "Installing" | "Complete";

/**
 * A union, so that a phase exists just while updating and a version just after success. No reader
 * has to deal with a mix such as a failure with a phase.
 */
type State =
  | { kind: "idle" }
  | { kind: "updating"; phase: Phase }
  | { kind: "complete"; version: string }
  | { kind: "failed"; title: string; message: string };

/**
 * Turns the phase names of the daemon's progress events into the words used here. A phase that the
 * protocol gains needs an entry, as the lookup goes by the event's own value.
 */
const phases = {
  starting: "Starting",
  downloading: "Downloading",
  installing: "Installing",
  complete: "Complete",
} as const;

/** Offered where the daemon has another version than the app. It may go and come back while an update runs. */
export function UpdateDaemonCard({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const name = useHostName(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  // May be undefined. The daemon then counts as not managed by the desktop, and its version as an
  // empty string further down.
  const serverInfo = useSessionStore(({ sessions }) => sessions.get(serverId)?.serverInfo);
  const isDesktopManaged = serverInfo?.desktopManaged === true;
  const [state, setState] = useState<State>({ kind: "idle" });
  // The button can still be pressed while the question is on its way.
  const { run } = useSingleAttempt();
  // Holds the function that ends the current progress subscription, or undefined before the first
  // update. A ref suits it because changing it needs no new render.
  const stopListening = useRef<() => void>(undefined);
  // The ref is read on unmounting, not when the effect is set up, so a subscription made long
  // after the first render is ended too.
  useEffect(() => () => stopListening.current?.(), []);
  const isMounted = useIsMounted();

  const fail = (title: string, message: string) => setState({ kind: "failed", title, message });
  const failed = t("settings.host.daemon.update.requestFailedTitle");

  // As with restarting, a dialog that fails to open counts as a no, but here the reason appears in
  // the card's own alert instead of a separate one.
  async function confirm(): Promise<boolean> {
    try {
      return await confirmDialog({
        title: t("settings.host.daemon.update.confirmTitle", { name }),
        message: t("settings.host.daemon.update.confirmMessage"),
        confirmLabel: t("settings.host.daemon.update.confirm"),
        cancelLabel: t("common.actions.cancel"),
      });
    } catch (error) {
      console.error(`[HostPage] Failed to open update confirmation for ${name}`, error);
      fail(failed, t("settings.host.daemon.update.dialogFailedMessage"));
      return false;
    }
  }

  /** Before anything is sent, so that no progress is missed. */
  function listen(client: DaemonClient, requestId: string): void {
    // Events carrying another request id are ignored, so progress that belongs to some other
    // request does not move this card.
    stopListening.current = client.on("daemon.update.progress", ({ payload }) => {
      if (payload.requestId === requestId) setState({ kind: "updating", phase: phases[payload.phase] });
    });
  }

  /** Says so if there is none. */
  function findClient() {
    const { client, problem } = findOnlineClient(serverId);
    if (problem) {
      fail(t(`settings.host.daemon.update.${problem}Title`), t(`settings.host.daemon.update.${problem}Message`));
    }
    return client;
  }

  async function update() {
    // The mounted check follows the question because the card may have gone by then. The cleanup
    // on unmounting would already have run, and a subscription made afterwards would miss it.
    if (!findClient() || !(await confirm()) || !isMounted.current) return;
    // While the question stood there, the host may have got another client: the one from before is closed then.
    const client = findClient();
    if (!client) return;
    // Set before the first event arrives, so the button is disabled and reads as starting right
    // away.
    setState({ kind: "updating", phase: "Starting" });
    const requestId = `settings_daemon_update_${serverId}`;
    // The same id goes to the listener and to updateDaemon; if they differed, the listener would
    // drop the progress of this update.
    listen(client, requestId);
    try {
      const version = await updateDaemonFromSettings(serverId, {
        getStatus: createWorkerReader(serverId),
        updateDaemon: () => client.updateDaemon(requestId),
      });
      // The version is the one the finished update resolves with, not the one in the session
      // store, which may still be behind.
      setState({ kind: "complete", version });
    } catch (error) {
      console.error(`[HostPage] Failed to update daemon ${name}`, error);
      fail(failed, t("settings.host.daemon.update.requestFailedMessage", { error: toErrorMessage(error) }));
    }
    // Reached after success and failure, since the catch handles the error. Progress is of no use
    // once the outcome stands.
    stopListening.current?.();
  }

  // A desktop-managed daemon passes without the feature, though its button stays disabled. Where
  // the versions differ, the card then serves to show them with a hint that fits such a host.
  const canUpdate = isDesktopManaged || hostSupportsFeature(serverInfo, "daemonSelfUpdate");
  const versions = { host: serverInfo?.version ?? "", app: resolveAppVersion() ?? "" };
  const isOffered = canUpdate && isVersionMismatch(versions.app, versions.host);
  const hint = t(`settings.host.daemon.update.${isDesktopManaged ? "desktopManagedHint" : "hint"}`);
  // After a successful update the versions may agree, which ends the offer, yet the card stays to
  // show the success message. Returning null does not unmount the component, so its state and
  // subscription outlast a time in which the card is hidden.
  if (!isOffered && state.kind !== "complete") return null;
  return (
    <View style={[settingsStyles.section, styles.cards]}>
      <SettingsCard>
        <SettingsRow
          label={t("settings.host.daemon.update.title")}
          hint={isOffered ? `${hint}\n${t("settings.host.daemon.update.versions", versions)}` : hint}
        >
          <Button
            size="sm"
            variant="outline"
            leftIcon={ArrowUpToLine}
            disabled={isDesktopManaged || state.kind === "updating" || state.kind === "complete" || !isConnected}
            onPress={() => void run(update)}
          >
            {t(
              `settings.host.daemon.update.${state.kind === "updating" ? (`phase${state.phase}` as const) : "confirm"}`,
            )}
          </Button>
        </SettingsRow>
      </SettingsCard>
      {state.kind === "complete" && (
        <Alert
          size="sm"
          variant="success"
          title={t("desktop.daemon.lifecycle.workerUpdated", { version: state.version })}
          description={t("desktop.daemon.lifecycle.supervisorRefresh")}
        />
      )}
      {state.kind === "failed" && <Alert size="sm" variant="error" title={state.title} description={state.message} />}
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({ cards: { gap: spacing[3] } }));
