/*
 * Props shared by the native and web versions of the padded view.
 */
import type { ReactNode } from "react";

export interface KeyboardPaddedViewProps {
  isGit: boolean;
  children: ReactNode;
}
