/*
 * Checks which drawing a file name gets, and that toning touches nothing but colours. The names
 * cover upper case, several dots, none, and an ending that is also a property of plain objects.
 */
import { expect, test } from "vitest";
import drawings from "./drawings.json";
import { desaturateHexColor, getFileIconSvg, getRawFileIconSvg } from "./file-icon-svg";

test.each([
  ["README.MD", "markdown"],
  ["app.test.tsx", "react_ts"],
  ["archive.tar.gz", "_default"],
  ["Makefile", "_default"],
  ["trailing.", "_default"],
  [".env", "_default"],
  ["a.constructor", "_default"],
] as const)("%s shows the drawing %s", (fileName, icon) => {
  expect(getRawFileIconSvg(fileName)).toBe(drawings[icon]);
});

test("toning changes the colours and nothing else", () => {
  // Only brightness is left: 0.299 × 255 is 76.2, rounded 76, or 4c.
  expect(desaturateHexColor("#ff0000", 1)).toBe("#4c4c4c");
  expect(desaturateHexColor("#f00", 0)).toBe("#ff0000");
  const [raw, toned] = [getRawFileIconSvg("main.kt"), getFileIconSvg("main.kt")];
  expect(toned).toContain("url(#a)");
  expect(toned).not.toContain("#7c4dff");
  expect(toned.replace(/#[\da-f]{6}/g, "")).toBe(raw.replace(/#[\da-f]{6}/g, ""));
});
