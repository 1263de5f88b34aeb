import { useState, type ComponentType, type Ref } from "react";
import { Pressable, type HostInstance, type PressableProps, type StyleProp, type ViewStyle } from "react-native";
import type { ShortcutDisplayChord } from "../keyboard/format-shortcut";
import { ShortcutHint } from "../keyboard/shortcut-hint";
import { Tooltip, TooltipContent, TooltipTrigger } from "../overlays/tooltip";
import { foreground, foregroundMuted, ThemedIcon } from "../themed-icon";
import { iconButtonChromeGlyphSize, iconButtonChromeStyle, type IconButtonChromeSize } from "./icon-button-chrome";

export interface IconButtonProps extends Omit<PressableProps, "children" | "style" | "accessibilityLabel"> {
  ref?: Ref<HostInstance>;
  icon: ComponentType<{ size: number; color: string }>;
  /** What it does: screen readers say it, and the pointer finds it. */
  label: string;
  size?: IconButtonChromeSize;
  /** A small button that fingers can hit. */
  compact?: boolean;
  /** What it turns on is on. */
  active?: boolean;
  /** What it opens is open. */
  open?: boolean;
  /** No text beside the pointer, where the button's surroundings say it already. */
  hidesTooltip?: boolean;
  /** The keys that do the same, for the text beside the pointer. */
  shortcut?: ShortcutDisplayChord | null;
  style?: StyleProp<ViewStyle>;
}

export function IconButton({ label, hidesTooltip = false, shortcut, ...button }: IconButtonProps) {
  if (hidesTooltip) return <BareIconButton label={label} {...button} />;
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <BareIconButton label={label} {...button} />
      </TooltipTrigger>
      <TooltipContent side="bottom">
        {shortcut ? <ShortcutHint label={label} chord={shortcut} /> : label}
      </TooltipContent>
    </Tooltip>
  );
}

function BareIconButton({
  icon,
  label,
  size = "large",
  compact,
  active,
  open,
  disabled,
  style,
  onHoverIn,
  onHoverOut,
  ...pressable
}: Omit<IconButtonProps, "hidesTooltip" | "shortcut">) {
  const [hovered, setHovered] = useState(false);
  const isLit = hovered || active || open;
  return (
    <Pressable
      hitSlop={size === "large" ? 6 : 8}
      {...pressable}
      role="button"
      aria-label={label}
      aria-pressed={active}
      aria-expanded={open}
      aria-disabled={disabled ?? false}
      disabled={disabled}
      onHoverIn={(event) => {
        setHovered(true);
        onHoverIn?.(event);
      }}
      onHoverOut={(event) => {
        setHovered(false);
        onHoverOut?.(event);
      }}
      style={({ pressed }) =>
        iconButtonChromeStyle({
          size,
          compact,
          disabled: disabled ?? false,
          style,
          state: { active, open, pressed, hovered: hovered && !disabled },
        })
      }
    >
      <ThemedIcon
        icon={icon}
        size={iconButtonChromeGlyphSize(size, compact)}
        color={isLit ? foreground : foregroundMuted}
      />
    </Pressable>
  );
}
