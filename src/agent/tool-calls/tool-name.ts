/** Providers write the same tool's name in their own ways: compare names only in this form. */
export function normalizeToolName(name: string): string {
  return name.trim().toLowerCase();
}

export function tokenizeToolName(name: string): string[] {
  return normalizeToolName(name).match(/[a-z0-9]+/g) ?? [];
}

export function getToolLeafName(name: string): string | null {
  return tokenizeToolName(name).at(-1) ?? null;
}

/** The tool that says something aloud, wherever it comes from: `speak`, `mcp__voice__speak`. */
export function isSpeakToolName(name: string): boolean {
  return getToolLeafName(name) === "speak";
}

function splitAtDoubleUnderscores(name: string): string[] {
  return name.split("__").filter(Boolean);
}

export function isLikelyNamespacedToolName(name: string): boolean {
  const normalized = normalizeToolName(name);
  if (/[.:/]/.test(normalized)) return true;
  const pieces = normalized.includes("__") ? splitAtDoubleUnderscores(normalized) : [];
  return pieces.length > 2 || (pieces.length === 2 && pieces[1]!.includes("_"));
}

export function isLikelyExternalToolName(name: string): boolean {
  return isSpeakToolName(name) || isLikelyNamespacedToolName(name);
}

function isOwnServer(server: string | undefined): boolean {
  return server === "ruvak" || server?.startsWith("ruvak_") === true;
}

/**
 * What a tool of the daemon's own is called among its kind: `create_agent` of `mcp__ruvak__create_agent`, `agents.list`
 * of `ruvak.agents.list`. Null for every other tool.
 */
export function ravAvivaToolLeafName(name: string): string | null {
  const normalized = normalizeToolName(name);
  if (normalized.includes("__")) {
    const [protocol, server, ...leaf] = splitAtDoubleUnderscores(normalized);
    return protocol === "mcp" && isOwnServer(server) && leaf.length > 0 ? leaf.join("__") : null;
  }
  const dot = normalized.indexOf(".");
  return dot > 0 && isOwnServer(normalized.slice(0, dot)) ? normalized.slice(dot + 1) : null;
}

/** Whether the daemon itself offers the tool to its agents. Its speak tool counts as anyone's. */
export function isRuvakToolName(name: string): boolean {
  return !isSpeakToolName(name) && ravAvivaToolLeafName(name) !== null;
}
