/*
 * Sends keys to the menu's key handling over hand-written markup, with the whole body as its view.
 * The results are read from the focused element and from the returned flag, which tells whether
 * the key was taken.
 */
import { expect, test, vi } from "vitest";
import { moveInMenu } from "./menu-keys";

const closeSub = vi.fn<(depth: number) => void>();
const menu = { presentation: "popover", path: [], closeSub } as const;
const press = (key: string) => moveInMenu(document.body, menu, new KeyboardEvent("keydown", { key }));

test("a menu that holds buttons instead of rows can be gone through, and a form in it keeps its keys", () => {
  document.body.innerHTML =
    '<div role="menu" tabindex="-1"><button>a</button><button disabled>b</button><button>c</button></div>';
  document.querySelector<HTMLElement>("div")!.focus();
  // The focus starts on the surface, so the index is -1 and ArrowDown goes to 0, "a". The disabled
  // "b" is left out, so "c" is 1, and (1 + 1) % 2 leads back to "a".
  const visited = ["ArrowDown", "ArrowDown", "ArrowDown", "ArrowUp"].map((key) => {
    press(key);
    return document.activeElement?.textContent;
  });
  expect(visited).toEqual(["a", "c", "a", "c"]);

  document.body.innerHTML = '<div role="menu"><textarea></textarea><button>Send</button></div>';
  document.querySelector("textarea")!.focus();
  expect(press("ArrowDown")).toBe(false);
  expect(document.activeElement?.tagName).toBe("TEXTAREA");
});

test("on a page with a form, a colour is chosen sideways; from its rows that way leads back", () => {
  // The radio has no `data-menu-disabled`, so "Create" is the only row here.
  document.body.innerHTML = `<div role="menu"></div>
    <div role="menu"><a role="radio" tabindex="0"></a><a data-menu-disabled="false" tabindex="-1">Create</a></div>`;
  document.querySelector<HTMLElement>("[role=radio]")!.focus();
  expect(press("ArrowLeft")).toBe(false);
  expect(closeSub).not.toHaveBeenCalled();
  press("ArrowDown");
  press("ArrowLeft");
  expect(closeSub).toHaveBeenCalledExactlyOnceWith(0);
});
