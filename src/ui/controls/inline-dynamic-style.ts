import type { ImageStyle, TextStyle, ViewStyle } from "react-native";
import { isWeb } from "@/device/platform";

/**
 * A style whose values are worked out for this very drawing. On a page the style runtime turns every new style into a
 * rule of its style sheet and writes the sheet anew; this one goes to the element itself, custom properties too.
 * It therefore wins over themed styles: let it stand last.
 */
export function inlineDynamicStyle<Style extends ViewStyle | TextStyle | ImageStyle>(style: Style): Style {
  return isWeb ? { ...style, ...passedThrough } : style;
}

/** The style runtime takes a style with this empty mark for an animated one, and leaves it alone. */
const passedThrough = { unistyles_inline: {} };
