import { useRef, useState, type ReactNode, type Ref } from "react";
import { Pressable, type HostInstance, type PressableProps, type StyleProp, type ViewStyle } from "react-native";
import { ariaState } from "../controls/aria-state";
import { mergeRefs } from "../merge-refs";
import type { Rect } from "../overlays/floating-types";
import { swallowSecondClick } from "../overlays/swallow-second-click";
import { useOpening } from "../sheets/use-opening";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { MenuContextProvider, useMenuContext, type MenuContextValue } from "./menu-context";
import { closeSubPage, MENU_ROOT_PATH, openSubPage } from "./menu-path";

export interface MenuRootProps {
  /** The trigger, the surface, and whatever else reads the menu's state. */
  children: ReactNode;
  /** With it the menu shows exactly this, and requests only reach `onOpenChange`. */
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  /** "sheet": a sheet from below in compact windows. */
  compactMode?: "sheet" | "popover";
}

export function MenuRoot({ children, open, onOpenChange, compactMode }: MenuRootProps) {
  const [ownOpen, setOwnOpen] = useState(false);
  const [path, setPath] = useState(MENU_ROOT_PATH);
  const [anchorRect, setAnchorRect] = useState<Rect | null>(null);
  const triggerRef = useRef<HostInstance>(null);
  const isCompact = useIsCompactFormFactor();

  const isOpen = open ?? ownOpen;
  // A sheet that goes away keeps its page until it has gone.
  useOpening(isOpen, () => setPath(MENU_ROOT_PATH));

  const setOpen = (next: boolean) => {
    setOwnOpen(next);
    onOpenChange?.(next);
  };
  const menu: MenuContextValue = {
    open: isOpen,
    setOpen,
    presentation: compactMode === "sheet" && isCompact ? "sheet" : "popover",
    path,
    openSub: (page) => setPath((current) => openSubPage(current, page)),
    closeSub: (depth) => setPath((current) => closeSubPage(current, depth)),
    goBack: () => setPath((current) => closeSubPage(current, Math.max(0, current.length - 1))),
    selectItem: (onSelect, closeOnSelect) => {
      // The second press of a double click may meet another row of a sheet that is on its way out.
      if (!isOpen) return;
      if (closeOnSelect) {
        setOpen(false);
        swallowSecondClick();
      }
      onSelect?.();
    },
    anchorRect,
    setAnchorRect,
    triggerRef,
  };
  return <MenuContextProvider value={menu}>{children}</MenuContextProvider>;
}

export interface MenuTriggerState {
  pressed: boolean;
  hovered: boolean;
  /** The trigger's menu is open. */
  open: boolean;
}

export interface MenuTriggerProps extends Omit<PressableProps, "children" | "style" | "onPress"> {
  children?: ReactNode | ((state: MenuTriggerState) => ReactNode);
  style?: StyleProp<ViewStyle> | ((state: MenuTriggerState) => StyleProp<ViewStyle>);
  disabled?: boolean;
  /** Receives the trigger's element too. */
  triggerRef?: Ref<HostInstance>;
}

const opensMenu = { "aria-haspopup": "menu" };

export function MenuTrigger({
  children,
  style,
  disabled = false,
  triggerRef,
  accessibilityRole = "button",
  accessibilityState,
  ...pressable
}: MenuTriggerProps) {
  const menu = useMenuContext("MenuTrigger");
  const { open } = menu;
  const withMenu = ({ pressed, hovered = false }: { pressed: boolean; hovered?: boolean }) => ({
    pressed,
    hovered,
    open,
  });
  return (
    <Pressable
      {...opensMenu}
      {...ariaState({ expanded: open, ...accessibilityState, disabled })}
      {...pressable}
      ref={mergeRefs(menu.triggerRef, triggerRef)}
      accessibilityRole={accessibilityRole}
      disabled={disabled}
      onPress={() => menu.setOpen(true)}
      style={typeof style === "function" ? (state) => style(withMenu(state)) : style}
    >
      {typeof children === "function" ? (state) => children(withMenu(state)) : children}
    </Pressable>
  );
}
