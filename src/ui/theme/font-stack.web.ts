/** What a style sheet takes for a name without quotes. */
const plainName = /^-?[a-z_][\w-]*(?: +-?[a-z_][\w-]*)*$/i;

/**
 * The fonts that a person typed, as a style sheet may have them, and what stands in for those that are missing. A quote
 * left open would take away all styles behind it, and "M PLUS 1 Code" counts between quotes alone.
 */
export function toFontStack(typed: string, fallback = ""): string {
  const names = typed.split(",").map((name) => {
    const bare = name.replaceAll(/["\\]/g, "").trim().replaceAll(/^'|'$/g, "");
    return plainName.test(bare) ? bare : bare && `"${bare}"`;
  });
  return [...new Set([...names, fallback])].filter(Boolean).join(", ");
}
