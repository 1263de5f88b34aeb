/*
 * Turns the state of a host's connection into a notice with the fitting remedy: try again, accept
 * the other daemon or enter a password. `resolveHostAbsence` reduces the snapshot to one kind of
 * absence, `Notice` picks texts and actions for it, and `Line` lays them out in an alert. The
 * buttons don't change the notice themselves; they call the host runtime, and the notice follows
 * when the snapshot does. A refused workspace list has its own notice, drawn from a separate
 * error.
 */
import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostRuntimeSnapshot, useHostRuntimeWorkspaceDirectoryError } from "@/host-runtime/use-host-runtime";
import { useHostMutations, useHostName } from "@/host-runtime/use-hosts";
import { AfterAMoment } from "@/ui/after-a-moment";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { RotateCw } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { resolveHostAbsence, type HostAbsence } from "./host-absence";

interface Props {
  serverId: string;
  /** What the person should know here while the host is away. */
  hint?: string;
}

/** Says that a host is away, and why, with what can be done about it. Leaves out what is over within a moment. */
export function HostAbsenceNotice({ serverId, hint }: Props) {
  // One kind is chosen even when several apply. A snapshot with both an `authFailureReason` and an
  // `otherDaemon` gives `refusing`, so the password form is shown and not the button to accept.
  const absence = resolveHostAbsence(useHostRuntimeSnapshot(serverId));
  const host = useHostName(serverId);
  if (!absence) return null;
  return (
    <AfterAMoment>
      <Notice serverId={serverId} host={host} absence={absence} hint={hint} />
    </AfterAMoment>
  );
}

/**
 * Only `connecting`, `offline` and `refusing` show the caller's hint. `offline` has a text of its
 * own to fall back on, while `incompatible` and `replaced` always explain themselves.
 */
function Notice({ serverId, host, absence, hint }: Props & { host: string; absence: HostAbsence }) {
  const { t } = useTranslation();
  switch (absence.kind) {
    case "connecting":
      return <Line title={t("hostAbsence.connecting", { host })} hint={hint} />;
    case "offline":
      return (
        <Line isBad title={t("hostAbsence.offline", { host })} hint={hint ?? t("hostAbsence.offlineHint")}>
          <RetryButton serverId={serverId} />
        </Line>
      );
    // The title is borrowed from pairing, where it names an endpoint; here the host's name fills
    // that place.
    case "incompatible":
      return (
        <Line
          isBad
          title={t("pairing.direct.errors.failedToConnect", { endpoint: host })}
          hint={t("pairing.direct.errors.incompatible")}
        >
          <RetryButton serverId={serverId} />
        </Line>
      );
    case "replaced":
      return (
        <Line isBad title={t("hostAbsence.otherDaemon", { host })} hint={t("hostAbsence.otherDaemonHint")}>
          <RetryButton serverId={serverId} />
          <AcceptButton serverId={serverId} />
        </Line>
      );
    // The reason is part of the translation key, so a new `DaemonAuthFailureReason` also needs a
    // text under `hostAbsence`.
    case "refusing":
      return (
        <Line isBad title={t(`hostAbsence.${absence.reason}`, { host })} hint={hint}>
          <PasswordForm serverId={serverId} host={host} />
        </Line>
      );
  }
}

