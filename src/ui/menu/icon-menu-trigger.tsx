import type { ComponentType } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import {
  iconButtonChromeGlyphSize,
  iconButtonChromeStyle,
  type IconButtonChromeSize,
} from "../controls/icon-button-chrome";
import type { ShortcutDisplayChord } from "../keyboard/format-shortcut";
import { ShortcutHint } from "../keyboard/shortcut-hint";
import { Tooltip, TooltipContent, TooltipTrigger } from "../overlays/tooltip";
import { foreground, foregroundMuted, ThemedIcon } from "../themed-icon";
import { DropdownMenuTrigger } from "./dropdown-menu";

interface Props {
  icon: ComponentType<{ size: number; color: string }>;
  /** What the menu is for: screen readers say it, and the pointer finds it. */
  label: string;
  size?: IconButtonChromeSize;
  /** A small button that fingers can hit. */
  compact?: boolean;
  /** The keys that do the same, for the text beside the pointer. */
  shortcut?: ShortcutDisplayChord | null;
  /** A dot tells of something that is set in the menu, such as a filter. Let the label say so too. */
  isMarked?: boolean;
  testID?: string;
}

/** An icon button that opens the dropdown menu around it. */
export function IconMenuTrigger({
  icon,
  label,
  size = "large",
  compact = false,
  shortcut,
  isMarked = false,
  testID,
}: Props) {
  return (
    <Tooltip>
      <TooltipTrigger asChild triggerRefProp="triggerRef">
        <DropdownMenuTrigger
          accessibilityLabel={label}
          testID={testID}
          hitSlop={size === "large" ? 6 : 8}
          style={(state) => iconButtonChromeStyle({ size, compact, state })}
        >
          {({ hovered, open }) => (
            <View>
              <ThemedIcon
                icon={icon}
                size={iconButtonChromeGlyphSize(size, compact)}
                color={hovered || open ? foreground : foregroundMuted}
              />
              {isMarked && <View style={styles.mark} />}
            </View>
          )}
        </DropdownMenuTrigger>
      </TooltipTrigger>
      <TooltipContent side="bottom">
        {shortcut ? <ShortcutHint label={label} chord={shortcut} /> : label}
      </TooltipContent>
    </Tooltip>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors }) => ({
  mark: {
    position: "absolute",
    top: -2,
    right: -3,
    width: 7,
    height: 7,
    borderRadius: borderRadius.full,
    backgroundColor: colors.accent,
  },
}));
