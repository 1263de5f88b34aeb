import { parser as css } from "@lezer/css";
import { configureNesting, parser } from "@lezer/html";
import { parser as javascript } from "@lezer/javascript";

/** A page with its scripts and styles. */
export const html = parser.configure({
  wrap: configureNesting([
    { tag: "script", parser: javascript },
    { tag: "style", parser: css },
  ]),
});
