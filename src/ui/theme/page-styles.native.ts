/** What a style holds now; a themed one brings a function that tells. */
export function readStyleValues(style: object): object {
  const themed = Object.entries(style).find(([key]) => key.startsWith("unistyles_"))?.[1] as
    | { uni__getStyles: () => object }
    | undefined;
  return themed?.uni__getStyles() ?? style;
}
