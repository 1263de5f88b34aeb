/*
 * Collects a host's address, port, encryption and password, then connects by those fields or by a
 * relay link typed in the advanced line. The draft holds the values while the inputs keep their
 * own texts, so values set by code reach them through a reset count. Opening the advanced line
 * writes the draft out as one address, and closing it reads that address back. Submitting first
 * checks that the password was typed for the current target. Progress and errors go to the attempt
 * of the surrounding ConnectionFormModal, without which the form cannot render.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isConnectionLink } from "@/host-runtime/addresses/is-connection-link";
import { isLoopbackHost } from "@/host-runtime/addresses/endpoint";
import { getConnectionAuthFailureReason } from "@/host-runtime/clients/connection-probe";
import { useDoesPageWantPassword, useHostMutations, useHosts } from "@/host-runtime/use-hosts";
import { isPageSecure } from "@/device/is-page-secure";
import { showAlert } from "@/device/show-alert";
import { ariaState } from "@/ui/controls/aria-state";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { IconButton } from "@/ui/controls/icon-button";
import { pressWithSpace } from "@/ui/controls/press-with-space";
import { Check, ChevronDown, ChevronRight, Eye, EyeOff } from "@/ui/icons";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { ICON_SIZE } from "@/ui/theme/scales";
import { accentForeground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { buildConnectionFailureCopy, formatConnectionFailure } from "./connection-failure";
import { useConnectionAttempt, useSubmitButton } from "./connection-form-modal";
import {
  buildConnectionUriFromDraft,
  draftFromConnectionUri,
  emptyDirectConnectionDraft,
  prepareDirectConnection,
  suggestFirstHost,
  takePageAddressApart,
  type DirectConnectionDraft,
} from "./direct-connection";
import { buildDirectConnectionLabels } from "./direct-connection-labels";
import { PairingTargetTracker } from "./pairing-target-tracker";
import { toSavedHostInfo, type SavedHostInfo } from "./saved-host-info";

/** Of the links, only a relay's connection is submitted from here: a pairing link has a form of its own. */
const isRelayConnection = (text: string) => isConnectionLink(text.trim()) && !text.includes("#offer=");

