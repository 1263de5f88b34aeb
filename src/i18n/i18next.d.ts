import type { en } from "./catalogs/en";

/** Keeps of a text only what callers must know: the variables that it needs. */
type Shape<Text> = Text extends `${string}{{${infer Name}}}${infer Rest}`
  ? `${string}{{${Name}}}${Shape<Rest>}`
  : Text extends string
    ? string
    : { [Key in keyof Text]: Shape<Text[Key]> };

declare module "i18next" {
  interface CustomTypeOptions {
    resources: { translation: Shape<typeof en> };
  }
}
