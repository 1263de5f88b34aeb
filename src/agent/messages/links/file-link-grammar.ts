import { isAbsolutePath, isHomeRelativePath, withoutTrailingSlashes } from "@/base/absolute-path";

interface Lines {
  lineStart?: number;
  lineEnd?: number;
}

/** A file that a link points at. `raw` is the text as it was given. */
export interface AssistantFileLinkTarget extends Lines {
  raw: string;
  /** With forward slashes; absolute, or below the home of whoever runs the host ("~/"). */
  path: string;
}

export type AssistantFileLinkClassification =
  | { kind: "external"; raw: string }
  | { kind: "directFile"; target: AssistantFileLinkTarget }
  /** A mere name: the target lies at the workspace's root until the file was looked for. */
  | { kind: "ambiguousFileCandidate"; target: AssistantFileLinkTarget };

interface Workspace {
  workspaceRoot?: string;
}

const EXTENSIONS = new Set(
  `astro bash c cc cjs cpp cs css cts cxx env fish go gql gradle graphql h hpp htm html ini java js json jsonc jsx kt
  kts less lock lua md mdx mjs mts php proto py rb rs sass scss sh sql svelte swift toml ts tsx txt vue xml yaml yml
  zsh`.split(/\s+/),
);

function normalizePathToken(text: string): string | null {
  const unquoted = text
    .trim()
    .replace(/^['"`]/, "")
    .replace(/['"`]$/, "");
  return unquoted ? unquoted.replaceAll("\\", "/") : null;
}

function normalizePathInput(text: string | null | undefined): string | null {
  return (text && normalizePathToken(text)?.replace(/\/{2,}/g, "/")) || null;
}

/** Paths on a Windows drive don't differ by case. */
function normalizePathForCompare(path: string): string {
  return /^[a-z]:/i.test(path) ? path.toLowerCase() : path;
}

/** Markdown escapes every address, also one that is the path of a file: blanks, umlauts, backslashes. */
export function safeDecodeURIComponent(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

function parseUrl(text: string): URL | null {
  try {
    return new URL(text);
  } catch {
    return null;
  }
}

function linesOf(start: string, end: string | undefined): Lines | null {
  const lineStart = Number(start);
  const lineEnd = end === undefined ? lineStart : Number(end);
  if (lineStart < 1 || lineEnd < lineStart) return null;
  return end === undefined ? { lineStart } : { lineStart, lineEnd };
}

/** Null for lines that cannot be; a fragment that names no lines is no fault. */
function parseLineFragment(fragment: string): Lines | null {
  const [, start, end] = /^#?L(\d+)(?:C\d+)?(?:-L?(\d+)(?:C\d+)?)?$/i.exec(fragment) ?? [];
  return start === undefined ? {} : linesOf(start, end);
}

/** The path is as short as possible. Each pattern takes linear time, however the text is made. */
const TOKEN_FORMS = [
  /^(.+?):(\d+)(?::\d+)?(?:-(\d+)(?::\d+)?)?$/,
  /^(.+?)\((\d+)(?:,\d+)?(?:-(\d+)(?:,\d+)?)?\)$/,
  /^(.*?\S)\s+lines?\s+(\d+)(?:-(\d+))?$/i,
];

interface PathParts {
  path: string;
  lines: Lines;
}

function splitInlinePathToken(text: string): PathParts | null {
  const trimmed = text.trim();
  for (const form of TOKEN_FORMS) {
    const [, written, start, end] = form.exec(trimmed) ?? [];
    if (written === undefined || start === undefined) continue;
    const path = written.includes("://") ? null : normalizePathToken(written);
    const lines = linesOf(start, end);
    return path && lines ? { path, lines } : null;
  }
  return null;
}

/** A path with lines, as compilers and people write it: "a.py:3:1", "a.py(3,1)", "a.py line 3". */
export function parseInlinePathToken(text: string | null | undefined): AssistantFileLinkTarget | null {
  const parts = text ? splitInlinePathToken(text) : null;
  return text && parts ? { raw: text, path: parts.path, ...parts.lines } : null;
}

function isPlausibleFileName(name: string): boolean {
  const dot = name.lastIndexOf(".");
  const isKnown = dot >= 0 && EXTENSIONS.has(name.slice(dot + 1).toLowerCase());
  if (!name.startsWith(".") || name === ".env") return isKnown;
  // Most often ".ts" is an ending, ".map()" a method, and "..." what was left out.
  return (dot > 0 || !isKnown) && !/^\.+$|\)$/.test(name);
}

function isPlausibleLocalPath(text: string): boolean {
  const path = normalizePathToken(text);
  if (!path) return false;
  if (isAbsolutePath(path) || /^(?:\.\.?|~)\//.test(path)) return true;
  const segments = path.split("/").filter(Boolean);
  const looksLikeDomain = segments.length > 1 && /^[a-z\d-]+(?:\.[a-z\d-]+)+$/i.test(segments[0]!);
  return !looksLikeDomain && isPlausibleFileName(segments.at(-1) ?? "");
}

/** The path before the "#", and the lines behind it. */
function splitFragment(text: string): PathParts | null {
  const hash = text.indexOf("#");
  const path = hash < 0 ? text : text.slice(0, hash);
  const lines = parseLineFragment(text.slice(path.length));
  return lines && { path: safeDecodeURIComponent(path), lines };
}

/** The path and its lines, whether it looks like one or not. */
function splitPathParts(text: string): PathParts | null {
  const parts = splitFragment(text);
  if (!parts) return null;
  return splitInlinePathToken(parts.path) ?? (parts.path && !parts.path.includes(":") ? parts : null);
}

function parseLocalPathParts(text: string): PathParts | null {
  const normalized = normalizePathToken(text);
  if (!normalized || normalized.includes("?")) return null;
  const parts = splitPathParts(normalized);
  return parts && isPlausibleLocalPath(parts.path) ? parts : null;
}

/** Null for a path that climbs above the root. A slash at the end, which marks a folder, is kept. */
function resolveUnderRoot(relative: string, root: string): string | null {
  const kept: string[] = [];
  for (const segment of relative.split("/")) {
    if (segment === "..") {
      if (kept.pop() === undefined) return null;
    } else if (segment && segment !== ".") kept.push(segment);
  }
  const base = withoutTrailingSlashes(root);
  if (kept.length === 0) return base || "/";
  return `${base}/${kept.join("/")}${relative.endsWith("/") ? "/" : ""}`;
}

function parseWorkspaceRelativeFileLink(text: string, { workspaceRoot }: Workspace): AssistantFileLinkTarget | null {
  const parts = parseLocalPathParts(text);
  if (!parts || isAbsolutePath(parts.path)) return null;
  if (isHomeRelativePath(parts.path)) return { raw: text, path: parts.path, ...parts.lines };
  const root = normalizePathInput(workspaceRoot);
  const path = root && resolveUnderRoot(parts.path, root);
  return path ? { raw: text, path, ...parts.lines } : null;
}

function isExternalHref(text: string): boolean {
  if (text.includes("://")) return !/^file:\/\//i.test(text);
  // "app.py:12" has no scheme "app.py".
  return /^[a-z][a-z\d+.-]*:/i.test(text) && !/^[a-z]:[\\/]/i.test(text) && !splitInlinePathToken(text);
}

export function parseFileProtocolUrl(text: string): AssistantFileLinkTarget | null {
  const url = parseUrl(text.trim());
  if (url?.protocol !== "file:") return null;
  const path = safeDecodeURIComponent(url.pathname)
    .replaceAll("\\", "/")
    .replace(/^\/(?=[a-z]:\/)/i, "");
  const lines = parseLineFragment(url.hash);
  if (!path || !lines) return null;
  // Agents write the line behind a path also where it is an address: "file:///a.py:3".
  const token = lines.lineStart === undefined ? splitInlinePathToken(path) : null;
  const isToken = token !== null && isPlausibleFileName(token.path.slice(token.path.lastIndexOf("/") + 1));
  return isToken ? { raw: text, path: token.path, ...token.lines } : { raw: text, path, ...lines };
}

/** "C:/a.py#L3": no address, though it begins like one. */
function parseDrivePath(text: string): AssistantFileLinkTarget | null {
  const parts = splitFragment(text);
  const path = parts && normalizePathToken(parts.path);
  return path ? { raw: text, path, ...parts.lines } : null;
}

/** An absolute path written as in an address: with lines, escapes and a query, which is dropped. */
function parseAbsolutePathUrl(text: string): AssistantFileLinkTarget | null {
  // "//" alone begins a comment, and "/" a command.
  if (!isAbsolutePath(text) || /^[\\/]+$/.test(text)) return null;
  // The text is parsed as the path of a made-up address. By itself, "c:" would be read as a scheme, and the server of
  // a network share as the address's host.
  const url = parseUrl(`http://placeholder.invalid/${text}`);
  const path = url && normalizePathToken(safeDecodeURIComponent(url.pathname).replace(/^\/(?=\/|[a-z]:\/)/i, ""));
  const lines = url && parseLineFragment(url.hash);
  return path && lines && isAbsolutePath(path) ? { raw: text, path, ...lines } : null;
}

export function parseAssistantFileLink(text: string, workspace: Workspace = {}): AssistantFileLinkTarget | null {
  const fileUrl = parseFileProtocolUrl(text);
  if (fileUrl) return fileUrl;
  const trimmed = text.trim();
  if (!trimmed || isExternalHref(trimmed)) return null;
  const token = parseInlinePathToken(trimmed);
  if (token && isAbsolutePath(token.path)) return { ...token, path: safeDecodeURIComponent(token.path) };
  if (/^[a-z]:[\\/][^?#]*(?:#[^?]*)?$/i.test(trimmed)) return parseDrivePath(trimmed);
  return parseWorkspaceRelativeFileLink(trimmed, workspace) ?? parseAbsolutePathUrl(trimmed);
}

/** The path below the root, "" for the root itself, null for a path elsewhere. */
function relativeTo(root: string, path: string): string | null {
  const base = withoutTrailingSlashes(root);
  const [comparedBase, compared] = [normalizePathForCompare(base), normalizePathForCompare(path)];
  if (compared === (comparedBase || "/")) return "";
  return compared.startsWith(`${comparedBase}/`) ? path.slice(base.length + 1) : null;
}

function isBareName(text: string, { path }: AssistantFileLinkTarget, { workspaceRoot }: Workspace): boolean {
  const root = normalizePathInput(workspaceRoot);
  if (!root || relativeTo(root, path) === null) return false;
  const parts = parseLocalPathParts(text);
  return !!parts && !isAbsolutePath(parts.path) && !parts.path.includes("/");
}

/** What a link or a piece of code in an agent's answer names; null when it is neither address nor file. */
export function classifyAssistantFileLink(
  text: string | null | undefined,
  workspace: Workspace = {},
): AssistantFileLinkClassification | null {
  // An escaped backslash would hide that "C:%5Ca.py" is a path.
  const trimmed = text?.trim().replace(/%5c/gi, "\\");
  if (!text || !trimmed) return null;
  if (isExternalHref(trimmed)) return { kind: "external", raw: text };
  if (/\s/.test(trimmed)) return null;
  const target = parseAssistantFileLink(trimmed, workspace);
  if (!target) return null;
  return { kind: isBareName(trimmed, target, workspace) ? "ambiguousFileCandidate" : "directFile", target };
}

/** Whether a text by itself, whatever address it was given, looks like a file. */
export function isFileLookingAssistantToken(text: string): boolean {
  const token = normalizePathToken(text);
  if (!token || /[\s?]|:\/\//.test(token)) return false;
  const parts = splitPathParts(token);
  return !!parts && isPlausibleLocalPath(parts.path);
}

export interface InlinePathTarget {
  /** "." is the working directory itself. */
  directory: string;
  file?: string;
}

/** Where a path lies, seen from the working directory. */
export function normalizeInlinePathTarget(
  path: string | null | undefined,
  cwd: string | null | undefined,
): InlinePathTarget | null {
  const normalized = normalizePathInput(path);
  if (!normalized) return null;
  const root = normalizePathInput(cwd);
  const below = root && isAbsolutePath(root) && isAbsolutePath(normalized) ? relativeTo(root, normalized) : null;
  const shown = (below ?? normalized).replace(/^\.\//, "");
  if (!shown || shown === ".") return { directory: "." };
  if (shown.endsWith("/")) return { directory: withoutTrailingSlashes(shown) || "." };
  return { directory: shown.slice(0, Math.max(shown.lastIndexOf("/"), 0)) || ".", file: shown };
}
