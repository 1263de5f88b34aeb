import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { createChangelogLoader, type ChangelogLoadState } from "./changelog-loader";

/** Follows the change log while it is visible. */
export function useChangelog(visible: boolean): { state: ChangelogLoadState; reload: () => void } {
  const [loader] = useState(createChangelogLoader);
  useEffect(() => {
    if (!visible) return;
    loader.start();
    return loader.stop;
  }, [loader, visible]);
  return { state: useStore(loader.store), reload: loader.reload };
}
