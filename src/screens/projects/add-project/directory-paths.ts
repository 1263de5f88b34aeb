import { shortenPath } from "@/base/shorten-path";

// Hosts have either sign between the parts of a path, and a path may come from any of them.

const withoutTrailingSeparators = (path: string) =>
  path.slice(0, path.length - (/[\\/]*$/.exec(path)?.[0].length ?? 0));

export function pathBaseName(path: string): string {
  return withoutTrailingSeparators(path).split(/[\\/]/).at(-1) ?? "";
}

/** Null for a path of one part. */
export function parentDirectory(path: string): string | null {
  const trimmed = withoutTrailingSeparators(path);
  const end = Math.max(trimmed.lastIndexOf("/"), trimmed.lastIndexOf("\\"));
  if (end < 0) return null;
  const parent = trimmed.slice(0, end);
  // A drive without its separator would be whatever folder is open there.
  return parent === "" || /^[a-z]:$/i.test(parent) ? trimmed.slice(0, end + 1) : parent;
}

export function joinDirectoryPath(parent: string, name: string): string {
  const trimmed = withoutTrailingSeparators(parent);
  const isWindows = parent.includes("\\") && !trimmed.includes("/");
  return `${trimmed}${isWindows ? "\\" : "/"}${name}`;
}

/** Two paths lead to the same place when this is the same of both. */
export function pathIdentity(path: string): string {
  const plain = withoutTrailingSeparators(shortenPath(path.trim()).replaceAll("\\", "/"));
  return /^(?:[a-z]:\/|\/\/)/i.test(plain) ? plain.toLowerCase() : plain;
}
