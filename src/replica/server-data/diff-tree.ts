/*
 * Turns a flat list of changed files into a sorted directory tree, and the tree into the rows that
 * a panel can show. Building comes first, joining lone directories is an optional step on the
 * finished tree, and flattening walks depth-first while it sums the changes upwards. Ordering a
 * plain list runs the same build and flatten, so its order agrees with the tree's. File objects
 * pass through by reference.
 */
import type { CheckoutDiffFile } from "@/protocol/checkout-records";

export interface DiffTreeDirectory {
  kind: "dir";
  /** "" for the root. */
  dirPath: string;
  name: string;
  children: DiffTreeNode[];
}

export interface DiffTreeFile {
  kind: "file";
  file: CheckoutDiffFile;
  /** The file's place in the list that the tree was made from. */
  fileIndex: number;
  name: string;
}

export type DiffTreeNode = DiffTreeDirectory | DiffTreeFile;

export type DiffTreeRow =
  | { kind: "folder"; dirPath: string; displayName: string; depth: number; additions: number; deletions: number }
  | { kind: "file"; file: CheckoutDiffFile; fileIndex: number; depth: number };

function splitPath(path: string): { directory: string; name: string } {
  const slash = path.lastIndexOf("/");
  // Without a slash the index is -1, so the directory is empty and slice(0) keeps the whole name:
  // "a.ts" belongs to the root.
  return { directory: path.slice(0, Math.max(slash, 0)), name: path.slice(slash + 1) };
}

/** Directories first; then by name, the same in every language. */
function compareNodes(a: DiffTreeNode, b: DiffTreeNode): number {
  if (a.kind !== b.kind) return a.kind === "dir" ? -1 : 1;
  if (a.name === b.name) return 0;
  return a.name < b.name ? -1 : 1;
}

export function buildDiffTree(files: readonly CheckoutDiffFile[]): DiffTreeDirectory {
  const root: DiffTreeDirectory = { kind: "dir", dirPath: "", name: "", children: [] };
  // The root is entered beforehand, which is what ends the climb through the parents in
  // directoryAt.
  const directories = new Map([["", root]]);
  const directoryAt = (dirPath: string): DiffTreeDirectory => {
    const known = directories.get(dirPath);
    if (known) return known;
    const { directory, name } = splitPath(dirPath);
    const made: DiffTreeDirectory = { kind: "dir", dirPath, name, children: [] };
    directories.set(dirPath, made);
    // Makes missing parents on the way: "a/b/c.ts" first makes "a/b", then "a", and hangs that
    // under the root.
    directoryAt(directory).children.push(made);
    return made;
  };
  for (const [fileIndex, file] of files.entries()) {
    const { directory, name } = splitPath(file.path);
    directoryAt(directory).children.push({ kind: "file", file, fileIndex, name });
  }
  // The map knows every directory, nested ones too, so one pass sorts the whole tree without
  // recursion.
  for (const { children } of directories.values()) children.sort(compareNodes);
  return root;
}

function compressNode(node: DiffTreeNode): DiffTreeNode {
  if (node.kind === "file") return node;
  const [only, ...others] = node.children;
  // A file, several children or none at all end the joining here.
  if (only?.kind !== "dir" || others.length > 0) return { ...node, children: node.children.map(compressNode) };
  // The joined node keeps the path and children of the inner directory and only its name grows:
  // "a" with nothing but "a/b" becomes path "a/b", shown as "a/b". Collapsing it therefore goes by
  // the inner path.
  return compressNode({ ...only, name: node.name ? `${node.name}/${only.name}` : only.name });
}

/** Joins directories that hold nothing but another one into a single row. The root stays. */
export function compressSingleChildChains(root: DiffTreeDirectory): DiffTreeDirectory {
  return { ...root, children: root.children.map(compressNode) };
}

/** The rows of a tree, each folder with the changes of all that is below it. Collapsed folders hide theirs. */
export function flattenDiffTree(root: DiffTreeDirectory, collapsed: ReadonlySet<string>): DiffTreeRow[] {
  const rows: DiffTreeRow[] = [];
  const addRows = (node: DiffTreeNode, depth: number, isShown: boolean) => {
    if (node.kind === "file") {
      if (isShown) rows.push({ kind: "file", file: node.file, fileIndex: node.fileIndex, depth });
      return node.file;
    }
    const { dirPath, name: displayName } = node;
    const folder = { kind: "folder" as const, dirPath, displayName, depth, additions: 0, deletions: 0 };
    // The row is pushed before its sums are known, to stand above its children. The loop below
    // fills in the same object, so it must not be copied here.
    if (isShown) rows.push(folder);
    for (const child of node.children) {
      // Hidden children are still visited, or a collapsed folder would show no changes.
      const { additions, deletions } = addRows(child, depth + 1, isShown && !collapsed.has(dirPath));
      folder.additions += additions;
      folder.deletions += deletions;
    }
    return folder;
  };
  for (const child of root.children) addRows(child, 0, true);
  return rows;
}

/** Every directory, before those that it holds. */
export function collectDirPaths({ children }: DiffTreeDirectory): string[] {
  return children.flatMap((child) => (child.kind === "dir" ? [child.dirPath, ...collectDirPaths(child)] : []));
}

const noneCollapsed: ReadonlySet<string> = new Set();

/** In the order in which the tree shows them. */
export function orderCheckoutDiffFiles(files: CheckoutDiffFile[]): CheckoutDiffFile[] {
  // A list this short comes back as the same array, a longer one as a new array.
  if (files.length < 2) return files;
  return flattenDiffTree(buildDiffTree(files), noneCollapsed).flatMap((row) => (row.kind === "file" ? [row.file] : []));
}
