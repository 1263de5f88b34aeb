import type { FlatList, KeyDownEvent } from "react-native";
import type { RefObject } from "react";
import { domElement } from "@/ui/dom-element";
import type { TreeKeyboard, TreeKeyboardOptions } from "./tree-keyboard-options";

/** What makes a list a tree for the keyboard. The focus stays on the tree, whatever it scrolls out of sight. */
export function useTreeKeyboard(
  list: RefObject<FlatList | null>,
  { label, onKey, openMenu }: TreeKeyboardOptions,
): TreeKeyboard {
  /** Beside the row that the keyboard is on. */
  const openMenuOfRow = (tree: HTMLElement) => {
    const { left, bottom } = (tree.ariaActiveDescendantElement ?? tree).getBoundingClientRect();
    openMenu({ clientX: left + 24, clientY: bottom });
  };
  const treeProps = {
    role: "tree",
    "aria-label": label,
    tabIndex: 0,
    onKeyDown: (event: KeyDownEvent) => {
      const tree = event.currentTarget as unknown as HTMLElement;
      const { key, shiftKey, ctrlKey, metaKey, altKey } = event.nativeEvent as unknown as KeyboardEvent;
      // A field for a name has its keys for itself.
      if ((event.target as unknown) !== tree || ctrlKey || metaKey || altKey) return;
      if (shiftKey && key === "F10") openMenuOfRow(tree);
      else if (shiftKey || !onKey(key)) return;
      event.preventDefault();
    },
    onContextMenu: (event: MouseEvent) => {
      const { button, pointerType } = (event as unknown as { nativeEvent: PointerEvent }).nativeEvent;
      // The key for menus comes without a pointer.
      if (event.target !== event.currentTarget || button === 2 || pointerType) return;
      event.preventDefault();
      event.stopPropagation();
      openMenuOfRow(event.currentTarget as HTMLElement);
    },
    // A text that is still selected elsewhere would keep the rows from being pressed.
    onPointerDown: ({ target }: { target: unknown }) => {
      if (!(target instanceof HTMLInputElement)) getSelection()?.removeAllRanges();
    },
  };
  const focusTree = () => domElement(list.current?.getNativeScrollRef() ?? null)?.focus({ preventScroll: true });
  return { treeProps, focusTree };
}
