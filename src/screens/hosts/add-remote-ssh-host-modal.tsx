import { useEffect, useImperativeHandle, useRef, type Ref } from "react";
import { useTranslation } from "react-i18next";
import { parseSshTransportUri, type SshTarget } from "@/host-runtime/addresses/ssh-target";
import { DaemonConnectionTestError } from "@/host-runtime/clients/connection-probe";
import { useHostMutations, useHosts } from "@/host-runtime/use-hosts";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { SquareTerminal } from "@/ui/icons";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { AddHostFormProps } from "./add-host-modal";
import { ConnectionForm, ConnectionFormFooter } from "./connection-form-parts";
import { toSavedHostInfo, type SavedHostInfo } from "./saved-host-info";
import { useOpenings } from "./use-openings";
import { useSingleAttempt, type SingleAttempt } from "./use-single-attempt";

/** Adds a host that the desktop shell reaches over SSH. */
export function AddRemoteSshHostModal({ visible, onClose, onCancel = onClose, onSaved }: AddHostFormProps) {
  const { t } = useTranslation();
  const attempt = useSingleAttempt();
  const submit = useRef<() => void>(null);
  return (
    <AdaptiveModalSheet
      header={{ title: t("pairing.remoteSsh.title") }}
      visible={visible}
      onClose={() => attempt.unlessBusy(onClose)}
      footer={
        <ConnectionFormFooter
          attempt={attempt}
          submit={submit}
          icon={SquareTerminal}
          cancelLabel={t("pairing.remoteSsh.actions.cancel")}
          submitLabel={t("pairing.remoteSsh.actions.connect")}
          busyLabel={t("pairing.remoteSsh.actions.connecting")}
          onCancel={onCancel}
        />
      }
    >
      <RemoteSshForm
        key={useOpenings(visible)}
        attempt={attempt}
        submit={submit}
        onSaved={(host) => {
          onClose();
          onSaved?.(host);
        }}
      />
    </AdaptiveModalSheet>
  );
}

interface FormProps {
  attempt: SingleAttempt;
  /** Gets what the button below the form does. */
  submit: Ref<() => void>;
  onSaved: (host: SavedHostInfo) => void;
}

function RemoteSshForm({ attempt, submit: submitRef, onSaved }: FormProps) {
  const { t } = useTranslation();
  const hosts = useHosts();
  const { probeAndUpsertRemoteSshConnection } = useHostMutations();
  const isCompact = useIsCompactFormFactor();
  const field = useRef<EditingTextInputHandle>(null);
  const { setError } = attempt;
  useEffect(() => setError(""), [setError]);

  async function connect(target: SshTarget) {
    let result;
    try {
      result = await probeAndUpsertRemoteSshConnection(target);
    } catch (reason) {
      return setError(
        reason instanceof DaemonConnectionTestError
          ? t("pairing.remoteSsh.errors.failedToConnect", { detail: reason.message })
          : t("common.errors.unableToSave"),
      );
    }
    onSaved(toSavedHostInfo(result, hosts));
  }

  function submit() {
    const text = field.current?.getText().trim();
    if (!text) return setError(t("pairing.remoteSsh.errors.targetRequired"));
    let target;
    try {
      target = parseSshTransportUri(text);
    } catch {
      return setError(t("pairing.remoteSsh.errors.invalidTarget"));
    }
    void attempt.run(() => connect(target));
  }
  useImperativeHandle(submitRef, () => submit);

  return (
    <ConnectionForm helper={t("pairing.remoteSsh.helper")}>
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
    </ConnectionForm>
  );
}
