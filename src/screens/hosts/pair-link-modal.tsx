/*
 * Shows a dialog with a field for a pairing link and, if the daemon asks for one, a password
 * field. Submitting checks the text first, then probes and saves the host through the host
 * mutations. A refusal for want of the right password opens the password field for another try,
 * while other failures are only explained. The link, the password and the tracked target belong
 * together: an edit that aims at another daemon drops the password. On success the caller gets the
 * saved host, and then the dialog closes.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { showAlert } from "@/device/show-alert";
import { parseOfferConnectionUrl } from "@/host-runtime/addresses/pairing-link";
import { DaemonConnectionTestError, getConnectionAuthFailureReason } from "@/host-runtime/clients/connection-probe";
import { useHostMutations, useHosts } from "@/host-runtime/use-hosts";
import { PAIRING_LINK_EXAMPLE } from "@/navigation/product-pages";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { Link } from "@/ui/icons";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { buildConnectionFailureCopy, formatConnectionFailure } from "./connection-failure";
import {
  ConnectionFormModal,
  useConnectionAttempt,
  useSubmitButton,
  type AddHostFormProps,
} from "./connection-form-modal";
import { buildRelayConnectionLabels } from "./direct-connection-labels";
import { PairingTargetTracker, pairingTarget } from "./pairing-target-tracker";
import { toSavedHostInfo, type SavedHostInfo } from "./saved-host-info";

interface Start {
  initialUrl?: string | undefined;
  /** The daemon has said already that it wants one. */
  initialPasswordRequired?: boolean | undefined;
}

/** Adds a host by the link that it shows, through a relay. */
export function PairLinkModal({
  initialUrl = "",
  initialPasswordRequired = false,
  onSaved,
  ...dialog
}: AddHostFormProps & Start) {
  const { t } = useTranslation();
  return (
    <ConnectionFormModal
      {...dialog}
      title={t("pairing.link.title")}
      helper={t("pairing.link.helper")}
      icon={Link}
      cancelLabel={t("pairing.link.actions.cancel")}
      submitLabel={t("pairing.link.actions.pair")}
      busyLabel={t("pairing.link.actions.pairing")}
    >
      <PairLinkModalContent
        initialUrl={initialUrl}
        initialPasswordRequired={initialPasswordRequired}
        onSaved={(host) => {
          // The caller hears of the host before the dialog is told to close. A failed attempt
          // reaches neither call, so the form stays open with what was typed.
          onSaved?.(host);
          dialog.onClose();
        }}
      />
    </ConnectionFormModal>
  );
}

interface ContentProps extends Required<Start> {
  onSaved: (host: SavedHostInfo) => void;
}

function PairLinkModalContent({ initialUrl, initialPasswordRequired, onSaved }: ContentProps) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const hosts = useHosts();
  const { probeAndUpsertConnectionFromOfferUrl } = useHostMutations();
  const labels = buildRelayConnectionLabels(t);
  const [link, setLink] = useState(initialUrl ?? "");
  // One tracker for the life of the form: it must remember the last target between edits, and
  // changing it needs no new drawing.
  const [tracker] = useState(() => new PairingTargetTracker(initialUrl));
  const [password, setPassword] = useState("");
  // True from the start when the caller knows already; otherwise a refused attempt turns it on.
  const [isPasswordRequired, setPasswordRequired] = useState(initialPasswordRequired);
  const attempt = useConnectionAttempt();
  const { setError } = attempt;

  function editLink(text: string) {
    // Text that can't be parsed counts as no change, so a half-edited link keeps the password.
    // Going from desk with key k to desk with another key clears it; the same daemon through
    // another relay does not.
    if (tracker.changeUrl(text)) {
      setPassword("");
      setPasswordRequired(false); // The field goes, and its text with it.
      setError("");
    }
    setLink(text);
  }

  function describeFailure(reason: unknown): string {
    if (!(reason instanceof Error)) return t("pairing.link.errors.unableToPair");
    // The line is not to blame.
    if (!(reason instanceof DaemonConnectionTestError)) return toErrorMessage(reason);
    // Only a failed connection test gets the copy with title and details, since only there does
    // the endpoint explain something.
    const copy = buildConnectionFailureCopy({ endpoint: parsedHostLabel(link), error: reason, labels });
    return formatConnectionFailure(copy, labels);
  }

  async function pair() {
    let result;
    try {
      // An empty password is passed as undefined, so that the first try goes out as one without a
      // password.
      result = await probeAndUpsertConnectionFromOfferUrl(link.trim(), password || undefined);
    } catch (reason) {
      // Must be told apart from other failures before the message is built: a refusal is answered
      // by typing a password, not by mending the connection.
      const isRefused = getConnectionAuthFailureReason(reason) !== null;
      const message = isRefused ? toErrorMessage(reason) : describeFailure(reason);
      setError(message);
      // On a wide layout other failures also raise an alert; on a compact one the form's own error
      // is all.
      if (isRefused) setPasswordRequired(true);
      else if (!isCompact) showAlert({ title: t("pairing.link.alert.failedTitle"), message });
      return;
    }
    // Without a result the form stays as it is. The hosts are those of the drawing in which the
    // attempt began, so a host that this attempt has just added still counts as new.
    if (result) onSaved(toSavedHostInfo(result, hosts));
  }

  function submit() {
    // Blank text and text that isn't a link get different messages, and neither starts an attempt.
    // Three spaces end here, half a link on the next line.
    if (!link.trim()) return setError(t("pairing.link.errors.required"));
    if (!pairingTarget(link)) return setError(t("pairing.link.errors.missingOffer"));
    void attempt.run(pair);
  }
  useSubmitButton(submit);

  return (
    <>
      <Field label={t("pairing.link.label")}>
        <FormTextInput
          initialValue={initialUrl}
          placeholder={PAIRING_LINK_EXAMPLE}
          autoFocus={!initialPasswordRequired}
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
            autoFocus
            editable={!attempt.isBusy}
            onChangeText={setPassword}
            onSubmitEditing={() => attempt.unlessBusy(submit)}
          />
        </Field>
      )}
    </>
  );
}

function parsedHostLabel(link: string): string {
  try {
    // This also runs while the password field is drawn, so a link that doesn't parse must give a
    // plain word and not throw.
    const { hostname, serverId } = parseOfferConnectionUrl(link).offer;
    return hostname || serverId;
  } catch {
    return "host";
  }
}
