/*
 * Asks for an SSH target in one text field and connects to it from within the shared dialog frame.
 * The frame's button and the keyboard's done key both lead to submit, which checks the text before
 * an attempt starts. The attempt probes and saves the host, and its outcome either closes the
 * dialog or appears as the frame's error.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { parseSshTransportUri, type SshTarget } from "@/host-runtime/addresses/ssh-target";
import { DaemonConnectionTestError } from "@/host-runtime/clients/connection-probe";
import { useHostMutations, useHosts } from "@/host-runtime/use-hosts";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { SquareTerminal } from "@/ui/icons";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import {
  ConnectionFormModal,
  useConnectionAttempt,
  useSubmitButton,
  type AddHostFormProps,
} from "./connection-form-modal";
import { toSavedHostInfo, type SavedHostInfo } from "./saved-host-info";

/** Adds a host that the desktop shell reaches over SSH. */
export function AddRemoteSshHostModal({ onSaved, ...dialog }: AddHostFormProps) {
  const { t } = useTranslation();
  return (
    <ConnectionFormModal
      {...dialog}
      title={t("pairing.remoteSsh.title")}
      helper={t("pairing.remoteSsh.helper")}
      icon={SquareTerminal}
      cancelLabel={t("pairing.remoteSsh.actions.cancel")}
      submitLabel={t("pairing.remoteSsh.actions.connect")}
      busyLabel={t("pairing.remoteSsh.actions.connecting")}
    >
      <RemoteSshForm
        onSaved={(host) => {
          // Closes before it reports, so whatever the owner shows next comes after this dialog was
          // told to go.
          dialog.onClose();
          onSaved?.(host);
        }}
      />
    </ConnectionFormModal>
  );
}

/**
 * Has to stand inside ConnectionFormModal, because the attempt and the button's handler come from
 * its context and the hooks throw without it.
 */
function RemoteSshForm({ onSaved }: { onSaved: (host: SavedHostInfo) => void }) {
  const { t } = useTranslation();
  const hosts = useHosts();
  const { probeAndUpsertRemoteSshConnection } = useHostMutations();
  const isCompact = useIsCompactFormFactor();
  const field = useRef<EditingTextInputHandle>(null);
  const attempt = useConnectionAttempt();
  const { setError } = attempt;

  async function connect(target: SshTarget) {
    let result;
    try {
      result = await probeAndUpsertRemoteSshConnection(target);
    } catch (reason) {
      // A failed probe brings its own message along, while any other error gets the general text
      // about saving.
      return setError(
        reason instanceof DaemonConnectionTestError
          ? t("pairing.remoteSsh.errors.failedToConnect", { detail: reason.message })
          : t("common.errors.unableToSave"),
      );
    }
    // An empty result is no error: the form stays open and nothing is reported.
    if (result) onSaved(toSavedHostInfo(result, hosts));
  }

  function submit() {
    // The input keeps its own text, so it is read at the moment of submitting. Blanks alone count
    // as empty.
    const text = field.current?.getText().trim();
    if (!text) return setError(t("pairing.remoteSsh.errors.targetRequired"));
    let target;
    try {
      target = parseSshTransportUri(text);
    } catch {
      return setError(t("pairing.remoteSsh.errors.invalidTarget"));
    }
    // Runs after both checks, so a missing or malformed target does not make the dialog busy.
    void attempt.run(() => connect(target));
  }
  useSubmitButton(submit);

  return (
    <Field label={t("pairing.remoteSsh.fields.target")}>
      <FormTextInput
        ref={field}
        size={isCompact ? "md" : "sm"}
        // On a small screen its keyboard would hide the rest of the form.
        autoFocus={!isCompact}
        placeholder="ssh://user@host"
        autoCapitalize="none"
        autoCorrect={false}
        editable={!attempt.isBusy}
        returnKeyType="done"
        onSubmitEditing={() => attempt.unlessBusy(submit)}
      />
    </Field>
  );
}
