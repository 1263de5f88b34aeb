import type { ReactNode } from "react";

export interface LabelShimmerProps {
  /** For one crossing. */
  seconds: number;
  /** Draws the row's texts once more, all in one colour: the light shows where they have ink. */
  renderTexts: (color: string) => ReactNode;
}
