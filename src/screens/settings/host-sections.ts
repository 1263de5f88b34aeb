/*
 * Lists the sections of a host as plain data: an id, the key of its label and its icon. Labels are
 * kept as keys, not as texts, so they can be translated when they are shown.
 */
import type { ComponentType } from "react";
import type { HostSectionSlug } from "@/navigation/settings-routes";
import {
  Blocks,
  Bot,
  Boxes,
  FolderGit2,
  Gauge,
  Network,
  Server,
  Smartphone,
  Sparkles,
  SquareTerminal,
} from "@/ui/icons";

interface HostSection {
  id: HostSectionSlug;
  labelKey: `settings.hostSections.${Exclude<HostSectionSlug, "pair-device">}` | "openProject.tiles.pairDevice.title";
  icon: ComponentType<{ size: number; color: string }>;
}

/**
 * Derives the key from the id, so that "agents" gets "settings.hostSections.agents". "pair-device"
 * is excluded by type because its label comes from another part of the translations; its entry is
 * written out in full.
 */
const section = (id: Exclude<HostSectionSlug, "pair-device">, icon: HostSection["icon"]): HostSection => ({
  id,
  labelKey: `settings.hostSections.${id}`,
  icon,
});

/** The settings of one host, in the order of the sidebar. `hostPages` has their pages. */
export const hostSections: readonly HostSection[] = [
  section("host", Server),
  section("projects", FolderGit2),
  section("connections", Network),
  { id: "pair-device", labelKey: "openProject.tiles.pairDevice.title", icon: Smartphone },
  section("agents", Bot),
  section("metadata", Sparkles),
  section("workspaces", FolderGit2),
  section("providers", Boxes),
  section("usage", Gauge),
  section("terminals", SquareTerminal),
  section("plugins", Blocks),
];
