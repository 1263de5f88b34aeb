import type { WorkspaceBrowsers } from "../actions/open-tabs";

/** A phone shows no pages in tabs. */
export function getWorkspaceBrowsers(): WorkspaceBrowsers | null {
  return null;
}

export function endPagesWithTheirTabs(): () => void {
  return () => {};
}
