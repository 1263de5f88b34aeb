import { Switch } from "../controls/switch";
import { SettingsRow, type SettingsRowProps } from "./settings-row";

interface SettingsSwitchProps extends Omit<SettingsRowProps, "children"> {
  value: boolean;
  onValueChange: (value: boolean) => void;
  disabled?: boolean;
}

export function SettingsSwitch({ value, onValueChange, disabled, ...row }: SettingsSwitchProps) {
  return (
    <SettingsRow {...row}>
      <Switch value={value} onValueChange={onValueChange} disabled={disabled} accessibilityLabel={row.label} />
    </SettingsRow>
  );
}
