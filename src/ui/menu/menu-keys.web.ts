import type { OverlayKeyEvent } from "../overlays/overlay-stack";
import { isHeadingInto, type Point } from "./heading-into";
import type { MenuContextValue } from "./menu-context";

const SURFACE = '[role="menu"]';
const ROW = '[data-menu-disabled="false"]';
const BUTTON = "button:not([disabled], [aria-disabled=true])";

function surfacesIn(view: HTMLElement): HTMLElement[] {
  return [...view.querySelectorAll<HTMLElement>(SURFACE)];
}

function isTyping(element: Element | null): boolean {
  return element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
}

function focus(row: HTMLElement | null | undefined): true {
  row?.focus();
  return true;
}

/** A text field counts as a row; one that has taken the focus by itself keeps it. */
export function focusFirstRow(view: HTMLElement): void {
  const surface = surfacesIn(view).at(-1);
  if (!surface || (surface.contains(document.activeElement) && isTyping(document.activeElement))) return;
  (surface.querySelector<HTMLElement>(`${ROW}, input, textarea`) ?? surface).focus({ preventScroll: true });
}

/** For a surface that holds something else than rows: several buttons a line, or a form. Its fields keep the keys. */
function moveAmongButtons(surface: HTMLElement | undefined, direction: 1 | -1): boolean {
  const buttons = [...(surface?.querySelectorAll<HTMLElement>(BUTTON) ?? [])];
  const index = buttons.findIndex((button) => button === document.activeElement);
  if (buttons.length === 0 || isTyping(document.activeElement)) return false;
  return focus(buttons.at(index === -1 && direction === -1 ? -1 : (index + direction) % buttons.length));
}

/** Moves the focus among a menu's rows and pages. True when the key was for that. */
export function moveInMenu(
  view: HTMLElement,
  menu: Pick<MenuContextValue, "presentation" | "path" | "closeSub">,
  event: OverlayKeyEvent,
): boolean {
  if (event.ctrlKey || event.metaKey || event.altKey) return false;
  const { key } = event;
  const active = document.activeElement;
  const surfaces = surfacesIn(view);
  const level = surfaces.findLastIndex((surface) => surface.contains(active));
  const surface = surfaces[Math.max(0, level)];
  const rows = [...(surface?.querySelectorAll<HTMLElement>(ROW) ?? [])];
  const index = rows.findIndex((row) => row === active);

  if (rows.length === 0 && (key === "ArrowDown" || key === "ArrowUp"))
    return moveAmongButtons(surface, key === "ArrowDown" ? 1 : -1);
  if (key === "ArrowDown") return focus(rows[(index + 1) % rows.length]);
  if (key === "ArrowUp") return focus(rows.at(index <= 0 ? -1 : index - 1));
  // Radio buttons are gone through sideways, which would close a page with all that was typed there.
  if (isTyping(active) || active?.matches("[role=radio]")) return false;
  if (key === "Home") return focus(rows[0]);
  if (key === "End") return focus(rows.at(-1));

  const row = rows[index];
  const opensPage = row?.getAttribute("aria-haspopup") === "menu";
  if (row && (key === "Enter" || key === " " || (key === "ArrowRight" && opensPage))) {
    row.click();
    // In a sheet the page sees to that itself.
    if (opensPage && menu.presentation === "popover") requestAnimationFrame(() => focusFirstRow(view));
    return true;
  }

  const depth = menu.presentation === "sheet" ? menu.path.length : level;
  if (key === "ArrowLeft" && depth > 0) {
    menu.closeSub(depth - 1);
    return focus(surfaces[level - 1]?.querySelector<HTMLElement>(`${ROW}[aria-expanded="true"]`));
  }

  if (key.length !== 1 || key === " ") return false;
  const startsWithKey = ({ textContent }: HTMLElement) => textContent.toLowerCase().startsWith(key.toLowerCase());
  return focus([...rows.slice(index + 1), ...rows].find(startsWithKey));
}

/** Whether the pointer is on its slanting way into the innermost sub-page. */
export function isOnWayIntoPage(view: HTMLElement, from: Point, to: Point): boolean {
  const pages = surfacesIn(view).slice(1);
  const page = pages.at(-1);
  return page !== undefined && isHeadingInto(from, to, page.getBoundingClientRect());
}

/** Lets the focus follow the pointer, so that a menu never shows two rows as the current one. */
export function followPointer(target: Element): void {
  const active = document.activeElement;
  const row = target.closest<HTMLElement>(ROW);
  const surface = target.closest<HTMLElement>(SURFACE);
  if (row === active || !surface || isTyping(active)) return;
  if (row ?? active?.matches(ROW)) (row ?? surface).focus({ preventScroll: true });
}
