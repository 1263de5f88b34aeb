/** The open sub-pages of a menu, outermost first. The page at depth 0 is the menu itself. */
export type MenuPath = readonly string[];

/** A sub-page and the depth of the page that it opens from. */
export interface SubPage {
  id: string;
  depth: number;
}

export const MENU_ROOT_PATH: MenuPath = [];

export function openSubPage(path: MenuPath, { id, depth }: SubPage): MenuPath {
  return [...path.slice(0, depth), id];
}

/** Closes the sub-page that was opened from the page at this depth, and all deeper ones. */
export function closeSubPage(path: MenuPath, depth: number): MenuPath {
  return depth < path.length ? path.slice(0, depth) : path;
}

export function isSubPageOpen(path: MenuPath, { id, depth }: SubPage): boolean {
  return path[depth] === id;
}

export function currentPageId(path: MenuPath): string | undefined {
  return path.at(-1);
}
