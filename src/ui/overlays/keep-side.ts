import { Dimensions } from "react-native";
import type { Placement, Rect } from "./floating-types";

const OPPOSITE: Partial<Record<Placement, Placement>> = {
  top: "bottom",
  "top-start": "bottom-start",
  "top-end": "bottom-end",
  bottom: "top",
  "bottom-start": "top-start",
  "bottom-end": "top-end",
};

/**
 * Puts a surface above or below its anchor by the room that is there, whatever its content. A list that gets shorter
 * with each typed letter would otherwise change sides under the user's eyes.
 */
export function keepSide(minHeight: number, padding: number) {
  return {
    name: "keepSide",
    fn: ({ placement, rects: { reference } }: { placement: Placement; rects: { reference: Rect } }) => {
      const above = reference.y - padding;
      const below = Dimensions.get("window").height - reference.y - reference.height - padding;
      const [here, there] = placement.startsWith("top") ? [above, below] : [below, above];
      const opposite = OPPOSITE[placement];
      return !opposite || here >= minHeight || here >= there ? {} : { reset: { placement: opposite } };
    },
  };
}
