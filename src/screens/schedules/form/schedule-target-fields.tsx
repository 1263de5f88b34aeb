/*
 * Draws the choices of where a schedule's runs take place and what their agent runs on. Values
 * come in through the choices, and changes go out through the model's setters, so no copy of the
 * form's state is kept here. The disclosure in the choices decides which fields appear, apart from
 * the host field, whose rule is here. A change comes back as new choices from the parent, which
 * may show or hide further fields.
 */
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostStatusDotSlot } from "@/chrome/host-status-dot";
import { CombinedModelSelector } from "@/providers/controls/combined-model-selector";
import { ModelProviderGlyph } from "@/providers/controls/model-browser/model-provider-glyph";
import { formatThinkingOptionLabel } from "@/providers/models/control-labels";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import { Field } from "@/ui/controls/field";
import { Switch } from "@/ui/controls/switch";
import { Brain, Folder, GitBranch } from "@/ui/icons";
import { SelectField } from "@/ui/select-field/select-field";
import { SelectFieldTrigger } from "@/ui/select-field/select-field-trigger";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { ScheduleFormModel } from "./schedule-form-model";
import type { ScheduleFormChoices, ScheduleIsolation } from "./schedule-form-state";
import { useScheduleFormProviderSnapshot } from "./use-schedule-form-model";

/**
 * Shared by the whole group and by the model field, which needs the model itself for its provider
 * lookup.
 */
interface Props {
  model: ScheduleFormModel;
  /**
   * Comes without the typed texts, so a parent can leave these fields alone while somebody writes
   * a prompt.
   */
  choices: ScheduleFormChoices;
  size: "sm" | "md";
}

/** With more options than this a list can be searched. */
const FEW = 6;

/**
 * Also the order in which the picker lists them.
 */
const isolations: ScheduleIsolation[] = ["local", "worktree"];
/**
 * A further kind of isolation needs an icon here, a place in the list above and a translated label
 * under schedules.form.isolations.
 */
const isolationIcons = { local: Folder, worktree: GitBranch };

/** Where each run takes place, and what its agent runs on. */
export function ScheduleTargetFields({ model, choices, size }: Props) {
  const { t } = useTranslation();
  const { disclosure, hosts, selectedServerId, effectiveIsolation, modeOptions, availableThinkingOptions } = choices;
  // An existing schedule shows its host, locked, even if there is only one. A new one shows the
  // field only when there are several hosts to choose from.
  const isEdited = choices.mode === "edit";
  // The choices hold an empty text for nothing chosen, while the select fields take null, hence
  // the "|| null". Labels are passed separately from the options, so a stored value that is no
  // longer offered still shows: a folder outside every project has a null value but displays its
  // path. Isolation shows the effective value, not the raw choice. The setters are handed over as
  // bare functions, so they must work without being called on the model.
  return (
    <>
      {(isEdited || hosts.length > 1) && (
        <HostField hosts={hosts} value={selectedServerId} isFixed={isEdited} onChange={model.setHost} size={size} />
      )}
      {disclosure.showProjectField && (
        <SelectField
          label={t("schedules.form.project")}
          title={t("schedules.form.selectProject")}
          placeholder={t("schedules.form.selectProject")}
          emptyText={t("schedules.form.noProjects")}
          searchable
          searchPlaceholder={t("schedules.form.searchProjects")}
          value={choices.selectedProjectOptionId || null}
          selectedDisplay={choices.projectDisplay}
          options={choices.projectOptions}
          onChange={model.setProject}
          disabled={selectedServerId === null}
          hint={selectedServerId === null ? t("schedules.form.chooseHostFirst") : undefined}
          renderOption={({ option, ...row }) => (
            <ComboboxItem {...row} label={option.label} leadingSlot={<OptionIcon icon={Folder} />} />
          )}
          size={size}
          triggerTestID="schedule-project"
        />
      )}
      {disclosure.showModelField && <ModelField model={model} choices={choices} size={size} />}
      {disclosure.showThinkingField && (
        <SelectField
          label={t("schedules.form.thinking")}
          title={t("schedules.form.selectThinking")}
          placeholder={t("schedules.form.selectThinking")}
          emptyText={t("schedules.form.noThinking")}
          searchable={availableThinkingOptions.length > FEW}
          value={choices.selectedThinkingOptionId || null}
          selectedDisplay={choices.selectedThinkingDisplay}
          options={availableThinkingOptions.map((option) => ({
            id: option.id,
            value: option.id,
            label: formatThinkingOptionLabel(option),
          }))}
          onChange={model.setThinking}
          renderOption={({ option, ...row }) => (
            <ComboboxItem {...row} label={option.label} leadingSlot={<OptionIcon icon={Brain} />} />
          )}
          size={size}
          triggerTestID="schedule-thinking"
        />
      )}
      {disclosure.showModeField && (
        <SelectField
          label={t("schedules.form.mode")}
          title={t("schedules.form.selectMode")}
          placeholder={t("schedules.form.defaultMode")}
          emptyText={t("schedules.form.noModes")}
          searchable={modeOptions.length > FEW}
          value={choices.selectedMode || null}
          selectedDisplay={choices.selectedModeDisplay ?? { label: t("schedules.form.defaultMode") }}
          options={modeOptions.map(({ id, label }) => ({ id, value: id, label }))}
          onChange={model.setSessionMode}
          size={size}
          triggerTestID="schedule-mode"
        />
      )}
      {disclosure.showIsolationField && (
        <SelectField
          label={t("schedules.form.isolation")}
          title={t("schedules.form.isolation")}
          placeholder={t("schedules.form.selectIsolation")}
          emptyText={t("schedules.form.noIsolation")}
          value={effectiveIsolation}
          selectedDisplay={{ label: t(`schedules.form.isolations.${effectiveIsolation}`) }}
          options={isolations.map((id) => ({ id, value: id, label: t(`schedules.form.isolations.${id}`) }))}
          onChange={model.setIsolation}
          triggerLeading={<OptionIcon icon={isolationIcons[effectiveIsolation]} />}
          renderOption={({ option, ...row }) => (
            <ComboboxItem
              {...row}
              label={option.label}
              leadingSlot={<OptionIcon icon={isolationIcons[option.value]} />}
            />
          )}
          size={size}
          triggerTestID="schedule-isolation"
        />
      )}
      {disclosure.showArchiveOnFinishField && (
        <Field
          label={t("schedules.form.archiveOnFinish")}
          trailing={
            <Switch
              value={choices.archiveOnFinish}
              onValueChange={model.setArchiveOnFinish}
              accessibilityLabel={t("schedules.form.archiveOnFinish")}
              testID="schedule-archive-on-finish"
            />
          }
        >
          {null}
        </Field>
      )}
    </>
  );
}

