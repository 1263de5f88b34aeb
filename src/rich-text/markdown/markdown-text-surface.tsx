import { createContext, use, type ReactNode } from "react";

export type MarkdownTextSurface = "prose" | "table-cell";

const Surface = createContext<MarkdownTextSurface>("prose");

export function MarkdownTableCellText({ children }: { children: ReactNode }) {
  return <Surface value="table-cell">{children}</Surface>;
}

export function useMarkdownTextSurface(): MarkdownTextSurface {
  return use(Surface);
}

/** An iPhone's selectable text does not wrap within a table's cell. */
export function iosMarkdownTextIsSelectable(surface: MarkdownTextSurface): boolean {
  return surface !== "table-cell";
}
