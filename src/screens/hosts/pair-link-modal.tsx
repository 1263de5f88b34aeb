import { useEffect, useImperativeHandle, useRef, useState, type Ref } from "react";
import { useTranslation } from "react-i18next";
import { Alert } from "react-native";
import { isConnectionLink } from "@/host-runtime/addresses/is-connection-link";
import { parseOfferConnectionUrl } from "@/host-runtime/addresses/pairing-link";
import { getConnectionAuthFailureReason } from "@/host-runtime/clients/connection-probe";
import { useHostMutations, useHosts } from "@/host-runtime/use-hosts";
import { PAIRING_LINK_EXAMPLE } from "@/navigation/product-pages";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { Link } from "@/ui/icons";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { AddHostFormProps } from "./add-host-modal";
import { ConnectionForm, ConnectionFormFooter } from "./connection-form-parts";
import { PairingTargetTracker } from "./pairing-target-tracker";
import { toSavedHostInfo, type SavedHostInfo } from "./saved-host-info";
import { useOpenings } from "./use-openings";
import { useSingleAttempt, type SingleAttempt } from "./use-single-attempt";

interface Start {
  initialUrl?: string | undefined;
  /** The daemon has said already that it wants one. */
  initialPasswordRequired?: boolean | undefined;
}

/** Adds a host by the link that it shows, through a relay. */
export function PairLinkModal({
  visible,
  initialUrl = "",
  initialPasswordRequired = false,
  onClose,
  onCancel = onClose,
  onSaved,
}: AddHostFormProps & Start) {
  const { t } = useTranslation();
  const attempt = useSingleAttempt();
  const submit = useRef<() => void>(null);
  return (
    <AdaptiveModalSheet
      header={{ title: t("pairing.link.title") }}
      visible={visible}
      onClose={() => attempt.unlessBusy(onClose)}
      footer={
        <ConnectionFormFooter
          attempt={attempt}
          submit={submit}
          icon={Link}
          cancelLabel={t("pairing.link.actions.cancel")}
          submitLabel={t("pairing.link.actions.pair")}
          busyLabel={t("pairing.link.actions.pairing")}
          onCancel={onCancel}
        />
      }
    >
      <PairLinkModalContent
        key={useOpenings(visible)}
        initialUrl={initialUrl}
        initialPasswordRequired={initialPasswordRequired}
        attempt={attempt}
        submit={submit}
        onSaved={(host) => {
          onSaved?.(host);
          onClose();
        }}
      />
    </AdaptiveModalSheet>
  );
}

interface ContentProps extends Required<Start> {
  attempt: SingleAttempt;
  /** Gets what the button below the form does. */
  submit: Ref<() => void>;
  onSaved: (host: SavedHostInfo) => void;
}

function PairLinkModalContent({
  initialUrl,
  initialPasswordRequired,
  attempt,
  submit: submitRef,
  onSaved,
}: ContentProps) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const hosts = useHosts();
  const { probeAndUpsertConnectionFromOfferUrl } = useHostMutations();
  const [link, setLink] = useState(initialUrl ?? "");
  const [tracker] = useState(() => new PairingTargetTracker(initialUrl));
  const [password, setPassword] = useState("");
  const [isPasswordRequired, setPasswordRequired] = useState(initialPasswordRequired);
  const { setError } = attempt;
  useEffect(() => setError(""), [setError]);

  function editLink(text: string) {
    if (tracker.changeUrl(text)) {
      setPassword("");
      setPasswordRequired(false); // The field goes, and its text with it.
      setError("");
    }
    setLink(text);
  }

  async function pair() {
    let result;
    try {
      result = await probeAndUpsertConnectionFromOfferUrl(link.trim(), password || undefined);
    } catch (reason) {
      const message = reason instanceof Error ? reason.message : t("pairing.link.errors.unableToPair");
      setError(message);
      if (getConnectionAuthFailureReason(reason)) setPasswordRequired(true);
      else if (!isCompact) Alert.alert(t("pairing.link.alert.failedTitle"), message);
      return;
    }
    if (result) onSaved(toSavedHostInfo(result, hosts));
  }

  function submit() {
    if (!link.trim()) return setError(t("pairing.link.errors.required"));
    if (!isConnectionLink(link.trim())) return setError(t("pairing.link.errors.missingOffer"));
    void attempt.run(pair);
  }
  useImperativeHandle(submitRef, () => submit);

  return (
    <ConnectionForm helper={t("pairing.link.helper")}>
      <Field label={t("pairing.link.label")}>
        <FormTextInput
          initialValue={initialUrl}
          placeholder={PAIRING_LINK_EXAMPLE}
          autoFocus
          autoCapitalize="none"
          autoCorrect={false}
          keyboardType="url"
          editable={!attempt.isBusy}
          onChangeText={editLink}
          onSubmitEditing={() => attempt.unlessBusy(submit)}
        />
      </Field>
      {isPasswordRequired && (
        <Field label={t("pairing.hostPassword.title", { host: parsedHostLabel(link) })}>
          <FormTextInput
            accessibilityLabel={t("pairing.hostPassword.label")}
            secureTextEntry
            editable={!attempt.isBusy}
            onChangeText={setPassword}
            onSubmitEditing={() => attempt.unlessBusy(submit)}
          />
        </Field>
      )}
    </ConnectionForm>
  );
}

function parsedHostLabel(link: string): string {
  try {
    return parseOfferConnectionUrl(link).offer.serverId;
  } catch {
    return "host";
  }
}
