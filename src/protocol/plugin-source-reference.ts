import type { PluginInstallation, PluginSourceIdentity } from "./plugin-records.ts";

// The one line by which a person names where a plugin comes from: a folder, a repository or a package, and then perhaps
// a colon and the plugin's folder in there.

export interface PluginSourceReference {
  source: string;
  pluginPath?: string;
}

/** Whether the path means the same on every system, and leads nowhere outside. */
export function isPortableRelativePluginPath(path: string): boolean {
  if (path === ".") return true;
  return !path.includes(":") && path.split(/[/\\]/).every((piece) => piece !== "" && piece !== "." && piece !== "..");
}

/** With `scp`, the colon in "user@host:path" belongs to the address. */
export function splitPluginPath(text: string, { scp }: { scp: boolean }): PluginSourceReference {
  const colon = text.lastIndexOf(":");
  const pluginPath = text.slice(colon + 1);
  if (colon === -1 || !isPortableRelativePluginPath(pluginPath)) return { source: text };
  const scheme = text.indexOf("://");
  if (scheme !== -1) {
    const pathStart = text.indexOf("/", scheme + 3);
    if (pathStart === -1 || colon < pathStart) return { source: text };
  } else if (scp && /^[^/@\s]+@[^:\s]+:/.exec(text)?.[0].length === colon + 1) {
    return { source: text };
  }
  return { source: text.slice(0, colon), pluginPath };
}

export function parsePluginSourceReference(reference: string): PluginSourceReference {
  const prefix = /^(?:npm:|github:|git:(?!\/\/))/.exec(reference)?.[0] ?? "";
  const { source, ...path } = splitPluginPath(reference.slice(prefix.length), { scp: prefix !== "npm:" });
  return { source: prefix + source, ...path };
}

export function formatPluginSourceReference(source: string, pluginPath?: string): string {
  if (pluginPath === undefined) return source;
  if (isPortableRelativePluginPath(pluginPath)) return `${source}:${pluginPath}`;
  throw new Error("Plugin path must be a portable path relative to the repository");
}

export function formatPluginIdentity(identity: PluginSourceIdentity): string {
  if (identity.kind === "directory") return identity.path;
  const source = identity.kind === "npm" ? `npm:${identity.packageName}` : `git:${identity.remote}`;
  return identity.pluginPath === "." ? source : `${source}:${identity.pluginPath}`;
}

/** With the revision that is installed; of a commit its beginning says enough. */
export function formatPluginInstallation({ identity, currentRevision }: PluginInstallation): string {
  const revision = identity.kind === "git" ? currentRevision?.slice(0, 12) : currentRevision;
  return revision ? `${formatPluginIdentity(identity)} · ${revision}` : formatPluginIdentity(identity);
}
