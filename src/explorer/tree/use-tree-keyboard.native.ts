/*
 * Gives the tree on phones empty props and a focus function that does nothing.
 */
import type { RefObject } from "react";
import type { FlatList } from "react-native";
import type { TreeKeyboard, TreeKeyboardOptions } from "./tree-keyboard-options";

/**
 * One shared object, so its identity is stable between renders.
 */
const none: TreeKeyboard = { treeProps: {}, focusTree: () => {} };

/** Phones have no keys for this. */
export function useTreeKeyboard(_list: RefObject<FlatList | null>, _options: TreeKeyboardOptions): TreeKeyboard {
  return none;
}
