import { parse, type JsxAST, type XmlAST } from "react-native-svg";
import { readPath } from "./read-path";

const longestDrawing = 100_000;

/** Shapes and paints. Nothing among them loads anything, or repeats another part. */
const elements = new Set(
  "svg g path circle ellipse line polygon polyline rect defs linearGradient radialGradient stop clipPath mask".split(
    " ",
  ),
);
const attributes = new Set([
  ..."id d x y x1 y1 x2 y2 cx cy r rx ry fx fy points width height viewBox preserveAspectRatio transform".split(" "),
  ..."fill fillRule fillOpacity clipRule clipPath mask opacity color offset stopColor stopOpacity".split(" "),
  ..."stroke strokeWidth strokeLinecap strokeLinejoin strokeMiterlimit strokeDasharray strokeDashoffset".split(" "),
  ..."strokeOpacity gradientUnits gradientTransform spreadMethod clipPathUnits maskUnits maskContentUnits".split(" "),
]);
/** On a phone a length that can't be read ends the app. */
const lengths = new Set("x y x1 y1 x2 y2 cx cy r rx ry fx fy width height strokeWidth".split(" "));
const isLength = (text: string) => /^[+-]?(\d+\.?\d*|\.\d+)([eE][+-]?\d+)?(%|px|em|ex|pt|pc|mm|cm|in)?$/.test(text);
const reference = /^\s*url\(\s*["']?#([\w:.-]+)["']?\s*\)\s*$/i;

/**
 * Reads the text of an SVG document from outside into what can be drawn: shapes in their colours, and nothing else. Its
 * parts get names that begin with `prefix`, since all drawings of a page share their names. Throws for what is no drawing.
 */
export function parseDrawing(svg: string, prefix: string): JsxAST {
  if (svg.length > longestDrawing) throw new Error("The drawing is too large.");
  let isDrawing = false;
  const drawing = parse(svg, (root) => {
    isDrawing = root.tag === "svg";
    const [width, height] = [Number(root.props["width"]), Number(root.props["height"])];
    root.props = cleanAttributes(root.props, prefix);
    // Without it the drawing would be cut off in place of getting smaller.
    if (!root.props["viewBox"] && width > 0 && height > 0) root.props["viewBox"] = `0 0 ${width} ${height}`;
    cleanChildren(root, prefix);
    return root;
  });
  if (!drawing || !isDrawing) throw new Error("This is no drawing.");
  return drawing;
}

function cleanChildren(element: XmlAST, prefix: string, isInMask = false): void {
  element.children = element.children.filter((child) => typeof child !== "string" && elements.has(child.tag));
  for (const child of element.children) {
    if (typeof child === "string") continue;
    child.props = cleanAttributes(child.props, prefix);
    const isMask = isInMask || child.tag === "mask" || child.tag === "clipPath";
    if (isMask) {
      // A mask that is masked by itself would be drawn for ever.
      delete child.props["mask"];
      delete child.props["clipPath"];
    }
    cleanChildren(child, prefix, isMask);
  }
}

function cleanAttributes({ style, ...props }: XmlAST["props"], prefix: string): XmlAST["props"] {
  const all = { ...props, ...(typeof style === "object" && style) };
  const kept: XmlAST["props"] = {};
  for (const [name, given] of Object.entries(all)) {
    const value = attributes.has(name) ? cleanValue(name, given, prefix) : undefined;
    if (value !== undefined) kept[name] = value;
  }
  return kept;
}

/** Numbers come as such, whatever the type says. */
function cleanValue(name: string, value: unknown, prefix: string): string | undefined {
  if (name === "d") return readPath(String(value));
  if (name === "points") return readPath(`M${String(value)}`)?.slice(1);
  if (typeof value === "number") return value as unknown as string;
  if (typeof value !== "string") return undefined;
  if (name === "id") return prefix + value;
  if (lengths.has(name)) return isLength(value.trim()) ? value : undefined;
  if (name === "strokeDasharray") return (value.match(/[^\s,]+/g) ?? []).every(isLength) ? value : undefined;
  const [, target] = reference.exec(value) ?? [];
  if (target !== undefined) return `url(#${prefix}${target})`;
  // An escaped character could spell it as well.
  return /url|\\/i.test(value) ? undefined : value;
}
