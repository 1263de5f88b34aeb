/*
 * Lets a cron cadence be picked from presets or typed, with a problem or a preview shown below.
 * Both ways go through one function that keeps the raw text here and reports a trimmed cadence to
 * the parent. The preset shown, the problem and the preview are worked out from that text on each
 * render, so the select follows what is typed.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { getDeviceTimeZone } from "@/base/time-zone";
import {
  CADENCE_PRESET_OPTIONS,
  CUSTOM_CRON_PRESET_ID,
  normalizeScheduleFormCadence,
  resolveCronPresetId,
} from "@/protocol/schedule-cadence";
import type { ScheduleCadence } from "@/protocol/schedule-records";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { SelectField } from "@/ui/select-field/select-field";
import { cronPresetTexts, describeCron, validateCron } from "../cadence-text";

interface Props {
  value: ScheduleCadence;
  /**
   * Called on each edit, even while the expression is invalid; the parent must check it before
   * use.
   */
  onChange: (cadence: ScheduleCadence) => void;
  /** Takes the place of what the editor says itself. */
  error?: string | null;
  size?: "sm" | "md";
}

/** When a schedule runs: one of a few usual times, or any cron expression. It holds the text that is typed. */
export function CadenceEditor({ value, onChange, error, size = "md" }: Props) {
  const { t } = useTranslation();
  // Passed as an initializer, so the zone is read once and stays the same while the editor is
  // mounted.
  const [deviceZone] = useState(getDeviceTimeZone);
  const cadence = normalizeScheduleFormCadence(value, deviceZone);
  const timezone = cadence.timezone ?? deviceZone;
  // Taken from the value at mount only. Later values from the parent do not replace the text, so
  // trimming cannot remove a space while someone is typing.
  const [text, setText] = useState(cadence.expression);
  const [resets, setResets] = useState(0);

  const expression = text.trim();
  // A null or undefined error leaves the check to the editor, which says nothing about an empty
  // field.
  const problem = error ?? (expression ? validateCron(expression, t) : null);
  const preview = expression ? (describeCron({ expression, timezone }, t) ?? expression) : null;
  // An expression that matches no preset resolves to the custom id. The select then gets a null
  // value but still shows the custom label.
  const presetId = resolveCronPresetId({ expression });
  const report = (next: string) => {
    setText(next);
    // The text keeps its spaces and the report does not: "0 9 * * * " goes out as "0 9 * * *".
    onChange({ type: "cron", expression: next.trim(), timezone });
  };
  return (
    <Field label={t("schedules.cadence.label")}>
      <SelectField<string>
        field={false}
        label={t("schedules.cadence.label")}
        title={t("schedules.cadence.label")}
        placeholder={t("schedules.cadence.select")}
        emptyText={t("schedules.cadence.noMatches")}
        value={presetId === CUSTOM_CRON_PRESET_ID ? null : presetId}
        selectedDisplay={{ label: t(cronPresetTexts[presetId]) }}
        options={CADENCE_PRESET_OPTIONS.map(({ id }) => ({ id, value: id, label: t(cronPresetTexts[id]) }))}
        onChange={(id) => {
          const preset = CADENCE_PRESET_OPTIONS.find((option) => option.id === id);
          // An id that is not among the options changes nothing.
          if (!preset) return;
          report(preset.expression);
          // The input takes its text as an initial value, so a preset must also change the reset
          // key to replace what it shows. Typing leaves the key alone.
          setResets(resets + 1);
        }}
        size={size}
        triggerTestID="schedule-cadence-preset"
      />
      <FormTextInput
        initialValue={text}
        resetKey={resets}
        onChangeText={report}
        accessibilityLabel={t("schedules.cadence.expression")}
        placeholder="0 9 * * *"
        autoCapitalize="none"
        autoCorrect={false}
        spellCheck={false}
        size={size}
        style={styles.expression}
        testID="schedule-cron-expression"
      />
      {problem ? (
        <Text role="alert" style={styles.problem}>
          {problem}
        </Text>
      ) : (
        preview && <Text style={styles.preview}>{preview}</Text>
      )}
    </Field>
  );
}

const styles = StyleSheet.create(({ colors, fontFamily, text }) => ({
  expression: { fontFamily: fontFamily.mono },
  problem: { color: colors.statusDanger, ...text.caption },
  preview: { color: colors.foregroundMuted, ...text.caption },
}));
