import type { StatusRingBackdrop } from "./status-ring/status-ring";

export const SCRIM_WIDTH = 48;

export interface TrailingActionScrimProps {
  /** The surface around it, into which everything below fades. */
  backdrop: StatusRingBackdrop;
  testID?: string;
}
