/*
 * Lays out the fields of the schedule form in one of two shapes. A heartbeat shows its fixed agent
 * and the cadence; other schedules also get a name, a prompt, target choices and a run limit. Text
 * inputs start from the state at mount and then only write to the model, while the cadence and the
 * target fields follow the model's current choices.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useAggregatedAgents } from "@/host-runtime/across-hosts/use-aggregated-agents";
import { createControlGeometry } from "@/ui/controls/control-geometry";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { validateCron } from "../cadence-text";
import { describeTargetAgent } from "../list/resolve-schedule";
import { CadenceEditor } from "./cadence-editor";
import type { ScheduleFormModel } from "./schedule-form-model";
import { ScheduleTargetFields } from "./schedule-target-fields";
import { useScheduleFormChoices } from "./use-schedule-form-model";

interface Props {
  model: ScheduleFormModel;
  /** Null: each run has an agent of its own. */
  heartbeatAgentId: string | null;
}

export function ScheduleFormFields({ model, heartbeatAgentId }: Props) {
  const { t } = useTranslation();
  const choices = useScheduleFormChoices(model);
  const { cadence: value, selectedServerId } = choices;
  // Compact screens get the larger controls.
  const size = useIsCompactFormFactor() ? "md" : "sm";
  // React calls getState once, at mount. The inputs own their text from then on, so this snapshot
  // is not updated and must not be used for current values.
  const [initial] = useState(model.getState);
  // Checking the model's value here also reports an empty expression, about which the editor
  // itself stays silent. When this gives null, the editor falls back to its own check. Both
  // layouts below use the same element.
  const cadence = (
    <CadenceEditor value={value} onChange={model.setCadence} error={validateCron(value.expression, t)} size={size} />
  );
  // Here the name, the prompt and the run limit have no inputs, so the model keeps the values it
  // started with.
  if (heartbeatAgentId !== null) {
    return (
      <>
        <AgentTargetField serverId={selectedServerId} agentId={heartbeatAgentId} size={size} />
        {cadence}
      </>
    );
  }
  return (
    <>
      <Field label={t("schedules.form.name")}>
        <FormTextInput
          initialValue={initial.name}
          onChangeText={model.setName}
          accessibilityLabel={t("schedules.form.scheduleName")}
          placeholder={t("schedules.form.optional")}
          autoCapitalize="none"
          autoCorrect={false}
          size={size}
          testID="schedule-name"
        />
      </Field>
      <Field label={t("schedules.form.prompt")}>
        <FormTextInput
          initialValue={initial.prompt}
          onChangeText={model.setPrompt}
          accessibilityLabel={t("schedules.form.prompt")}
          placeholder={t("schedules.form.promptPlaceholder")}
          multiline
          numberOfLines={4}
          size={size}
          style={styles.prompt}
          testID="schedule-prompt"
        />
      </Field>
      <ScheduleTargetFields model={model} choices={choices} size={size} />
      {cadence}
      <Field label={t("schedules.form.maxRuns")}>
        <FormTextInput
          initialValue={initial.maxRuns}
          onChangeText={model.setMaxRuns}
          accessibilityLabel={t("schedules.form.maxRuns")}
          placeholder={t("schedules.form.unlimited")}
          keyboardType="number-pad"
          size={size}
          testID="schedule-max-runs"
        />
      </Field>
    </>
  );
}

interface AgentTargetProps {
  /**
   * Null while no host is selected; no agent matches then.
   */
  serverId: string | null;
  agentId: string;
  size: "sm" | "md";
}

/** Whom a heartbeat talks to, which can't be changed. */
function AgentTargetField({ serverId, agentId, size }: AgentTargetProps) {
  const { t } = useTranslation();
  // Archived agents are included, so a heartbeat whose agent has been archived can still show it.
  const { agents } = useAggregatedAgents({ includeArchived: true });
  // Both ids must match, so an agent with the same id on another host is not taken for the target.
  // Without a match, describeTargetAgent gets undefined and supplies the text.
  const agent = agents.find((candidate) => candidate.id === agentId && candidate.serverId === serverId);
  return (
    <Field label={t("schedules.form.target")}>
      <View style={size === "sm" ? styles.agentSm : styles.agentMd}>
        <Text numberOfLines={1} style={styles.agentName}>
          {describeTargetAgent(agent, t)}
        </Text>
      </View>
    </Field>
  );
}

/**
 * The agent's box is plain text made to look like an input: it borrows the geometry of the field
 * controls in both sizes.
 */
const styles = StyleSheet.create((theme) => {
  const { colors, borderWidth, text } = theme;
  const { fieldControlSm, fieldControlMd } = createControlGeometry(theme);
  // Spread after the control geometry below, so this border wins over one set there.
  const box = { borderWidth: borderWidth[1], borderColor: colors.border };
  return {
    prompt: { minHeight: 96, textAlignVertical: "top" },
    agentSm: { ...fieldControlSm, ...box },
    agentMd: { ...fieldControlMd, ...box },
    agentName: { color: colors.foreground, ...text.body },
  };
});
