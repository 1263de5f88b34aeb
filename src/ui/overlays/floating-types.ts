import type { HostInstance, LayoutChangeEvent } from "react-native";

export type Side = "top" | "bottom" | "left" | "right";
export type Align = "start" | "center" | "end";
export type Placement = Side | `${Side}-${Exclude<Align, "center">}`;

/** A rectangle in page coordinates. */
export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** What a surface stands beside: a view, or a place in the window. */
export type Anchor = HostInstance | { getBoundingClientRect: () => Rect & Record<Side, number> };

export interface Floating {
  left: number;
  top: number;
  /** Where it stands by now: it leaves the wished side where there is no room. */
  placement: Placement;
  /** False until the first measurement: show the surface only then. */
  isPlaced: boolean;
  /** Where the surface's changes of size have to be told. */
  onLayout?: (event: LayoutChangeEvent) => void;
}
