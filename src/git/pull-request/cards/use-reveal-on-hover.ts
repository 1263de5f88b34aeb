import { useState, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { isNative } from "@/device/platform";
import { useKeyboardWithin } from "@/ui/attention/use-keyboard-within";
import { usePointerOver } from "@/ui/attention/use-pointer-over";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

/** Whether the menus of a card can be seen: while the pointer or the keyboard is there, and for fingers always. */
export function useRevealOnHover(view: RefObject<HostInstance | null>) {
  const [isHovered, setIsHovered] = useState(false);
  const [isMenuOpen, setMenuOpen] = useState(false);
  const isCompact = useIsCompactFormFactor();
  usePointerOver(view, setIsHovered);
  const hasKeyboard = useKeyboardWithin(view, isMenuOpen);
  return { actionsVisible: isHovered || isMenuOpen || hasKeyboard || isNative || isCompact, setMenuOpen };
}
