import type { ReactNode } from "react";

/** Nothing hovers over a phone. */
export function WorkspaceHoverCard(_card: Record<string, unknown>): null {
  return null;
}

export function WorkspaceHoverCardProvider({ children }: { children: ReactNode }) {
  return children;
}
