/** The tab that a workspace is asked to open when it is shown. */
export type WorkspaceOpenIntent =
  | { kind: "agent"; agentId: string }
  | { kind: "terminal"; terminalId: string }
  | { kind: "file"; path: string }
  | { kind: "setup"; workspaceId: string }
  | { kind: "draft"; draftId: string };

/** Reads "agent:ID" and its siblings; null for any other text. */
export function parseWorkspaceOpenIntent(text: string): WorkspaceOpenIntent | null {
  const [, kind, id = ""] = /^(\w+):(.+)$/s.exec(text) ?? [];
  switch (kind) {
    case "agent":
      return { kind, agentId: id };
    case "terminal":
      return { kind, terminalId: id };
    case "file":
      return { kind, path: id };
    case "setup":
      return { kind, workspaceId: id };
    case "draft":
      return { kind, draftId: id };
    default:
      return null;
  }
}
