import type { ComponentType } from "react";

export interface ProviderIconProps {
  /** Width and height. */
  size?: number;
  color?: string;
}

/** Takes what the line icons take, so that both can stand in one place. */
export type ProviderIcon = ComponentType<Required<ProviderIconProps>>;
