import type { SplitContainerProps } from "./split-container-props";

/** Phones show one pane at a time, without a container around it. */
export function SplitContainer(_props: SplitContainerProps) {
  return null;
}
