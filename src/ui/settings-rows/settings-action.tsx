/*
 * A settings row that ends in one small outlined button. The label, press handler and disabled
 * state go to the button, and all other props to SettingsRow.
 */
import { Button } from "../controls/button";
import { SettingsRow, type SettingsRowProps } from "./settings-row";

interface SettingsActionProps extends Omit<SettingsRowProps, "children"> {
  actionLabel: string;
  onPress: () => void;
  disabled?: boolean;
}

export function SettingsAction({ actionLabel, onPress, disabled, ...row }: SettingsActionProps) {
  return (
    <SettingsRow {...row}>
      <Button variant="outline" size="sm" onPress={onPress} disabled={disabled}>
        {actionLabel}
      </Button>
    </SettingsRow>
  );
}
