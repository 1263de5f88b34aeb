/*
 * Gathers the menu's pieces under dropdown names, so that callers import them from one module, and
 * adds a hook that closes the menu.
 */
import { useMenuContext } from "./menu-context";

export { MenuItem as DropdownMenuItem } from "./menu-item";
export { MenuRoot as DropdownMenu, MenuTrigger as DropdownMenuTrigger } from "./menu-root";
export {
  MenuHint as DropdownMenuHint,
  MenuLabel as DropdownMenuLabel,
  MenuSeparator as DropdownMenuSeparator,
} from "./menu-rows";
export { MenuSubTrigger as DropdownMenuSubTrigger } from "./menu-sub-trigger";
export { MenuSurface as DropdownMenuContent } from "./menu-surface";

/** Closes the menu around: for rows that are no menu items. */
export function useDropdownMenuClose(): () => void {
  // The name goes into the error that is thrown outside of a menu.
  const { setOpen } = useMenuContext("useDropdownMenuClose");
  return () => setOpen(false);
}
