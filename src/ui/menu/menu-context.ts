import { createContext, use, type RefObject } from "react";
import type { HostInstance } from "react-native";
import type { Rect } from "../overlays/floating-types";
import type { MenuPath, SubPage } from "./menu-path";

/** The state of one menu, read by every piece inside its root. */
export interface MenuContextValue {
  open: boolean;
  setOpen: (open: boolean) => void;
  presentation: "popover" | "sheet";
  path: MenuPath;
  openSub: (page: SubPage) => void;
  closeSub: (depth: number) => void;
  /** Closes the innermost open page. */
  goBack: () => void;
  selectItem: (onSelect: (() => void) | undefined, closeOnSelect: boolean) => void;
  /** Where the popover stands; null puts it beside the trigger. */
  anchorRect: Rect | null;
  setAnchorRect: (rect: Rect | null) => void;
  /** The trigger gets the focus back when the menu closes. */
  triggerRef: RefObject<HostInstance | null>;
}

const MenuContext = createContext<MenuContextValue | null>(null);
const MenuDepthContext = createContext(0);

/** Hands a menu's state to content that is drawn outside of its root's tree. */
export const MenuContextProvider = MenuContext.Provider;
export const MenuDepthProvider = MenuDepthContext.Provider;

/** The state of the nearest menu around. The caller's name is for the error where there is none. */
export function useMenuContext(consumer: string): MenuContextValue {
  const menu = use(MenuContext);
  if (!menu) throw new Error(`${consumer} must be used within <MenuRoot />`);
  return menu;
}

/** The depth of the menu page that one stands on. */
export function useMenuDepth(): number {
  return use(MenuDepthContext);
}