/** Says that a host is there, but could not tell of its workspaces: what is listed of them may be out of date. */
export function RefusedListNotice({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const host = useHostName(serverId);
  const reason = useHostRuntimeWorkspaceDirectoryError(serverId);
  if (reason === null) return null;
  return (
    <AfterAMoment>
      <Line isBad title={t("hostAbsence.listRefused", { host })} hint={t("hostAbsence.listRefusedHint", { reason })} />
    </AfterAMoment>
  );
}

interface LineProps {
  title: string;
  hint?: string | undefined;
  /**
   * Picks the alert's warning look; without it the line reads as plain news, as for `connecting`.
   */
  isBad?: boolean;
  children?: ReactNode;
}

/** The texts, and beside or below them what can be done. */
function Line({ title, hint, isBad = false, children }: LineProps) {
  return (
    <Alert
      size="sm"
      variant={isBad ? "warning" : "default"}
      description={
        <View style={styles.line}>
          <View style={styles.texts}>
            <Text style={styles.title}>{title}</Text>
            {hint && <Text style={styles.hint}>{hint}</Text>}
          </View>
          {children && <View style={styles.actions}>{children}</View>}
        </View>
      }
    />
  );
}

/**
 * A button to try again, for places that already say that the host is away. Shows nothing while the host is being
 * reached, or when another try would not be enough.
 */
export function HostRetry({ serverId }: { serverId: string }) {
  // For any other kind, or none, the comparison yields false, which React renders as nothing.
  const absence = resolveHostAbsence(useHostRuntimeSnapshot(serverId));
  return absence?.kind === "offline" && <RetryButton serverId={serverId} />;
}

/** In milliseconds. Most failures come at once: shown any shorter, the attempt would not be noticed. */
const SHOWN_MS = 400;

function RetryButton({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const [isTrying, setTrying] = useState(false);
  // The probe and the timer run side by side, so the wait is the longer of the two and not their
  // sum: a probe of 50 ms shows as 400 ms, one of 3 seconds as 3 seconds.
  async function retry() {
    setTrying(true);
    const isSeen = new Promise<void>((resolve) => setTimeout(resolve, SHOWN_MS));
    await Promise.all([getHostRuntimeStore().runProbeCycleNow(serverId), isSeen]);
    setTrying(false);
  }
  return (
    <Button size="sm" variant="outline" leftIcon={RotateCw} loading={isTrying} onPress={() => void retry()}>
      {t("common.actions.retry")}
    </Button>
  );
}

/**
 * When accepting succeeds, the button is left loading on purpose, as it goes away with the notice
 * once the snapshot is no longer `replaced`. An answer of false or an error makes it pressable
 * again, and the error is also shown as a toast.
 */
function AcceptButton({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const { acceptOtherDaemon } = useHostMutations();
  const [isConnecting, setConnecting] = useState(false);
  async function accept() {
    setConnecting(true);
    try {
      if (!(await acceptOtherDaemon(serverId))) setConnecting(false);
    } catch (error) {
      toast.error(toErrorMessage(error));
      setConnecting(false);
    }
  }
  return (
    <Button size="sm" variant="default" loading={isConnecting} onPress={() => void accept()}>
      {t("hostAbsence.acceptOtherDaemon")}
    </Button>
  );
}

function PasswordForm({ serverId, host }: { serverId: string; host: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const { setHostPassword } = useHostMutations();
  // The text stays in the field and is read only on submit, so typing renders nothing anew and no
  // state holds the password.
  const field = useRef<EditingTextInputHandle>(null);
  // Serves both the button and the keyboard's submit. An empty field sends nothing, and a failure
  // to set the password ends in a toast.
  function connect() {
    const password = field.current?.getText();
    if (password) setHostPassword(serverId, password).catch((error: unknown) => toast.error(toErrorMessage(error)));
  }
  return (
    <View style={styles.form}>
      <View style={styles.field}>
        <FormTextInput
          ref={field}
          size="sm"
          secureTextEntry
          accessibilityLabel={t("pairing.hostPassword.title", { host })}
          placeholder={t("pairing.hostPassword.label")}
          onSubmitEditing={connect}
        />
      </View>
      <Button size="sm" variant="default" onPress={connect}>
        {t("hostAbsence.connect")}
      </Button>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  line: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: spacing[2] },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 180, minWidth: 0 },
  title: { color: colors.foreground, ...text.bodyStrong },
  hint: { color: colors.foregroundMuted, ...text.caption },
  actions: { flexDirection: "row", flexShrink: 1, gap: spacing[2] },
  form: { flexDirection: "row", flexShrink: 1, alignItems: "center", gap: spacing[2] },
  field: { flexShrink: 1, width: 180 },
}));
