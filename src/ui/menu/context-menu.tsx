import type { ReactNode, Ref } from "react";
import { View, type GestureResponderEvent, type HostInstance, type StyleProp, type ViewStyle } from "react-native";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { isWeb } from "@/device/platform";
import { mergeRefs } from "../merge-refs";
import { PressHighlight, type PressHighlightProps } from "../press-highlight";
import { coerceEventPoint } from "./event-point";
import { useMenuContext, type MenuContextValue } from "./menu-context";
import { MenuRoot, type MenuRootProps, type MenuTriggerState } from "./menu-root";

export { MenuItem as ContextMenuItem } from "./menu-item";
export { MenuLabel as ContextMenuLabel, MenuSeparator as ContextMenuSeparator } from "./menu-rows";
export { MenuSurface as ContextMenuContent } from "./menu-surface";

/** A menu that opens where the user points. */
export function ContextMenu({ compactMode = "sheet", ...menu }: MenuRootProps) {
  return <MenuRoot {...menu} compactMode={compactMode} />;
}

export function useContextMenu(): MenuContextValue {
  return useMenuContext("useContextMenu");
}

interface ContextMenuEvent {
  preventDefault?: unknown;
  stopPropagation?: unknown;
}

export interface ContextMenuTriggerProps extends Omit<PressHighlightProps, "children" | "style" | "ref"> {
  children?: ReactNode;
  enabled?: boolean;
  enabledOnWeb?: boolean;
  enabledOnMobile?: boolean;
  disabled?: boolean;
  /** A plain container that knows the context menu alone, such as an empty stretch of a tab row. */
  contextOnly?: boolean;
  style?: StyleProp<ViewStyle> | ((state: MenuTriggerState) => StyleProp<ViewStyle>);
  longPressDelayMs?: number;
  onContextMenu?: (event: ContextMenuEvent) => void;
  /** Receives the trigger's element too. */
  triggerRef?: Ref<HostInstance>;
}

/** Opens its menu at the pointer: by a right click, or by a finger that rests on it. */
export function ContextMenuTrigger({
  children,
  enabled = true,
  enabledOnWeb = true,
  enabledOnMobile = true,
  disabled = false,
  contextOnly = false,
  style,
  highlightStyle,
  longPressDelayMs,
  onContextMenu,
  onLongPress,
  triggerRef,
  ...pressable
}: ContextMenuTriggerProps) {
  const { open, setOpen, setAnchorRect, triggerRef: menuTriggerRef } = useMenuContext("ContextMenuTrigger");
  const mayOpen = enabled && !disabled && (isWeb ? enabledOnWeb : enabledOnMobile);

  const openAtPointer = (event: unknown) => {
    const point = mayOpen && coerceEventPoint(event);
    if (!point) return;
    setAnchorRect({ x: point.pageX, y: point.pageY, width: 0, height: 0 });
    setOpen(true);
  };
  const openByLongPress = (event: GestureResponderEvent) => {
    openAtPointer(event);
    onLongPress?.(event);
  };
  const handleContextMenu = (event: ContextMenuEvent) => {
    if (!isWeb) return;
    // The browser's own menu never shows here, whether ours does or not.
    if (typeof event.preventDefault === "function") event.preventDefault();
    if (typeof event.stopPropagation === "function") event.stopPropagation();
    onContextMenu?.(event);
    openAtPointer(event);
  };

  // Some browsers tell a page nothing of a finger that rests.
  const isForFingers = !useHasFinePointer() && mayOpen && enabledOnMobile;
  // A long press that nothing answers to would only swallow slow clicks and taps.
  const answerInPage = onLongPress ?? (isForFingers ? handleContextMenu : undefined);
  // A row that can be dragged gives its own time, and takes the long press even without a menu.
  const hasAnswerOnPhone = mayOpen || onLongPress || longPressDelayMs !== undefined;
  const answerOnPhone = hasAnswerOnPhone ? openByLongPress : undefined;

  const resolveStyle = (state: { pressed: boolean; hovered: boolean }) =>
    typeof style === "function" ? style({ ...state, open }) : style;
  const element = { ref: mergeRefs(menuTriggerRef, triggerRef), collapsable: false, onContextMenu: handleContextMenu };

  if (contextOnly)
    return (
      <View {...pressable} {...element} style={resolveStyle({ pressed: false, hovered: false })}>
        {children}
      </View>
    );
  return (
    <PressHighlight
      {...pressable}
      {...element}
      disabled={disabled}
      delayLongPress={longPressDelayMs}
      onLongPress={isWeb ? answerInPage : answerOnPhone}
      style={resolveStyle}
      highlightStyle={highlightStyle}
    >
      {children}
    </PressHighlight>
  );
}