export function DirectConnectionForm({ onSaved }: { onSaved: (host: SavedHostInfo) => void }) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const hosts = useHosts();
  const { probeAndUpsertDirectConnection, probeAndUpsertConnectionFromOfferUrl } = useHostMutations();
  const labels = buildDirectConnectionLabels(t);

  const attempt = useConnectionAttempt();
  const { setError } = attempt;
  const portInput = useRef<EditingTextInputHandle>(null);
  const passwordInput = useRef<EditingTextInputHandle>(null);
  // The initializer runs once, on mounting. Hosts that arrive later do not overwrite what has been
  // typed.
  const [draft, setDraft] = useState(() => (hosts.length === 0 ? suggestFirstHost() : emptyDirectConnectionDraft));
  // The hook stands left of the && so that it runs on every render, as React requires. When this
  // is true, the password field takes the focus from the host field and loses its "optional"
  // placeholder.
  const wantsPassword = useDoesPageWantPassword() && hosts.length === 0;
  const [uri, setUri] = useState("");
  const [isAdvanced, setAdvanced] = useState(false);
  const [isPasswordShown, setPasswordShown] = useState(false);
  /** The fields keep their own texts. A new count puts the draft's into them. */
  const [resets, setResets] = useState(0);
  // Kept in state so that the same tracker sees each change of the line until the line is opened
  // anew.
  const [tracker, setTracker] = useState(() => new PairingTargetTracker("", true));
  // Records what the password was typed for, which submit compares with the target at that time.
  const [passwordTarget, setPasswordTarget] = useState<"fields" | "link">("fields");
  // Derived on each render and not stored, so closing the advanced line switches back to the
  // fields at once.
  const target = isAdvanced && isRelayConnection(uri) ? "link" : "fields";

  // Merges into the latest draft, so two changes in the same event do not undo each other.
  const type = (change: Partial<DirectConnectionDraft>) => setDraft((current) => ({ ...current, ...change }));
  const toggleTls = () => type({ useTls: !draft.useTls });
  // For values that the user has not typed into the fields. Changing the draft alone would leave
  // the old text on screen, since the inputs take a new text just when the count changes, for
  // example from 0 to 1.
  function putIntoFields(change: Partial<DirectConnectionDraft>) {
    type(change);
    setResets((count) => count + 1);
  }

  function typeUri(text: string) {
    // When the tracker answers true, the password and the error belong to the earlier address and
    // are dropped. The address line itself keeps the text being typed.
    if (tracker.changeUrl(text)) {
      putIntoFields({ password: "" });
      setError("");
    }
    setUri(text);
  }

  function openAdvanced() {
    setTracker(new PairingTargetTracker("", true));
    // The address includes the password, so that closing the line can restore all fields. A draft
    // that makes no valid address, such as one without a host, opens an empty line.
    setUri(readOr("", () => buildConnectionUriFromDraft(draft, labels)));
    setError("");
    setAdvanced(true);
  }

  function closeAdvanced() {
    // Text that cannot be read as an address leaves the fields as they were. Otherwise all of them
    // are replaced, and the password now counts as typed for the fields.
    const typed = readOr(undefined, () => draftFromConnectionUri(uri));
    if (typed) {
      putIntoFields(typed);
      setPasswordTarget("fields");
    }
    setError("");
    setAdvanced(false);
  }

  // Also what the done key in the address line does: it applies the line to the fields and does
  // not connect.
  const toggleAdvanced = () => attempt.unlessBusy(isAdvanced ? closeAdvanced : openAdvanced);

  async function connectByLink() {
    try {
      // The link is trimmed but the password is not, as spaces may be part of it. An empty
      // password is passed as undefined.
      const result = await probeAndUpsertConnectionFromOfferUrl(uri.trim(), draft.password || undefined);
      if (result) onSaved(toSavedHostInfo(result, hosts));
    } catch (reason) {
      setError(reason instanceof Error ? reason.message : labels.invalidConnection);
    }
  }

  async function connectByAddress() {
    let connection;
    try {
      // Throws an error with a translated message when the host or the port is wrong, before any
      // network traffic.
      connection = prepareDirectConnection(draft, labels);
    } catch (reason) {
      return setError(reason instanceof Error ? reason.message : labels.invalidConnection);
    }
    // The address for messages is separate from the endpoint that is dialled, and it leaves the
    // password out.
    const { uri: shownAddress, endpoint, useTls, password } = connection;
    if (isPageSecure() && !useTls && !isLoopbackHost(takePageAddressApart(draft).host.trim())) {
      return setError(t("pairing.direct.errors.pageNeedsTls"));
    }
    try {
      // The password key is left out altogether when there is no password.
      const result = await probeAndUpsertDirectConnection({ endpoint, useTls, ...(password && { password }) });
      if (result) onSaved(toSavedHostInfo(result, hosts));
    } catch (reason) {
      const copy = buildConnectionFailureCopy({ endpoint: shownAddress, error: reason, labels });
      const message = formatConnectionFailure(copy, labels);
      setError(message);
      // After a refused login the password is what needs another try, so the cursor goes there.
      if (getConnectionAuthFailureReason(reason)) passwordInput.current?.focus();
      // Larger screens get an alert on top of the error in the dialog.
      if (!isCompact) showAlert({ title: t("pairing.direct.errors.failedTitle"), message });
    }
  }

  function submit() {
    // Keeps a password from going to a host it was not meant for. Typed for the fields, then
    // followed by a relay link in the advanced line, it is cleared and the user is told. The next
    // press goes ahead without a password unless a new one is typed.
    if (draft.password && passwordTarget !== target) {
      putIntoFields({ password: "" });
      return setError(t("pairing.direct.errors.otherPassword"));
    }
    // Neither function lets a failed probe escape, as both turn it into the attempt's error, so
    // the promise can be left alone.
    void attempt.run(target === "link" ? connectByLink : connectByAddress);
  }
  // Registered again on each render, so the dialog's button runs a submit that sees the current
  // draft and target.
  useSubmitButton(submit);

  const { host, useTls } = takePageAddressApart(draft);
  // Shows the hint that traffic can be read on the way. An empty host has no traffic yet, and
  // loopback traffic stays on the machine.
  const isReadable = !useTls && host.trim() !== "" && !isLoopbackHost(host.trim());
  const isEditable = !attempt.isBusy;
  // Shared by all four inputs. The address line overrides resetKey with undefined, because typeUri
  // can raise the count in the middle of typing, and a reset would then disturb the text there.
  const addressInput = { autoCapitalize: "none", autoCorrect: false, editable: isEditable, resetKey: resets } as const;
  return (
    <>
      <View style={styles.address}>
        <View style={styles.host}>
          <Field label={t("pairing.direct.fields.host")}>
            <FormTextInput
              {...addressInput}
              initialValue={draft.host}
              placeholder="localhost"
              // On a small screen its keyboard would hide the rest of the form.
              autoFocus={!isCompact && !wantsPassword}
              keyboardType="url"
              returnKeyType="next"
              onChangeText={(text) => type({ host: text })}
              onSubmitEditing={() => portInput.current?.focus()}
            />
          </Field>
        </View>
        <View style={styles.port}>
          <Field label={t("pairing.direct.fields.port")}>
            <FormTextInput
              ref={portInput}
              {...addressInput}
              initialValue={draft.port}
              placeholder="6767"
              keyboardType="number-pad"
              returnKeyType="done"
              onChangeText={(text) => type({ port: text })}
              onSubmitEditing={() => attempt.unlessBusy(submit)}
            />
          </Field>
        </View>
      </View>
      <View style={styles.security}>
        <Pressable
          role="checkbox"
          {...ariaState({ checked: draft.useTls, disabled: attempt.isBusy })}
          disabled={attempt.isBusy}
          onPress={toggleTls}
          onKeyDown={attempt.isBusy ? undefined : pressWithSpace(toggleTls)}
          style={styles.checkboxRow}
        >
          <View style={[styles.box, draft.useTls && styles.boxOn]}>
            {draft.useTls && <ThemedIcon icon={Check} size={ICON_SIZE.xs} color={accentForeground} />}
          </View>
          <Text style={styles.checkboxLabel}>{t("pairing.direct.fields.useSsl")}</Text>
        </Pressable>
        {isReadable && <Text style={styles.hint}>{t("pairing.direct.readable")}</Text>}
      </View>
      <Field label={wantsPassword ? t("pairing.hostPassword.label") : t("pairing.direct.fields.password")}>
        <View style={styles.password}>
          <FormTextInput
            ref={passwordInput}
            {...addressInput}
            style={styles.passwordField}
            initialValue={draft.password}
            placeholder={wantsPassword ? undefined : t("pairing.direct.fields.optional")}
            autoFocus={wantsPassword}
            secureTextEntry={!isPasswordShown}
            returnKeyType="done"
            onChangeText={(password) => {
              type({ password });
              // Tied to the target at the time of typing, so a later change of target can be
              // noticed on submitting.
              setPasswordTarget(target);
            }}
            onSubmitEditing={() => attempt.unlessBusy(submit)}
          />
          <IconButton
            icon={isPasswordShown ? EyeOff : Eye}
            label={t(`pairing.direct.passwordVisibility.${isPasswordShown ? "hide" : "show"}`)}
            disabled={attempt.isBusy}
            onPress={() => setPasswordShown((isShown) => !isShown)}
          />
        </View>
      </Field>
      <Pressable
        role="button"
        accessibilityLabel={t(`pairing.direct.advanced.${isAdvanced ? "hide" : "show"}`)}
        {...ariaState({ expanded: isAdvanced, disabled: attempt.isBusy })}
        disabled={attempt.isBusy}
        onPress={toggleAdvanced}
        style={styles.advanced}
      >
        <ThemedIcon icon={isAdvanced ? ChevronDown : ChevronRight} size={ICON_SIZE.sm} color={foregroundMuted} />
        <Text style={styles.advancedLabel}>{t("pairing.direct.advanced.label")}</Text>
      </Pressable>
      {isAdvanced && (
        <FormTextInput
          {...addressInput}
          // What the field above hides must not be read here.
          secureTextEntry={!isPasswordShown && /password(=|%3d)./i.test(uri)}
          resetKey={undefined}
          initialValue={uri}
          accessibilityLabel={t("pairing.direct.fields.connectionUri")}
          placeholder="tcp://localhost:6767?ssl=true"
          keyboardType="url"
          returnKeyType="done"
          onChangeText={typeUri}
          onSubmitEditing={toggleAdvanced}
        />
      )}
    </>
  );
}

