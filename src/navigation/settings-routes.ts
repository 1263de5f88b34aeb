import { decodePathSegment, encodeFilePathForPathSegment } from "./path-segment";

const settingsSectionSlugs = [
  "general",
  "appearance",
  "sidebar",
  "chat",
  "terminal",
  "browser",
  "editor",
  "shortcuts",
  "integrations",
  "notifications",
  "permissions",
  "diagnostics",
  "about",
] as const;
/** A section of the app's own settings. */
export type SettingsSectionSlug = (typeof settingsSectionSlugs)[number];

const hostSectionSlugs = [
  "host",
  "projects",
  "connections",
  "pair-device",
  "agents",
  "metadata",
  "workspaces",
  "providers",
  "usage",
  "terminals",
  "plugins",
] as const;
/** A section of one host's settings. */
export type HostSectionSlug = (typeof hostSectionSlugs)[number];

/** A page of the settings. "root" is the list of the others, which a narrow window shows alone. */
export type SettingsView =
  | { kind: "root" }
  | { kind: "section"; section: SettingsSectionSlug }
  | { kind: "host"; serverId: string; section: HostSectionSlug }
  | { kind: "project"; serverId: string; projectId: string }
  | { kind: "plugin"; serverId: string; pluginId: string; screenId: string };

export function isSettingsSectionSlug(text: string): text is SettingsSectionSlug {
  return settingsSectionSlugs.some((slug) => slug === text);
}

export function normalizeHostSectionSlug(text: string): HostSectionSlug | null {
  return hostSectionSlugs.find((slug) => slug === text) ?? null;
}

export function buildSettingsRoute() {
  return "/settings" as const;
}

export function buildSettingsSectionRoute(section: SettingsSectionSlug) {
  return `/settings/${section}` as const;
}

/** Opens the sheet that adds a host, once for each new number. */
export function buildSettingsAddHostRoute(request: number) {
  return `${buildSettingsSectionRoute("general")}?addHost=${request}` as const;
}

export function buildSettingsHostRoute(serverId: string) {
  return `/settings/hosts/${encodeURIComponent(serverId)}` as const;
}

export function buildSettingsHostSectionRoute(serverId: string, section: HostSectionSlug) {
  // The projects of a host have an address of their own form.
  if (section === "projects") return buildProjectsSettingsRoute(serverId);
  return `${buildSettingsHostRoute(serverId)}/${section}` as const;
}

export function buildProjectsSettingsRoute(serverId: string) {
  return `/settings/hosts/${encodeFilePathForPathSegment(serverId)}/projects` as const;
}

export function buildProjectSettingsRoute(serverId: string, projectId: string) {
  return `${buildProjectsSettingsRoute(serverId)}/${encodeFilePathForPathSegment(projectId)}` as const;
}

/** The id in a parameter of the two routes above; empty when there is none. */
export function normalizeProjectSettingsRouteId(parameter: string | string[] | undefined): string {
  const text = (Array.isArray(parameter) ? parameter[0] : parameter)?.trim() ?? "";
  return decodePathSegment(text) ?? text;
}
