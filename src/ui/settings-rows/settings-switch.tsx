/*
 * A settings row with a switch. The state belongs to the owner, who gets each change through
 * onValueChange and passes the value back. The switch is named after the row's label unless a name
 * of its own is given.
 */
import { Switch } from "../controls/switch";
import { SettingsRow, type SettingsRowProps } from "./settings-row";

interface SettingsSwitchProps extends Omit<SettingsRowProps, "children"> {
  value: boolean;
  onValueChange: (value: boolean) => void;
  disabled?: boolean;
  /** Left out: the label. */
  accessibilityLabel?: string;
}

export function SettingsSwitch({ value, onValueChange, disabled, accessibilityLabel, ...row }: SettingsSwitchProps) {
  return (
    <SettingsRow {...row}>
      <Switch
        value={value}
        onValueChange={onValueChange}
        disabled={disabled}
        accessibilityLabel={accessibilityLabel ?? row.label}
      />
    </SettingsRow>
  );
}
