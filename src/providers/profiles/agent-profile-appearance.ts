/*
 * Holds the icons and colours that a profile can have, and narrows the free strings of a stored
 * profile to them. The key and colour lists are derived from the tables, so a new icon needs only
 * an entry in agentProfileIcons. Unknown values never throw: an icon becomes null, a colour
 * "none".
 */
import { IDENTITY_COLOR_NAMES, type IdentityColorName } from "@/base/identity-color-names";
import {
  BookOpen,
  Boxes,
  Brain,
  Bug,
  Cloud,
  Code,
  Compass,
  Cpu,
  Database,
  Eye,
  Feather,
  FileText,
  FlaskConical,
  GitBranch,
  Globe,
  Hammer,
  Layers,
  Microscope,
  Package,
  Palette,
  Pencil,
  Rocket,
  Search,
  Server,
  Shield,
  Sparkles,
  Terminal,
  TestTube,
  Wrench,
} from "@/ui/icons";

/** What a profile may be drawn as, in the order in which people choose. */
export const agentProfileIcons = {
  code: Code,
  terminal: Terminal,
  bug: Bug,
  wrench: Wrench,
  hammer: Hammer,
  flask: FlaskConical,
  testTube: TestTube,
  microscope: Microscope,
  search: Search,
  eye: Eye,
  palette: Palette,
  feather: Feather,
  pencil: Pencil,
  fileText: FileText,
  book: BookOpen,
  rocket: Rocket,
  package: Package,
  boxes: Boxes,
  server: Server,
  database: Database,
  cpu: Cpu,
  cloud: Cloud,
  globe: Globe,
  gitBranch: GitBranch,
  layers: Layers,
  compass: Compass,
  brain: Brain,
  sparkles: Sparkles,
  shield: Shield,
};
export type AgentProfileIconKey = keyof typeof agentProfileIcons;
/**
 * String keys such as these keep the order in which they are written, so moving an entry above
 * also moves it here.
 */
export const AGENT_PROFILE_ICON_KEYS = Object.keys(agentProfileIcons) as AgentProfileIconKey[];

export type AgentProfileColor = IdentityColorName | "none";
export const AGENT_PROFILE_COLORS: readonly AgentProfileColor[] = ["none", ...IDENTITY_COLOR_NAMES];

/** Null for none, and for one that another version of the app may know. */
export function resolveAgentProfileIconKey(icon: string | null | undefined): AgentProfileIconKey | null {
  // Searching the list, instead of indexing the object, keeps inherited names such as
  // "constructor" from passing as icons.
  return AGENT_PROFILE_ICON_KEYS.find((key) => key === icon) ?? null;
}

export function resolveAgentProfileColor(color: string | null | undefined): AgentProfileColor {
  // Null and undefined equal no name and end as "none" too.
  return AGENT_PROFILE_COLORS.find((name) => name === color) ?? "none";
}
