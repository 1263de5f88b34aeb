import type { ReactNode } from "react";

export interface ProjectIconImageProps {
  dataUri: string;
  size: number;
  /** For what cannot be drawn. */
  fallback: ReactNode;
}
