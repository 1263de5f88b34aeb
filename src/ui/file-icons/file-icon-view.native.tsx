/*
 * Draws the SVG text with react-native-svg, as a square.
 */
import { SvgXml } from "react-native-svg";

export function FileIconView({ svg, size }: { svg: string; size: number }) {
  return <SvgXml xml={svg} width={size} height={size} />;
}
