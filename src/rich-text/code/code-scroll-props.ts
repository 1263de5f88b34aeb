import type { ReactNode } from "react";

export interface CodeScrollProps {
  /** What is higher scrolls. Without it the content is as high as it is, and what is around it scrolls. */
  maxHeight?: number;
  /** Text wraps and never scrolls sideways. */
  wraps?: boolean;
  children: ReactNode;
}
