/*
 * Shows the sheet in which a profile is made or changed and hands the result to onSave. The outer
 * component turns a request into a keyed inner one, which draws the state of a form model and
 * passes what is typed or chosen to that model's setters. Saving reads the value from the model,
 * locks the form, then closes it on success or unlocks it with a message on failure. The provider
 * comes first: model, mode, thinking and features stay hidden until one is chosen.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { SelectField } from "@/ui/select-field/select-field";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { SheetButtons } from "@/ui/sheets/sheet-buttons";
import { useOpening } from "@/ui/sheets/use-opening";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { AgentProfileFields } from "../profile-list";
import { AgentProfileAppearanceField } from "./agent-profile-appearance-field";
import { AgentProfileFeatureRow } from "./agent-profile-feature-row";
import type { AgentProfileFormInput } from "./profile-form-model";
import { useAgentProfileFormModel } from "./use-agent-profile-form-model";

interface Props {
  serverId: string;
  /** A new one opens the form anew. Null closes it. */
  request: AgentProfileFormInput | null;
  /**
   * Asks the owner to close; called by the cancel button, by the sheet and after a successful
   * save. The form does not hide itself, so the owner has to answer by setting request to null.
   */
  onClose: () => void;
  /** Keeps the form open, with all that was typed, when it fails. */
  onSave: (profile: AgentProfileFields) => Promise<void>;
}

/** Makes and changes profiles. The form stays what it was until it has gone from the screen. */
export function AgentProfileEditModal({ request, ...props }: Props) {
  // The rest that goes into sheet includes visible and onDismiss, which the inner component
  // requires. Another key makes React mount that component anew, so its hooks start over and
  // nothing typed in an earlier opening is carried along.
  const { key, shown, ...sheet } = useOpening(request);
  return shown && <OpenAgentProfileEditModal key={key} input={shown} {...props} {...sheet} />;
}

interface OpenProps extends Omit<Props, "request"> {
  /**
   * Never null, unlike request: the outer component renders nothing until it has something to
   * show.
   */
  input: AgentProfileFormInput;
  visible: boolean;
  onDismiss: () => void;
}

/** With more options than this a list can be searched. */
const FEW = 6;

