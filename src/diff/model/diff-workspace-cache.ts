import { LRUCache } from "@/base/lru-cache";
import { DiffDocumentBuilder } from "./build-diff-document";
import type { DiffDocumentLook } from "./diff-look";
import type { DiffTextMeasurer } from "./text-measurer";

/** So many layouts of a diff are kept: wide and narrow, side by side and unified. */
const LIMIT = 4;

/** What the diffs of one workspace share: a view that comes back finds its lines laid out and measured. */
export interface DiffWorkspaceCache {
  /** The key names the font and its size, and whether the font is there yet. */
  getMeasurer: (key: string, create: () => DiffTextMeasurer) => DiffTextMeasurer;
  getBuilder: (look: DiffDocumentLook) => DiffDocumentBuilder;
}

export function createDiffWorkspaceCache(): DiffWorkspaceCache {
  const measurers = new LRUCache<string, DiffTextMeasurer>(LIMIT);
  const builders = new LRUCache<string, DiffDocumentBuilder>(LIMIT);
  return {
    getMeasurer(key, create) {
      const measurer = measurers.get(key) ?? create();
      measurers.set(key, measurer);
      return measurer;
    },
    getBuilder(look) {
      const { measurer, ...rest } = look;
      const key = JSON.stringify(rest);
      const known = builders.get(key);
      if (known?.look.measurer === measurer) return known;
      const builder = new DiffDocumentBuilder(look);
      builders.set(key, builder);
      return builder;
    },
  };
}
