import { DEFAULT_UI_FONT_STACK } from "./scales";

/** Text that names no font takes the page's. */
export function applyRootUiFont(stack: string): void {
  const { style } = document.documentElement;
  style.fontFamily = "";
  if (stack !== DEFAULT_UI_FONT_STACK) style.fontFamily = `${stack}, system-ui, sans-serif`;
}
