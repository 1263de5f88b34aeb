import { flattenExplorerTree } from "@/explorer/tree/explorer-tree";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

/** From listings that have just come, one folder with so many files and one open folder in it, to the rows of the tree. */
function timeToRows(count: number): number {
  const entries = Array.from({ length: count }, (_, n) => {
    const name = `file-${(n * 7919) % count}.ts`;
    return { name, path: name, kind: "file", size: n, modifiedAt: "" } as const;
  });
  const folder = { name: "src", path: "src", kind: "directory", size: 0, modifiedAt: "" } as const;
  const within = entries.map((entry) => ({ ...entry, path: `src/${entry.name}` }));
  return timeOf(() => {
    const directories = new Map([
      [".", { path: ".", entries: [folder, ...entries] }],
      ["src", { path: "src", entries: within }],
    ]);
    const expandedPaths = new Set([".", "src"]);
    flattenExplorerTree({ directories, expandedPaths, sortOption: "name", showHiddenFiles: true });
  }, 1);
}

export const rows: Row[] = [
  { name: "rows of a tree with 8000 files over 2000", figure: timeToRows(4000) / timeToRows(1000), bound: 6 },
];
