import type { ReactNode } from "react";

/** A phone keeps only the workspace on screen, so its deck can stand in the route, where one swipes back from it. */
export function WorkspaceDeckHolder({ children }: { children: ReactNode }) {
  return children;
}
