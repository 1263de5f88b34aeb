import drawings from "./drawings.json";
import { iconByExtension } from "./icon-by-extension";

const TONING = 0.65;

const tonedDrawings = new Map<string, string>();

export function getRawFileIconSvg(fileName: string): string {
  const extension = fileName.slice(fileName.lastIndexOf(".") + 1).toLowerCase();
  const icon = fileName.includes(".") ? iconByExtension.get(extension) : undefined;
  return drawings[icon ?? "_default"];
}

/** The drawing for a file's ending, in colours calm enough for a long list. */
export function getFileIconSvg(fileName: string): string {
  const raw = getRawFileIconSvg(fileName);
  let toned = tonedDrawings.get(raw);
  if (toned === undefined) {
    toned = raw.replace(/#[\da-f]+/gi, (color) => desaturateHexColor(color, TONING));
    tonedDrawings.set(raw, toned);
  }
  return toned;
}

/** Takes this share of the colour away and leaves its brightness. What is no colour, such as a reference, stays. */
export function desaturateHexColor(hex: string, amount: number): string {
  const digits = hex.length === 4 ? hex.replace(/[\da-f]/gi, "$&$&") : hex;
  if (digits.length !== 7) return hex;
  const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(digits.slice(at, at + 2), 16)) as [
    number,
    number,
    number,
  ];
  const grey = 0.299 * red + 0.587 * green + 0.114 * blue;
  const toned = [red, green, blue].map((value) => Math.round(value + (grey - value) * amount));
  return `#${toned.map((value) => value.toString(16).padStart(2, "0")).join("")}`;
}
