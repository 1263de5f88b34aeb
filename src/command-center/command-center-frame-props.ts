import type { ReactNode } from "react";
import type { KeyHandler } from "./command-center-keys";

export interface CommandCenterFrameProps {
  visible: boolean;
  onClose: () => void;
  onKey: KeyHandler;
  /** There only while it is open. */
  children: ReactNode;
}
