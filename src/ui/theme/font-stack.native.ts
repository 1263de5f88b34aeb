/** The first of the fonts that a person typed: phones take a single name, without quotes. */
export function toFontStack(typed: string, fallback = ""): string {
  const names = typed.split(",").map((name) => name.trim().replaceAll(/^["']+|["']+$/g, ""));
  return names.find(Boolean) ?? fallback;
}
