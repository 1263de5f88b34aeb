/*
 * Turns the names that stand for an agent's modes and features into glyphs to draw. A mode's icon
 * name comes from getModeVisuals, while a feature brings its name along; each kind has a map of
 * its own. A name that is not in its map ends in a general glyph, except for
 * getAgentModeOptionIcon, which leaves that case to its caller.
 */
import type { ComponentType } from "react";
import { getModeVisuals } from "@/protocol/provider-catalog";
import {
  Bot,
  Brain,
  ListTodo,
  Settings2,
  Shield,
  ShieldAlert,
  ShieldCheck,
  ShieldEllipsis,
  ShieldOff,
  ShieldPlus,
  ShieldQuestionMark,
  Zap,
} from "@/ui/icons";
import type { ProviderDefinition } from "../definitions/provider-definitions";

export type Glyph = ComponentType<{ size: number; color: string }>;

// Maps: a host may name any icon, "constructor" too.
const modeIcons = new Map<string | undefined, Glyph>(
  Object.entries({
    Bot,
    Shield,
    ShieldAlert,
    ShieldCheck,
    ShieldEllipsis,
    ShieldOff,
    ShieldPlus,
    ShieldQuestionMark,
  }),
);
/**
 * The names here are in kebab case, but those for modes are in Pascal case: "shield-check" finds
 * nothing among the modes, nor "ShieldCheck" here.
 */
const featureIcons = new Map<string | undefined, Glyph>([
  ["list-todo", ListTodo],
  ["shield-check", ShieldCheck],
  ["zap", Zap],
]);

export const ThinkingIcon: Glyph = Brain;
export const PlanModeIcon: Glyph = ListTodo;

/** None for a mode without one that is known. */
export function getAgentModeOptionIcon(
  providerId: string,
  modeId: string,
  definitions: readonly ProviderDefinition[],
): Glyph | undefined {
  // Without visuals the key is undefined, which no entry has, so that case needs no check of its
  // own.
  return modeIcons.get(getModeVisuals(providerId, modeId, definitions)?.icon);
}

export function getAgentModeIcon(
  providerId: string,
  modeId: string,
  definitions: readonly ProviderDefinition[],
): Glyph {
  return getAgentModeOptionIcon(providerId, modeId, definitions) ?? Bot;
}

export function getAgentFeatureIcon(icon: string | undefined): Glyph {
  return featureIcons.get(icon) ?? Settings2;
}
