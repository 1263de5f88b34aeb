/*
 * A settings row whose control is a dropdown of fixed choices. It keeps no choice of its own:
 * picking an item calls onValueChange, and the trigger shows the new choice once the owner passes
 * it back as value.
 */
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem } from "../menu/dropdown-menu";
import { DropdownTrigger } from "../menu/dropdown-trigger";
import { SettingsRow, type SettingsRowProps } from "./settings-row";

interface SettingsSelectProps<Value extends string> extends Omit<SettingsRowProps, "children"> {
  value: Value;
  /**
   * Each value must occur once, since it is also the key of its menu item.
   */
  options: readonly { value: Value; label: string }[];
  onValueChange: (value: Value) => void;
  disabled?: boolean;
  menuWidth?: number;
}

export function SettingsSelect<Value extends string>({
  value,
  options,
  onValueChange,
  disabled,
  menuWidth = 220,
  ...row
}: SettingsSelectProps<Value>) {
  // A value that no option has, such as one stored by another version, is shown as its raw text.
  // No item is marked as selected then.
  const shown = options.find((option) => option.value === value)?.label ?? value;
  return (
    <SettingsRow {...row}>
      <DropdownMenu>
        <DropdownTrigger disabled={disabled} accessibilityLabel={`${row.label}: ${shown}`}>
          {shown}
        </DropdownTrigger>
        <DropdownMenuContent side="bottom" align="end" width={menuWidth}>
          {options.map((option) => (
            <DropdownMenuItem
              key={option.value}
              selected={option.value === value}
              onSelect={() => onValueChange(option.value)}
            >
              {option.label}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
    </SettingsRow>
  );
}
