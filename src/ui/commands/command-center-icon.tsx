import type { ComponentType } from "react";
import { foregroundMuted, ThemedIcon } from "../themed-icon";
import type { CommandCenterIcon } from "./command-center-registry";

type Glyph = ComponentType<{ size: number; color: string }>;

const icons = new WeakMap<Glyph, CommandCenterIcon>();

/** The glyph as the command center draws it: always the same component, so that a list with it stays the same. */
export function getCommandCenterIcon(glyph: Glyph): CommandCenterIcon {
  const known = icons.get(glyph);
  if (known) return known;
  const icon: CommandCenterIcon = ({ size }) => <ThemedIcon icon={glyph} size={size} color={foregroundMuted} />;
  icons.set(glyph, icon);
  return icon;
}
