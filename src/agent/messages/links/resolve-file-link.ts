import { isHomeRelativePath, pathBelow, withoutTrailingSlashes } from "@/base/absolute-path";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError } from "@/client/errors";
import { i18n } from "@/i18n/i18n";
import {
  classifyAssistantFileLink,
  isFileLookingAssistantToken,
  type AssistantFileLinkTarget,
} from "./file-link-grammar";

/** A link as the markdown describes it. */
export interface AssistantLinkSource {
  href: string;
  text?: string;
  title?: string;
  /** "linkify" for an address that was found in the text. */
  markup?: string;
  /** "auto" for such an address, too. */
  sourceInfo?: string;
  /** Code that is read as a path. */
  sourceType?: "inline-code";
}

export type AssistantFileLinkResolution =
  | {
      kind: "resolved";
      value:
        | { kind: "ignored" }
        | { kind: "external"; url: string }
        | { kind: "file"; target: AssistantFileLinkTarget };
    }
  /**
   * The host has to be asked for a file whose path ends with `ambiguousQuery`. What it finds replaces the path of
   * `target`.
   */
  | { kind: "needsLookup"; ambiguousQuery: string; token: string; target: AssistantFileLinkTarget };

/**
 * The part of the link that says where it leads. "README.md" in a text is a file, even where the parser took it for a
 * web address.
 */
export function getAssistantFileLinkToken({ href, text, markup, sourceInfo, sourceType }: AssistantLinkSource): string {
  const isWritten = markup === "linkify" || sourceInfo === "auto" || sourceType === "inline-code";
  const token = isWritten && text?.trim();
  return token && isFileLookingAssistantToken(token) ? token : href;
}

const withSlashes = (path: string) => path.replaceAll("\\", "/");

interface Workspace {
  workspaceRoot: string;
}

interface DirectFile {
  source: AssistantLinkSource;
  token: string;
  context: Workspace;
  target: AssistantFileLinkTarget;
}

/**
 * Whether the host has to be asked where a file really is. Paths in inline code may be relative to any folder, so
 * only absolute ones are trusted. Folders are not looked for.
 */
export function shouldResolveDirectFileThroughSuggestions({ source, token, context, target }: DirectFile): boolean {
  const root = context.workspaceRoot.trim();
  const isTrusted = /^(?:\/|file:\/\/|[a-z]:[\\/])/i.test(token) || target.path.endsWith("/");
  return source.sourceType === "inline-code" && !isTrusted && !!root && pathBelow(root, target.path) !== null;
}

export function getAmbiguousSuggestionQuery({ path }: AssistantFileLinkTarget, workspaceRoot: string): string {
  return pathBelow(workspaceRoot, path) ?? (withSlashes(path).split("/").at(-1) || path);
}

export function classifyForResolution(source: AssistantLinkSource, context: Workspace): AssistantFileLinkResolution {
  const token = getAssistantFileLinkToken(source).trim();
  const found = classifyAssistantFileLink(token, context);
  if (!found) return ignored;
  if (found.kind === "external") return { kind: "resolved", value: { kind: "external", url: token } };
  const { target } = found;
  if (found.kind === "directFile" && !shouldResolveDirectFileThroughSuggestions({ source, token, context, target }))
    return { kind: "resolved", value: { kind: "file", target } };
  const root = context.workspaceRoot.trim();
  if (!root) return ignored;
  return { kind: "needsLookup", ambiguousQuery: getAmbiguousSuggestionQuery(target, root), token, target };
}

const ignored: AssistantFileLinkResolution = { kind: "resolved", value: { kind: "ignored" } };

export class UnresolvedFileLinkError extends Error {
  override readonly name = "UnresolvedFileLinkError";
  readonly token: string;

  constructor(token: string) {
    super(i18n.t("common.errors.noFileFound", { token }));
    this.token = token;
  }
}

export type GetDirectorySuggestions = DaemonClient["getDirectorySuggestions"];

interface Lookup {
  ambiguousQuery: string;
  token: string;
  target: AssistantFileLinkTarget;
  workspaceRoot: string;
  getDirectorySuggestions: GetDirectorySuggestions;
}

/** Asks the host where the file really is. Fails with an UnresolvedFileLinkError, unless the host can't be asked. */
export async function fetchDaemonResolution(lookup: Lookup): Promise<AssistantFileLinkTarget> {
  const { ambiguousQuery, token, target, getDirectorySuggestions } = lookup;
  const root = lookup.workspaceRoot.trim();
  const search = {
    query: ambiguousQuery,
    cwd: root,
    includeFiles: true,
    includeDirectories: false,
    matchMode: "suffix",
    limit: 1,
  } as const;
  const answer = root ? await getDirectorySuggestions(search).catch(ignoreRefusal) : null;
  const file = answer?.error ? undefined : answer?.entries.find(({ kind }) => kind === "file");
  if (!file) throw new UnresolvedFileLinkError(token);
  const path = `${withoutTrailingSlashes(withSlashes(root))}/${withSlashes(file.path).replace(/^\/+/, "")}`;
  return { ...target, path };
}

function ignoreRefusal(error: unknown): null {
  if (error instanceof DaemonConnectionError) throw error;
  return null;
}

/** What a tooltip says of a file: its path in the workspace, or the whole one elsewhere, and its lines. */
export function formatFileLinkTooltipPath(link: { target: AssistantFileLinkTarget; workspaceRoot: string }): string {
  const { path, lineStart, lineEnd } = link.target;
  const shown = (!isHomeRelativePath(path) && pathBelow(link.workspaceRoot, path)) || path;
  if (lineStart === undefined) return shown;
  return `${shown}:${lineStart}${lineEnd === undefined || lineEnd === lineStart ? "" : `-${lineEnd}`}`;
}
