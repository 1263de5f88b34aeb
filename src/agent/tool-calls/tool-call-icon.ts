/*
 * Gives the component that draws a tool call's icon, by looking up the name that the tool's name
 * and the detail resolve to.
 */
import type { ComponentType } from "react";
import type { ToolCallDetail, ToolCallIconName } from "@/protocol/tool-call-detail";
import { Bot, Brain, Eye, MicVocal, Pencil, Search, Sparkles, SquareTerminal, Wrench } from "@/ui/icons";
import { RuvakLogo } from "@/ui/ruvak-logo";
import { resolveToolCallIconName } from "./tool-call-icon-name";

export type ToolCallIcon = ComponentType<{ size: number; color: string }>;

/**
 * A Record over ToolCallIconName does not compile unless each name has its entry, which is why the
 * lookup needs no fallback.
 */
const ICONS: Record<ToolCallIconName, ToolCallIcon> = {
  wrench: Wrench,
  square_terminal: SquareTerminal,
  eye: Eye,
  pencil: Pencil,
  search: Search,
  bot: Bot,
  sparkles: Sparkles,
  brain: Brain,
  mic_vocal: MicVocal,
  ruvak: RuvakLogo,
};

export function componentForToolCallIcon(name: ToolCallIconName): ToolCallIcon {
  return ICONS[name];
}

export function resolveToolCallIcon(name: string, detail: ToolCallDetail | undefined): ToolCallIcon {
  return componentForToolCallIcon(resolveToolCallIconName(name, detail));
}
