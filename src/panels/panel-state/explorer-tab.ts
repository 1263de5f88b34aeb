import { z } from "zod";

export const ExplorerTabSchema = z.enum(["changes", "files", "pr"]);
export type ExplorerTab = z.infer<typeof ExplorerTabSchema>;

/** A directory on a host, as the explorer shows it. */
export interface ExplorerCheckout {
  serverId: string;
  cwd: string;
  isGit: boolean;
}

/** Null when either is blank. */
export function buildExplorerCheckoutKey(serverId: string, cwd: string): string | null {
  return serverId.trim() && cwd.trim() ? `${serverId.trim()}::${cwd.trim()}` : null;
}

/** Without git there are no changes to show. */
export function coerceExplorerTabForCheckout(tab: ExplorerTab, isGit: boolean): ExplorerTab {
  return tab === "changes" && !isGit ? "files" : tab;
}

/** The tab that the explorer was left on there. */
export function resolveExplorerTabForCheckout({
  serverId,
  cwd,
  isGit,
  explorerTabByCheckout,
}: ExplorerCheckout & { explorerTabByCheckout: Readonly<Record<string, ExplorerTab>> }): ExplorerTab {
  const key = buildExplorerCheckoutKey(serverId, cwd);
  return coerceExplorerTabForCheckout((key !== null && explorerTabByCheckout[key]) || "changes", isGit);
}
