/*
 * Draws one feature as a row of the profile form: a switch for a toggle, a select field for any
 * other type. The row keeps no state of its own; the value comes in with the feature, and a change
 * goes to onChange with the feature's id, as a boolean from the switch or as an option id from the
 * select.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { AgentFeature } from "@/protocol/agent-records";
import { Switch } from "@/ui/controls/switch";
import { SelectField } from "@/ui/select-field/select-field";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";

interface Props {
  feature: AgentFeature;
  disabled: boolean;
  size: "sm" | "md";
  onChange: (featureId: string, value: boolean | string) => void;
}

export function AgentProfileFeatureRow({ feature, disabled, size, onChange }: Props) {
  const { id, label, description } = feature;
  // Carries the feature's id, as a form can show several of these rows at once.
  const rowTestID = `agent-profile-feature-row-${id}`;
  // Returning here also narrows the type, so that the code below may read options.
  if (feature.type === "toggle")
    return (
      <View testID={rowTestID} style={[settingsStyles.row, styles.row]}>
        <View style={settingsStyles.rowContent}>
          <Text numberOfLines={1} style={settingsStyles.rowTitle}>
            {label}
          </Text>
          {!!description && (
            <Text numberOfLines={2} style={settingsStyles.rowHint}>
              {description}
            </Text>
          )}
        </View>
        <Switch
          value={feature.value}
          onValueChange={(value) => onChange(id, value)}
          disabled={disabled}
          accessibilityLabel={label}
          testID={`agent-profile-feature-switch-${id}`}
        />
      </View>
    );
  const { value, options } = feature;
  // Undefined when the stored value is not among the options. The field then shows the raw value
  // as its label, so "x" appears as "x"; a null value shows the placeholder.
  const chosen = options.find((option) => option.id === value);
  return (
    <View testID={rowTestID} style={styles.choice}>
      <SelectField
        label={label}
        hint={description}
        value={value}
        selectedDisplay={value === null ? null : { label: chosen?.label ?? value }}
        options={options.map((option) => ({
          ...option,
          value: option.id,
          testID: `agent-profile-feature-option-${id}-${option.id}`,
        }))}
        onChange={(optionId) => onChange(id, optionId)}
        placeholder={label}
        emptyText={label}
        disabled={disabled}
        size={size}
        testID={`agent-profile-feature-field-${id}`}
        triggerTestID={`agent-profile-feature-trigger-${id}`}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  row: { paddingVertical: spacing[3] },
  choice: { padding: spacing[4] },
}));