function OpenAgentProfileEditModal({ serverId, input, visible, onClose, onDismiss, onSave }: OpenProps) {
  const { t } = useTranslation();
  const { model, state } = useAgentProfileFormModel(serverId, input);
  const isCompact = useIsCompactFormFactor();
  // Compact screens get the larger controls.
  const size = isCompact ? "md" : "sm";
  const { isSubmitting, features, submitError } = state;

  // Runs one save from the press to its end. The button does not wait for the promise, so a
  // failure of onSave has to be caught here and turned into form state; otherwise the user would
  // see nothing of it.
  const save = async () => {
    // Read from the model at the moment of the press and not from the rendered state, which may be
    // a step behind. Null means that the form cannot be saved as it stands, for instance with a
    // name of nothing but spaces.
    const { submitValue } = model.getState();
    if (!submitValue) return;
    // The message of an earlier failure goes first, so that it does not stand beside a save that
    // is still running.
    model.setSubmitError(null);
    model.setSubmitting(true);
    try {
      await onSave(submitValue);
      onClose(); // The form stays locked while it fades out, or another press would save it again.
    } catch (error) {
      // Reached on failure, with the form still open. The message is set and the lock lifted, so
      // the user can correct something and press save again; the typed values were not touched.
      model.setSubmitError(toErrorMessage(error));
      model.setSubmitting(false);
    }
  };

  const text = (key: "iconLabel" | "nameLabel" | "notesLabel" | "featuresLabel") =>
    t(`settings.host.agentProfiles.${key}`);
  // Gathers what the three dependent selects have in common. For "model" it gives the label key
  // modelLabel and the test ids agent-profile-model-field and agent-profile-model-trigger. The key
  // for the empty list is passed separately because it does not follow from the kind: "thinking"
  // goes with noThinkingOptions.
  const choice = (kind: "model" | "mode" | "thinking", emptyKey: "noModels" | "noModes" | "noThinkingOptions") => {
    const label = t(`settings.host.agentProfiles.${kind}Label`);
    return {
      label,
      placeholder: label,
      emptyText: t(`settings.host.agentProfiles.${emptyKey}`),
      disabled: isSubmitting,
      size,
      testID: `agent-profile-${kind}-field`,
      triggerTestID: `agent-profile-${kind}-trigger`,
    } as const;
  };
  // While a save runs, the inputs, the cancel button and the sheet's own closing are all blocked.
  // A dependent select appears if it has options or if the profile already holds an id for it:
  // with no models on offer and modelId "gone" the field still shows, so the stored choice stays
  // visible. The model stores "" for nothing chosen, while SelectField is given null, hence the
  // "|| null". A list of six options has no search, one of seven has.
  return (
    <AdaptiveModalSheet
      testID="agent-profile-edit-modal"
      header={{
        title: t(`settings.host.agentProfiles.${input.mode === "edit" ? "editProfileTitle" : "addProfileTitle"}`),
      }}
      visible={visible}
      onClose={onClose}
      isClosable={!isSubmitting}
      onDismiss={onDismiss}
      footer={
        <SheetButtons
          isTight
          error={submitError}
          errorTestID="agent-profile-submit-error"
          cancel={{ disabled: isSubmitting, testID: "agent-profile-cancel-button", onPress: onClose }}
          disabled={!state.canSubmit}
          testID="agent-profile-save-button"
          onPress={() => void save()}
        >
          {t(isSubmitting ? "settings.host.agentProfiles.saving" : "settings.host.agentProfiles.save")}
        </SheetButtons>
      }
    >
      <View style={styles.row}>
        <AgentProfileAppearanceField
          label={text("iconLabel")}
          icon={state.icon}
          color={state.color}
          onChange={model.setAppearance}
          size={size}
          disabled={isSubmitting}
        />
        <View style={styles.name}>
          <Field label={text("nameLabel")} testID="agent-profile-name-field">
            <FormTextInput
              testID="agent-profile-name-input"
              initialValue={state.name}
              onChangeText={model.setName}
              // On a phone the keyboard would cover the form.
              autoFocus={!isCompact}
              placeholder={t("settings.host.agentProfiles.namePlaceholder")}
              autoCapitalize="none"
              autoCorrect={false}
              editable={!isSubmitting}
              size={size}
            />
          </Field>
        </View>
      </View>
      <SelectField
        label={t("settings.host.agentProfiles.providerLabel")}
        value={state.provider || null}
        selectedDisplay={state.providerDisplay}
        options={state.providerOptions}
        onChange={model.setProvider}
        placeholder={t("settings.host.agentProfiles.providerPlaceholder")}
        emptyText={t("settings.host.agentProfiles.noProviders")}
        loading={!state.isCatalogKnown}
        searchable={state.providerOptions.length > FEW}
        disabled={isSubmitting}
        size={size}
        testID="agent-profile-provider-field"
        triggerTestID="agent-profile-provider-trigger"
      />
      {state.provider !== "" && (
        <>
          {(state.modelOptions.length > 0 || state.modelId !== "") && (
            <SelectField
              {...choice("model", "noModels")}
              value={state.modelId || null}
              selectedDisplay={state.modelDisplay}
              options={state.modelOptions}
              onChange={model.setModel}
              searchable={state.modelOptions.length > FEW}
            />
          )}
          {(state.modeOptions.length > 0 || state.modeId !== "") && (
            <SelectField
              {...choice("mode", "noModes")}
              value={state.modeId || null}
              selectedDisplay={state.modeDisplay}
              options={state.modeOptions}
              onChange={model.setMode}
              searchable={state.modeOptions.length > FEW}
            />
          )}
          {(state.thinkingOptions.length > 0 || state.thinkingOptionId !== "") && (
            <SelectField
              {...choice("thinking", "noThinkingOptions")}
              value={state.thinkingOptionId || null}
              selectedDisplay={state.thinkingDisplay}
              options={state.thinkingOptions}
              onChange={model.setThinking}
              searchable={state.thinkingOptions.length > FEW}
            />
          )}
          {features.length > 0 && (
            <Field label={text("featuresLabel")} testID="agent-profile-features-field">
              <SettingsCard testID="agent-profile-features-card">
                {features.map((feature) => (
                  <AgentProfileFeatureRow
                    key={feature.id}
                    feature={feature}
                    disabled={isSubmitting}
                    size={size}
                    onChange={model.setFeatureValue}
                  />
                ))}
              </SettingsCard>
            </Field>
          )}
        </>
      )}
      <Field
        label={text("notesLabel")}
        hint={t("settings.host.agentProfiles.notesHint")}
        testID="agent-profile-notes-field"
      >
        <FormTextInput
          testID="agent-profile-notes-input"
          initialValue={state.notes}
          onChangeText={model.setNotes}
          placeholder={t("settings.host.agentProfiles.notesPlaceholder")}
          multiline
          numberOfLines={4}
          editable={!isSubmitting}
          size={size}
          style={styles.notes}
        />
      </Field>
    </AdaptiveModalSheet>
  );
}

/**
 * The minWidth of 0 lets the name column shrink beside the icon field instead of being held open
 * by its content. On Android, multiline text would start in the middle of the notes box without
 * textAlignVertical.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  row: { flexDirection: "row", gap: spacing[3] },
  name: { flex: 1, minWidth: 0 },
  notes: { minHeight: 88, textAlignVertical: "top" },
}));
