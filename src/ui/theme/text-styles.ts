import { FONT_SIZE, FONT_WEIGHT } from "./scales";

type FontSizes = Record<keyof typeof FONT_SIZE, number>;

function style<Weight>(fontSize: number, spread: number, fontWeight: Weight) {
  return { fontSize, lineHeight: Math.round(fontSize * spread), fontWeight };
}

/**
 * Size, line height and weight of a text are one choice. They follow the person's settings together, so that no letter
 * loses its tail. Take one whole (`...text.body`) and add the colour.
 */
export function buildTextStyles(fontSize: FontSizes) {
  const { normal, medium, semibold } = FONT_WEIGHT;
  return {
    /** What stands beside or below something else. */
    caption: style(fontSize.sm, 1.45, normal),
    captionStrong: style(fontSize.sm, 1.45, medium),
    /** Rows, fields, buttons: nearly everything. */
    body: style(fontSize.base, 1.45, normal),
    bodyStrong: style(fontSize.base, 1.45, medium),
    lead: style(fontSize.lg, 1.4, normal),
    heading: style(fontSize.lg, 1.4, medium),
    title: style(fontSize.xl, 1.35, medium),
    display: style(fontSize["2xl"], 1.3, semibold),
    /** What people and agents write to each other. */
    content: style(fontSize.content, 1.5, normal),
    code: style(fontSize.code, 1.5, normal),
  };
}