/**
 * Treats whatever the reader throws as text that is still being typed. It works for synchronous
 * readers alone, as a rejected promise would be returned and not caught.
 */
function readOr<Value, Other>(other: Other, read: () => Value): Value | Other {
  try {
    return read();
  } catch {
    return other; // The text is not complete.
  }
}

/**
 * The port keeps a fixed width of 96 and the host takes the rest of the row, with minWidth 0 so
 * that it can shrink on narrow screens.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  address: { flexDirection: "row", gap: spacing[3] },
  host: { flex: 1, minWidth: 0 },
  port: { width: 96 },
  security: { gap: spacing[1] },
  checkboxRow: { flexDirection: "row", alignItems: "center", alignSelf: "flex-start", gap: spacing[2], minHeight: 32 },
  box: {
    width: 18,
    height: 18,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: borderWidth[1],
    borderColor: colors.foregroundExtraMuted,
    borderRadius: borderRadius.sm,
  },
  boxOn: { backgroundColor: colors.accent, borderColor: colors.accent },
  checkboxLabel: { color: colors.foreground, ...text.body },
  hint: { color: colors.foregroundMuted, ...text.caption },
  password: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  passwordField: { flex: 1 },
  advanced: { flexDirection: "row", alignItems: "center", alignSelf: "flex-start", gap: spacing[1], minHeight: 32 },
  advancedLabel: { color: colors.foregroundMuted, ...text.body },
}));
