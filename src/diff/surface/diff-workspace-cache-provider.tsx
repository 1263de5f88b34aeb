import { createContext, use, useState, type ReactNode } from "react";
import { createDiffWorkspaceCache, type DiffWorkspaceCache } from "../model/diff-workspace-cache";

const CacheContext = createContext<DiffWorkspaceCache | null>(null);

/** Stands around all that shows diffs of one workspace. */
export function DiffDocumentWorkspaceCacheProvider({ children }: { children: ReactNode }) {
  const [cache] = useState(createDiffWorkspaceCache);
  return <CacheContext value={cache}>{children}</CacheContext>;
}

/** Without a workspace around it, a diff keeps its own. */
export function useDiffWorkspaceCache(): DiffWorkspaceCache {
  const [own] = useState(createDiffWorkspaceCache);
  return use(CacheContext) ?? own;
}
