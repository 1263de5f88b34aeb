import { unstable_createElement as createElement } from "react-native";

/**
 * Draws a shape of an icon in a page. The library's own can also be pressed, moved and animated, which no drawing here is,
 * and brings two parsers for that.
 */
const draw = (tag) => (props) => createElement(tag, props);

export const Circle = draw("circle");
export const ClipPath = draw("clipPath");
export const Defs = draw("defs");
export const Ellipse = draw("ellipse");
export const G = draw("g");
export const Line = draw("line");
export const LinearGradient = draw("linearGradient");
export const Mask = draw("mask");
export const Path = draw("path");
export const Polygon = draw("polygon");
export const Polyline = draw("polyline");
export const RadialGradient = draw("radialGradient");
export const Rect = draw("rect");
export const Stop = draw("stop");
export const Svg = draw("svg");
export default Svg;