interface HostFieldProps {
  hosts: ScheduleFormChoices["hosts"];
  /**
   * Null until a host is chosen; the field then shows its placeholder and no status dot.
   */
  value: string | null;
  /**
   * Set while editing, because a schedule can't be moved to another host from this form.
   */
  isFixed: boolean;
  onChange: (serverId: string) => void;
  size: "sm" | "md";
}

function HostField({ hosts, value, isFixed, onChange, size }: HostFieldProps) {
  const { t } = useTranslation();
  // A host that is missing from the list is shown by its id, so an edited schedule still tells
  // where it belongs. The label is null only when no host is chosen.
  const label = hosts.find(({ serverId }) => serverId === value)?.label ?? value;
  return (
    <SelectField
      label={t("schedules.form.host")}
      title={t("schedules.form.host")}
      placeholder={t("schedules.form.selectHost")}
      emptyText={t("schedules.form.noHosts")}
      value={value}
      selectedDisplay={label === null ? null : { label }}
      options={hosts.map((host) => ({ id: host.serverId, value: host.serverId, label: host.label }))}
      onChange={onChange}
      disabled={isFixed}
      triggerLeading={value !== null && <HostStatusDotSlot serverId={value} />}
      renderOption={({ option, ...row }) => (
        <ComboboxItem {...row} label={option.label} leadingSlot={<HostStatusDotSlot serverId={option.value} />} />
      )}
      size={size}
      triggerTestID="schedule-host"
    />
  );
}

/**
 * A component of its own so that the provider hook runs only while the field is shown, that is,
 * once there is a folder to look providers up for. Hooks can't be called conditionally inside the
 * parent.
 */
function ModelField({ model, choices, size }: Props) {
  const { t } = useTranslation();
  // Used here for loading, refetching and retrying. The providers that the selector lists come
  // from the choices instead, so the list and the check for sending work from the same data.
  const providers = useScheduleFormProviderSnapshot(model, choices);
  // Without a provider the selector is given an empty text, since null is how the form, and not
  // the selector, marks that nothing is chosen.
  const { selectedServerId, selectedProvider, selectedModel, selectedModelDisplay, modelSelectorProviders } = choices;
  // Opening the selector refetches only what is stale, and a refetch counts as loading just as the
  // first fetch does. The trigger prefers the form's own label, which falls back on the stored id
  // when the model isn't listed, and uses the selector's label only when the form has none.
  // Whether it looks like a placeholder depends on the model alone, so a provider without a model
  // still shows its glyph beside placeholder text.
  return (
    <Field label={t("schedules.form.model")}>
      <CombinedModelSelector
        providers={modelSelectorProviders}
        selectedProvider={selectedProvider ?? ""}
        selectedModel={selectedModel}
        isLoading={providers.isLoading || providers.isFetching}
        serverId={selectedServerId}
        disabled={selectedServerId === null}
        onSelect={model.setModel}
        onOpen={() => providers.refetchIfStale(selectedProvider)}
        onRetryProvider={(provider) => {
          // Asks again for the one provider only. The caller doesn't wait for the promise, so a
          // failure has to be caught here; it is logged and would otherwise be an unhandled
          // rejection.
          providers.refresh([provider]).catch((error: unknown) => console.warn("[ScheduleForm]", error));
        }}
        isRetryingProvider={providers.isRefreshing}
        triggerFill
        renderTrigger={({ selectedModelLabel, disabled, isOpen, pressed }) => (
          <SelectFieldTrigger
            label={selectedModelDisplay?.label ?? selectedModelLabel}
            isPlaceholder={!selectedModel}
            leading={
              selectedProvider && (
                <ModelProviderGlyph provider={selectedProvider} serverId={selectedServerId} size={16} />
              )
            }
            active={pressed || isOpen}
            disabled={disabled}
            size={size}
          />
        )}
      />
    </Field>
  );
}

/**
 * Gives icons in the trigger and in option rows the same box, so that labels start at the same
 * distance whichever icon is used.
 */
function OptionIcon({ icon }: { icon: ComponentType<{ size: number; color: string }> }) {
  return (
    <View style={styles.optionIcon}>
      <ThemedIcon icon={icon} size={16} color={foregroundMuted} />
    </View>
  );
}

/**
 * The box is 18 wide around an icon of 16, which leaves 1 free on either side; the height fits the
 * icon exactly. A larger icon needs both numbers raised.
 */
const styles = StyleSheet.create({
  optionIcon: { width: 18, height: 16, alignItems: "center", justifyContent: "center" },
});
