import { useEffect, type ReactNode } from "react";
import type { PressableProps, StyleProp, ViewStyle } from "react-native";
import { iconButtonChromeFrameStyle, iconButtonChromeStyle } from "@/ui/controls/icon-button-chrome";
import { latePart } from "@/ui/late-part";
import type { Side } from "@/ui/overlays/floating-types";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";

/** The first screen does without the list of shortcuts and its texts. */
const hint = latePart(async () => (await import("@/ui/shortcuts/action-hint")).ActionHint);
const ActionHint = hint.Part;

interface PressState {
  hovered: boolean;
  pressed: boolean;
}

export interface HeaderToggleButtonProps extends Omit<PressableProps, "children" | "style" | "onPress"> {
  onPress: () => void;
  tooltipLabel: string;
  /** Its row in the list of shortcuts, if it has one. */
  tooltipHelpId?: string;
  tooltipSide: Side;
  /** In milliseconds. */
  tooltipDelayDuration?: number;
  style?: StyleProp<ViewStyle>;
  /** The icon. */
  children: ReactNode | ((state: PressState) => ReactNode);
}

/** A header's button that opens and closes something. A pointer learns its name and its keys. */
export function HeaderToggleButton({
  tooltipLabel,
  tooltipHelpId,
  tooltipSide,
  tooltipDelayDuration = 0,
  style,
  disabled,
  children,
  ...pressable
}: HeaderToggleButtonProps) {
  const { testID } = pressable;
  // Before a pointer comes: the first tooltip would appear empty, and then grow.
  useEffect(() => void hint.fetch().catch(() => {}), []); // If that fails, it is tried again when the tooltip is drawn.
  return (
    <Tooltip delayDuration={tooltipDelayDuration}>
      <TooltipTrigger
        role="button"
        hitSlop={6}
        {...pressable}
        disabled={disabled}
        style={(state) =>
          iconButtonChromeStyle({ size: "large", state: readPressState(state), disabled: disabled === true, style })
        }
      >
        {typeof children === "function" ? (state) => children(readPressState(state)) : children}
      </TooltipTrigger>
      <TooltipContent side={tooltipSide} offset={8} testID={testID ? `${testID}-tooltip` : undefined}>
        <ActionHint label={tooltipLabel} helpId={tooltipHelpId} />
      </TooltipContent>
    </Tooltip>
  );
}

/** Only a page knows of a pointer that rests on the button. */
function readPressState({ pressed, hovered = false }: { pressed: boolean; hovered?: boolean }): PressState {
  return { pressed, hovered };
}

/** Room in a header for an icon, as large as its buttons. */
export const headerIconSlotStyle = { slot: iconButtonChromeFrameStyle("large") };
