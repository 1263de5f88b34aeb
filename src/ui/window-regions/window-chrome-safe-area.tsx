import { use } from "react";
import { View, type ViewProps } from "react-native";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { useWindowChromeCorners } from "./use-window-chrome";
import { resolveWindowChromeSafeArea, type WindowChromeSafeAreaPlacement } from "./window-chrome-obstruction";
import { WindowChromeObstructionContext } from "./window-chrome-provider";

interface Props extends ViewProps {
  placement?: WindowChromeSafeAreaPlacement;
  /** The content's own padding, on both sides. It replaces any in `style`. */
  horizontalPadding?: number;
}

/** Keeps its content clear of the window's buttons, in the corners that it touches. */
export function WindowChromeSafeArea({ placement, horizontalPadding = 0, style, ...view }: Props) {
  const corners = useWindowChromeCorners();
  const area = resolveWindowChromeSafeArea({ obstruction: use(WindowChromeObstructionContext), corners, placement });
  if ("paddingLeft" in area) {
    area.paddingLeft += horizontalPadding;
    area.paddingRight += horizontalPadding;
  }
  return <View {...view} style={[style, inlineDynamicStyle(area)]} />;
}
